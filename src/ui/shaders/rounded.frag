#version 440

// An item with its corners cut round.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float radius;
    vec2 size;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec2 beyond = max(abs(qt_TexCoord0 - 0.5) * size - size / 2.0 + radius, 0.0);
    fragColor = texture(source, qt_TexCoord0) * clamp(radius - length(beyond), 0.0, 1.0) * qt_Opacity;
}
