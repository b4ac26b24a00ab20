#version 440

// Nine colours that flow into each other. The corners stand still, the points between them move.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec4 edges; // x of the top, y of the left, y of the right and x of the bottom middle
    vec2 middle;
};

const vec3 colors[9] = vec3[](vec3(59, 29, 78), vec3(201, 53, 99), vec3(91, 79, 207), vec3(243, 93, 137), vec3(42, 33, 64),
    vec3(245, 141, 170), vec3(67, 56, 168), vec3(142, 42, 92), vec3(29, 27, 51));

// The place in a quarter whose corners are a, b, c (below a) and d, in shares along its sides.
vec2 shares(vec2 p, vec2 a, vec2 b, vec2 c, vec2 d)
{
    vec2 s = vec2(0.5);
    for (int i = 0; i < 6; ++i) { // Newton
        vec2 top = mix(a, b, s.x);
        vec2 bottom = mix(c, d, s.x);
        vec2 miss = mix(top, bottom, s.y) - p;
        vec2 dx = mix(b - a, d - c, s.y);
        vec2 dy = bottom - top;
        float area = dx.x * dy.y - dx.y * dy.x;
        s -= vec2(miss.x * dy.y - miss.y * dy.x, dx.x * miss.y - dx.y * miss.x) / area;
    }
    return s;
}

void main()
{
    vec2 points[9] = vec2[](vec2(0, 0), vec2(edges.x, 0), vec2(1, 0), vec2(0, edges.y), middle, vec2(1, edges.z), vec2(0, 1),
        vec2(edges.w, 1), vec2(1, 1));
    vec2 p = qt_TexCoord0;
    // The lines between the quarters bend at the middle.
    vec2 after = (p - middle) / (1.0 - middle);
    float x = p.y < middle.y ? mix(edges.x, middle.x, p.y / middle.y) : mix(middle.x, edges.w, after.y);
    float y = p.x < middle.x ? mix(edges.y, middle.y, p.x / middle.x) : mix(middle.y, edges.z, after.x);
    int a = (p.x < x ? 0 : 1) + (p.y < y ? 0 : 3);
    vec2 s = smoothstep(0.0, 1.0, shares(p, points[a], points[a + 1], points[a + 3], points[a + 4]));
    vec3 color = mix(mix(colors[a], colors[a + 1], s.x), mix(colors[a + 3], colors[a + 4], s.x), s.y);
    fragColor = vec4(color / 255.0, 1.0) * qt_Opacity;
}
