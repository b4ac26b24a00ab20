#version 440

// A dashed line of 2 points along the edge of the item, with dashes of 5.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 size;
    vec4 color;
};

void main()
{
    vec2 place = qt_TexCoord0 * size;
    vec2 edge = min(place, size - place);
    float along = edge.y < 2.0 ? place.x : place.y;
    bool inked = min(edge.x, edge.y) < 2.0 && mod(along, 10.0) < 5.0;
    fragColor = inked ? color * qt_Opacity : vec4(0.0);
}
