#pragma once

#include <QByteArray>
#include <QString>

#include <ostream>

// How a failed test prints texts; without these they would be lists of bytes. Every test is compiled with this header.

inline void PrintTo(const QString &text, std::ostream *out)
{
    *out << '"' << text.toStdString() << '"';
}

inline void PrintTo(const QByteArray &bytes, std::ostream *out)
{
    constexpr qsizetype most = 2000;
    *out << '"' << bytes.left(most).toPercentEncoding(" !\"#$&'()*+,/:;<=>?@[]{}").toStdString()
         << (bytes.size() > most ? "\"…" : "\"");
}
