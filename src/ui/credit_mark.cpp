#include "ui/credit_mark.h"

#include "ui/fonts.h"

#include <QRegularExpression>

// No line breaks between an amount and the sign before it: "≈ $0.050". Styled text takes every other space for one that may
// break.
QString CreditMark::styled(const QString &text, const QColor &tint) const
{
    static const QRegularExpression amount(u"(\\d[\\d,.]*\\+?) credits?\\b"_s);
    const QString sign = u"<font color=\"%1\">%2</font>&nbsp;"_s.arg(tint.name(), QString::fromUcs4(&creditSign, 1));
    const auto plain = [&](qsizetype from, qsizetype to) {
        QString part = text.sliced(from, to - from).toHtmlEscaped().replace(u'\n', u"<br>"_s);
        return part.replace(u"≈ "_s, u"≈&nbsp;"_s).replace(u"&lt; $"_s, u"&lt;&nbsp;$"_s);
    };
    QString styled;
    qsizetype cursor = 0;
    for (auto matches = amount.globalMatch(text); matches.hasNext();) {
        const QRegularExpressionMatch match = matches.next();
        styled += plain(cursor, match.capturedStart()) + sign + match.captured(1);
        cursor = match.capturedEnd();
    }
    return styled + plain(cursor, text.size());
}
