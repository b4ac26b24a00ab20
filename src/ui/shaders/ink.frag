#version 440

// Writing in three colours, from left to right.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec4 first;
    vec4 second;
    vec4 third;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    float share = 2.0 * qt_TexCoord0.x;
    vec4 color = share < 1.0 ? mix(first, second, share) : mix(second, third, share - 1.0);
    fragColor = color * texture(source, qt_TexCoord0).a * qt_Opacity;
}
