#include "ui/credit_mark.h"

#include "ui/fonts.h"

#include <QRegularExpression>

QString CreditMark::styled(const QString &text, const QColor &tint) const
{
    static const QRegularExpression amount(u"(\\d[\\d,.]*\\+?) credits?\\b"_s);
    const QString sign = u"<font color=\"%1\">%2</font>\u2009"_s.arg(tint.name(), QString::fromUcs4(&creditSign, 1));
    const auto plain = [&](qsizetype from, qsizetype to) {
        return text.sliced(from, to - from).toHtmlEscaped().replace(u'\n', u"<br>"_s);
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
