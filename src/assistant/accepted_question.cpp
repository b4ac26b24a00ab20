/*
 * Keeps accepted questions as JSON files in the workspace, one for each id, so that they outlast a
 * restart. The file name comes from the id alone, so saving a question again writes to the same
 * file. Reading is lenient where writing is not: a folder or file that can't be read is logged and
 * left out.
 */
#include "assistant/accepted_question.h"

#include "base/json.h"
#include "base/text.h"
#include "model/remote_job.h"
#include "model/spend.h"

static const auto folder = u".pelora/questions"_s;

static QString fileOf(const QUuid &id)
{
    return folder + u'/' + uuidText(id) + u".json"_s;
}

std::optional<QString> AssistantReply::costText() const
{
    // Credits come first, because an answer bought with credits carries its worth in dollars as
    // well.
    if (credits)
        return counted(qint64(*credits), u"credit"_s);
    if (cost)
        return Spend::about(*cost, 4);
    return std::nullopt;
}

bool AcceptedQuestion::isOrderedWith(const QString &key) const
{
    // For credits a named operation is enough. Any other payer needs a purchase signed with this
    // very key.
    return payer == ProviderID::credits ? !purchase.isEmpty() : isSignedWith(purchase, key);
}

void AcceptedQuestion::save(const Folder &workspace) const
{
    workspace.makeFolder(folder);
    workspace.write(fileOf(id), encodeJson(*this));
}

void AcceptedQuestion::remove(const Folder &workspace) const
{
    workspace.remove(fileOf(id));
}

static QStringList filesIn(const Folder &workspace)
{
    try {
        return workspace.exists(folder) ? workspace.names(folder) : QStringList();
    } catch (const PeloraError &error) {
        qWarning("%s", error.what());
        return {};
    }
}

QList<AcceptedQuestion> AcceptedQuestion::in(const Folder &workspace)
{
    QList<AcceptedQuestion> questions;
    for (const QString &name : filesIn(workspace)) {
        try {
            questions.append(decodeJson<AcceptedQuestion>(workspace.read(folder + u'/' + name)));
        } catch (const PeloraError &error) {
            qWarning("%s: %s", qPrintable(name), error.what());
        }
    }
    return questions;
}
