#pragma once

#include <QString>

// A name as it is drawn within a line of other text, which one in Arabic or Hebrew would turn round. Nothing else may get it: it
// has characters of its own around it.
inline QString isolated(const QString &name)
{
    return name.isRightToLeft() ? QChar(0x2068) + name + QChar(0x2069) : name;
}

// A sentence of ours as it is drawn. One that begins with such a name would run from right to left as a whole.
inline QString sentence(const QString &text)
{
    return text.isRightToLeft() ? QChar(0x200E) + text : text;
}
