#pragma once

#include <QString>

// The families of fonts that are part of the program. Both are Inter, under names of their own so that Qt never takes a copy
// that is installed on the computer instead.
inline const QString textFamily = u"PText"_s;
inline const QString figuresFamily = u"PFigs"_s; // its digits are all equally wide
inline constexpr char32_t creditSign = 0x1F152;  // a filled circle with a "C", which both families can draw

// Makes these families known to Qt. Only the first call does anything.
void loadFonts();
