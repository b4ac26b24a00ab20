#include "jobs/job_card_view_model.h"

#include "jobs/job_record.h"
#include "providers/fal_catalog.h"
#include "shell/shell.h"
#include "store/library_store.h"
#include "store/lookups.h"

static const auto unnamed = u"Generation"_s;

// A prompt may be long and have many lines; a card has one short one.
static QString oneLine(const QString &text)
{
    return text.left(200).simplified();
}

void JobCardViewModel::follow(const Changes &changes)
{
    JobViewModel::follow(changes);
    if (!(changes.tables() & LibraryTable::assets))
        return;
    const QUrl thumbnail = referenceThumbnail();
    if (std::exchange(m_thumbnail, thumbnail) != thumbnail)
        Q_EMIT changed();
}

QString JobCardViewModel::label() const
{
    return u"%1, output %2, %3"_s.arg(request() ? modelName() : unnamed, QString::number(outputIndex() + 1),
        isActive() ? QString(JobStatus::generating) : status());
}

QString JobCardViewModel::title() const
{
    if (!request())
        return unnamed;
    if (request()->shot)
        return (isActive() ? u"Shot Set · "_s : QString()) + oneLine(*request()->shot);
    return isActive() && !request()->prompt.isEmpty() ? oneLine(request()->prompt) : modelName();
}

QUrl JobCardViewModel::referenceThumbnail() const
{
    if (!request())
        return {};
    const LibraryStore &store = jobs()->shell().store;
    const QUuid start = request()->layUnder.value_or(request()->referenceIDs.value(0));
    const Asset *reference = store.tables().assets.record(start);
    return reference ? thumbnailURL(store.requireLibrary(), *reference) : QUrl();
}

QString JobCardViewModel::quotedPrompt() const
{
    return prompt().isEmpty() ? QString() : u'“' + oneLine(prompt()) + u'”';
}

QString JobCardViewModel::origin() const
{
    if (!request() || !job())
        return {};
    const QString payer = request()->provider == ProviderID::fal ? u"your fal.ai key"_s : rawText(request()->provider);
    return QStringList{modelName(), payer, dateText(job()->createdAt, u"yMMMdjm"_s)}.join(u" · "_s);
}

void JobCardViewModel::dismiss()
{
    jobs()->queue().dismiss(jobID().toUuid());
}
