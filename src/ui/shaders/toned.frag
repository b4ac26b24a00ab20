#version 440

// A picture with less colour, less light, less detail or round upper corners.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float saturation;
    float brightness;
    float topRadius;
    vec2 spread;
    vec2 size;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec2 at = qt_TexCoord0;
    vec4 color = texture(source, at + spread);
    if (spread.x > 0.0) {
        vec2 across = vec2(spread.x, -spread.y);
        color = (color + texture(source, at - spread) + texture(source, at + across) + texture(source, at - across)) / 4.0;
    }
    color.rgb = brightness * mix(vec3(dot(color.rgb, vec3(0.2126, 0.7152, 0.0722))), color.rgb, saturation);

    vec2 beyond = max(topRadius - vec2(min(at.x, 1.0 - at.x), at.y) * size, 0.0);
    float cover = min(beyond.x, beyond.y) > 0.0 ? clamp(topRadius + 0.5 - length(beyond), 0.0, 1.0) : 1.0;
    fragColor = color * cover * qt_Opacity;
}
