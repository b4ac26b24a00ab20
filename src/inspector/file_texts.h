#pragma once

#include <QString>

struct Asset;

// What people call this kind of file: "PNG image".
QString kindOfFile(const Asset &asset);

// "2.5 seconds", "1:02 (62 seconds)"
QString lengthText(double seconds);
