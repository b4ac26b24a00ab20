#version 440

// The bars of a sound that is still being made. A bright head passes over them and raises them.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float bars;
    float margin;
    float reach;  // half the height of the tallest bar
    float sweep;  // where the head is
    float fade;   // of the bars of the last round
    float pattern;
    float breath; // phases of the two movements
    float flicker;
    vec2 size;
    vec2 radii; // of the two lights
    vec4 rose;
    float rise; // height over which it fades in from above
    float sink; // height over which it fades out again
};

const vec3 ramp[3] = vec3[](vec3(0.953, 0.365, 0.537), vec3(0.545, 0.486, 0.965), vec3(1.0, 0.7, 0.36));

vec3 over(vec3 below, vec3 color, float alpha)
{
    return mix(below, color, clamp(alpha, 0.0, 1.0));
}

void main()
{
    vec2 place = qt_TexCoord0 * size;
    float inset = size.x * margin;
    float usable = size.x - 2.0 * inset;
    float middle = size.y / 2.0;
    float tallest = size.y * reach;

    vec3 color = vec3(0.055, 0.058, 0.07);
    vec2 head = vec2(clamp(sweep, 0.1, 0.9), 0.4) * size;
    color = over(color, rose.rgb, 0.26 * (1.0 - distance(place, head) / radii.x));
    color = over(color, vec3(0.55, 0.49, 0.97), 0.18 * (1.0 - distance(place, vec2(0.85, 0.8) * size) / radii.y));

    float step = usable / bars;
    float i = floor((place.x - inset) / step);
    if (i >= 0.0 && i < bars) {
        float pos = i / (bars - 1.0);
        float sum = 0.5 * sin(pattern + 0.21 * i) + 0.3 * sin(2.3 * pattern + 0.57 * i) + 0.2 * sin(0.7 * pattern + 1.31 * i);
        float shape = abs(sum) * 0.8 + 0.2;
        float level = (0.12 * sin(breath + 0.7 * i) + 0.88) * shape;
        float glow = max(0.0, 1.0 - abs(pos - sweep) / 0.05);
        float idle = (0.5 * sin(flicker + 1.7 * i) + 0.5) * 0.05 + 0.06;
        bool passed = pos < sweep;
        float tall = passed ? level * (1.0 + 0.18 * glow) : idle + fade * (level - idle) + 0.25 * glow;
        vec2 extent = vec2(max(step * 0.64, 1.0) / 2.0, max(tallest * tall, 1.5));

        // Distance to the bar's rounded outline
        float corner = min(min(step * 0.3, 3.0), min(extent.x, extent.y));
        vec2 q = abs(place - vec2(inset + step * (i + 0.18) + extent.x, middle)) - extent + corner;
        float outline = length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - corner;
        float share = 2.0 * pos;
        vec3 tone = share < 1.0 ? mix(ramp[0], ramp[1], share) : mix(ramp[1], ramp[2], share - 1.0);
        float cover = clamp(0.5 - outline, 0.0, 1.0);
        color = over(color, tone, cover * (passed ? 0.95 : 0.3 + 0.7 * glow));
        color = over(color, vec3(1.0), glow > 0.3 ? cover * 0.45 * glow : 0.0);
    }
    if (sweep > 0.0 && sweep < 1.0 && abs(place.y - middle) < tallest + 10.0) {
        float off = abs(place.x - inset - sweep * usable);
        color = over(color, vec3(1.0), 0.16 * (1.0 - off / 14.0));
        color = over(color, vec3(1.0), 0.85 * clamp(1.25 - off, 0.0, 1.0));
    }
    fragColor = vec4(color, 1.0) * clamp(place.y / rise, 0.0, 1.0) * clamp((size.y - place.y) / sink, 0.0, 1.0) * qt_Opacity;
}
