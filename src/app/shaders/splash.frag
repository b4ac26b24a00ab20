#version 440

// Three soft lights on black, in a panel with round corners.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float now; // seconds
    float radius;
    vec2 size;
};

struct Light {
    vec3 color;
    vec2 center; // in shares of the panel
    float reach; // of its orbit
    float period;
    float phase;
    float radius;
    float strength;
};
const Light lights[3] = Light[](Light(vec3(243, 93, 137), vec2(0.16, 0.74), 0.13, 7.0, 0.0, 330.0, 0.34),
    Light(vec3(139, 124, 246), vec2(0.84, 0.20), 0.12, 9.0, 2.1, 360.0, 0.32),
    Light(vec3(245, 180, 84), vec2(0.62, 0.96), 0.10, 11.0, 4.0, 260.0, 0.16));

void main()
{
    vec2 p = qt_TexCoord0 * size;
    vec3 color = vec3(0.0);
    for (int i = 0; i < 3; ++i) {
        Light light = lights[i];
        float a = light.phase + 6.2831853 * now / light.period;
        vec2 center = size * (light.center + light.reach * vec2(cos(a), 0.8 * sin(a)));
        float radius = light.radius * (1.0 + 0.12 * sin(1.7 * a));
        color += light.color / 255.0 * light.strength * max(0.0, 1.0 - distance(p, center) / radius);
    }
    // Noise below what is seen keeps the slow gradients from showing steps.
    color += (fract(sin(dot(p, vec2(12.9898, 78.233))) * 43758.5453) - 0.5) / 255.0;

    vec2 corner = max(abs(p - size / 2.0) - size / 2.0 + radius, 0.0);
    float inside = clamp(radius - length(corner) + 0.5, 0.0, 1.0);
    fragColor = vec4(max(color, 0.0), 1.0) * inside * qt_Opacity;
}
