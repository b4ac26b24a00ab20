#include "base/date.h"

#include <QHash>
#include <QLocale>

#include <unicode/udat.h>
#include <unicode/udatpg.h>

#include <array>
#include <memory>

QString dateText(Date date, const QString &parts)
{
    // ICU sets its objects up slowly, so one for each order of parts stays.
    static QHash<QString, std::shared_ptr<UDateFormat>> formats;
    std::shared_ptr<UDateFormat> &format = formats[parts];
    std::array<char16_t, 100> text;
    UErrorCode error = U_ZERO_ERROR;
    if (!format) {
        const QByteArray locale = QLocale().name().toLatin1();
        UDateTimePatternGenerator *generator = udatpg_open(locale.constData(), &error);
        const int length = udatpg_getBestPattern(generator, reinterpret_cast<const char16_t *>(parts.utf16()), int(parts.size()),
            text.data(), int(text.size()), &error);
        udatpg_close(generator);
        format.reset(udat_open(UDAT_PATTERN, UDAT_PATTERN, locale.constData(), u"GMT", -1, text.data(), length, &error),
            [](UDateFormat *opened) { udat_close(opened); });
    }
    // ICU has time zones of its own, which grow old, so it gets the local time as if that were Greenwich's.
    const QDateTime time = date.toDateTime();
    const double local = double(time.toMSecsSinceEpoch()) + 1000.0 * time.offsetFromUtc();
    const int length = udat_format(format.get(), local, text.data(), int(text.size()), nullptr, &error);
    return U_SUCCESS(error) ? QString::fromUtf16(text.data(), length) : time.toString(Qt::ISODate);
}
