#version 440

// The edge of a rounded rectangle in the colours of AI. While something works, an arc of light runs round it.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float running; // 1 for the arc
    float turn;    // where the colours begin, as a share of the circle
    float line;
    float radius;
    vec2 size;
    vec4 rose;
    vec4 violet;
    vec4 amber;
};

void main()
{
    vec2 off = (qt_TexCoord0 - 0.5) * size;
    float share = fract(atan(off.y, off.x) / 6.2831853 - turn);
    vec4 still[4] = vec4[](rose, violet, amber, rose);
    vec4 arc[7] = vec4[](vec4(0.0), vec4(0.0), violet, rose, amber, vec4(1.0), vec4(0.0));
    float place = share * (running > 0.5 ? 6.0 : 3.0);
    int first = int(min(place, running > 0.5 ? 5.0 : 2.0));
    vec4 color = running > 0.5 ? mix(arc[first], arc[first + 1], place - float(first))
                               : mix(still[first], still[first + 1], place - float(first));

    vec2 beyond = abs(off) - size / 2.0 + radius;
    float outside = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - radius;
    fragColor = color * clamp(0.5 - outside, 0.0, 1.0) * clamp(outside + line + 0.5, 0.0, 1.0) * qt_Opacity;
}
