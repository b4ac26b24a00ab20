#include "model/markup.h"

#include <QStringList>

QString Markup::instruction(const QList<MarkupBox> &boxes)
{
    if (boxes.isEmpty())
        return {};
    QStringList lines;
    for (const MarkupBox &box : boxes) {
        const bool blank = box.note.trimmed().isEmpty();
        lines.append(u"Box %1: "_s.arg(lines.size() + 1) + (blank ? u"apply the instruction here"_s : box.note));
    }
    return u"\n\nThe first image has red numbered boxes marking where to make changes:\n"_s + lines.join(u'\n')
        + u"\nChange only what is inside the boxes, and do not show the red boxes or numbers in the result."_s;
}

QString Markup::prompt(const QString &prompt, const QList<MarkupBox> &boxes)
{
    QStringList parts;
    const auto add = [&](const QString &text) {
        const QString part = text.trimmed();
        const bool said = std::any_of(
            parts.begin(), parts.end(), [&](const QString &earlier) { return earlier.contains(part, Qt::CaseInsensitive); });
        if (!part.isEmpty() && !said)
            parts.append(part);
    };
    add(prompt);
    for (const MarkupBox &box : boxes)
        add(box.note);
    for (QString &part : parts) {
        if (part.endsWith(u'.'))
            part.chop(1);
    }
    return parts.join(u". "_s);
}
