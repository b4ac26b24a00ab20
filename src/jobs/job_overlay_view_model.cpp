#include "jobs/job_overlay_view_model.h"

#include "jobs/generation_presentation.h"

QString JobOverlayViewModel::caption() const
{
    const QMap<QString, QString> options =
        request() ? request()->options.value_or(QMap<QString, QString>()) : QMap<QString, QString>();
    const QString scale = options.value(u"upscale_factor"_s, options.value(u"scale"_s));
    return line(InPlaceWork::Kind(m_work), request() ? modelName() : u"the model"_s, marks().size(), scale);
}

// The job's own line of progress, without what the overlay shows in other ways: who pays, and that the work goes on.
QString JobOverlayViewModel::progress() const
{
    QString text = job() ? job()->detail : QString();
    text.remove(u" with Pelora Credits"_s);
    const auto isIdle = [](QChar character) { return character == u'…' || character == u' '; };
    const auto first = std::find_if_not(text.cbegin(), text.cend(), isIdle);
    const auto last = std::find_if_not(text.crbegin(), std::reverse_iterator(first), isIdle).base();
    return QString(first, last - first);
}

QList<QRectF> JobOverlayViewModel::marks() const
{
    QList<QRectF> marks;
    if (request() && request()->markup) {
        for (const MarkupBox &box : *request()->markup)
            marks.append({box.x, box.y, box.width, box.height});
    }
    return marks;
}
