#version 440

// A band of white light across the item, which adds to what lies beneath.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float at;   // where the light is brightest, as a share of the way
    float peak; // its opacity there
    vec2 way;   // from the top left corner, in shares of the size
    vec2 size;
};

void main()
{
    vec2 path = way * size;
    float share = dot(qt_TexCoord0 * size, path) / dot(path, path);
    float light = share < at ? (share - max(at - 0.18, 0.0)) / max(at - max(at - 0.18, 0.0), 0.0001)
                             : (min(at + 0.18, 1.0) - share) / max(min(at + 0.18, 1.0) - at, 0.0001);
    fragColor = vec4(vec3(peak * clamp(light, 0.0, 1.0)), 0.0) * qt_Opacity;
}
