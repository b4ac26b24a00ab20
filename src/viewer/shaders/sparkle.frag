#version 440

// A white star with four points, half as wide as the item, and its soft glow.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec4 halo;
};

void main()
{
    vec2 place = 4.0 * abs(qt_TexCoord0 - 0.5); // 1 at the points of the star, 2 at the edge of the item
    float star = smoothstep(0.0, 0.12, 1.0 - sqrt(place.x) - sqrt(place.y));
    float glow = 0.7 * smoothstep(1.0, 0.0, length(place) / 2.0);
    glow *= glow;
    fragColor = mix(halo * glow, vec4(1.0), star) * qt_Opacity;
}
