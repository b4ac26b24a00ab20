#version 440

// Light in five colours that runs along the inside of the item's edge: a line, and its glow.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float turn; // where the colours begin, as a share of the circle
    float line; // its width
    float halo; // width of what glows
    float blur;
    float glow; // its opacity
    vec2 size;
};

const vec3 lights[5] = vec3[](vec3(0.953, 0.365, 0.537), vec3(0.545, 0.486, 0.965), vec3(0.961, 0.706, 0.329),
    vec3(0.961, 0.553, 0.667), vec3(0.953, 0.365, 0.537));

// How much of a soft edge lies before it.
float before(float distance, float sigma)
{
    return 1.0 / (1.0 + exp(1.702 * distance / sigma));
}

void main()
{
    vec2 place = qt_TexCoord0 * size;
    vec2 off = place - size / 2.0;
    float share = fract(atan(off.y, off.x) / 6.2831853 - turn) * 4.0;
    int first = int(min(share, 3.0));
    vec3 color = mix(lights[first], lights[first + 1], share - float(first));

    vec2 nearest = min(place, size - place);
    float edge = min(nearest.x, nearest.y);
    float soft = glow * before(edge - halo, blur / 2.0) * before(-edge, blur / 2.0);
    float alpha = max(clamp(line - edge + 0.5, 0.0, 1.0), soft);
    fragColor = vec4(color, 1.0) * alpha * qt_Opacity;
}
