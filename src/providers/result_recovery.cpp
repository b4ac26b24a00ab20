#include "providers/result_recovery.h"

#include "base/text.h"
#include "base/version.h"
#include "workspace/side_file.h"

#include <QFile>
#include <QSysInfo>

namespace {

struct Item {
    std::optional<QString> file; // none for an output that is no longer to be had
    QString ext;
    std::optional<qint64> seed;
    std::optional<GenerationCost> cost;
    std::optional<QString> label;
    std::optional<bool> blocked;
};

const QString recoveryFolder = u".pelora/recovery"_s;
const QString manifest = u"results.json"_s;
const QString jobFile = u"job.json"_s;

bool isFileName(const QString &name)
{
    return !name.isEmpty() && !name.startsWith(u'.') && !name.contains(u'/');
}

QByteArray headOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.read(12) : QByteArray();
}

} // namespace

template<>
inline constexpr auto describe<Item> = table("Item", field("file", &Item::file), field("ext", &Item::ext),
    field("seed", &Item::seed), field("cost", &Item::cost), field("label", &Item::label), field("blocked", &Item::blocked));

template<class Value>
struct JsonForm<Stored<Value>> {
    static QJsonValue write(const Stored<Value> &value) { return toJson(*value.unsaved()); }
    static Stored<Value> read(const QJsonValue &value) { return fromJson<Value>(value); }
};

ResultRecovery::ResultRecovery(const Folder &workspace, const QUuid &job)
    : m_workspace(workspace)
    , m_folder(recoveryFolder + u'/' + uuidText(job))
{
}

QString ResultRecovery::path(const QString &name) const
{
    return m_folder + u'/' + name;
}

bool ResultRecovery::exists() const
{
    return m_workspace.exists(path(manifest));
}

std::optional<QList<GeneratedOutput>> ResultRecovery::load() const
{
    if (!exists())
        return std::nullopt;
    return read(manifest);
}

QList<GeneratedOutput> ResultRecovery::loadOrSetAside() const
{
    if (!exists())
        return {};
    for (const QString &name : {manifest, manifest + u".previous"_s}) {
        try {
            if (const QList<GeneratedOutput> outputs = read(name); !outputs.isEmpty())
                return outputs;
        } catch (const PeloraError &error) {
            qWarning("%s: %s", qPrintable(path(name)), error.what());
        }
    }
    setAside();
    return {};
}

QList<GeneratedOutput> ResultRecovery::read(const QString &manifestName) const
{
    QList<GeneratedOutput> outputs;
    for (const Item &item : decodeJson<QList<Item>>(m_workspace.read(path(manifestName)))) {
        if ((item.file && !isFileName(*item.file)) || !isExtension(item.ext))
            throw PeloraError(u"Invalid recovery manifest."_s);
        GeneratedOutput output{{}, item.ext, item.seed, item.cost, item.label, item.blocked == true};
        if (item.file) {
            if (!m_workspace.isFile(path(*item.file)))
                throw FileError(u"Couldn’t read “%1”"_s.arg(path(*item.file)), ENOENT);
            output.file = m_workspace.absolute(path(*item.file));
            output.ext = soundExtension(headOf(output.file)).value_or(item.ext);
        }
        outputs.append(output);
    }
    return outputs;
}

NewFile ResultRecovery::newFile() const
{
    m_workspace.makeFolder(m_folder);
    return m_workspace.newFile(m_folder);
}

QList<GeneratedOutput> ResultRecovery::save(std::vector<std::optional<NewFile>> files, QList<GeneratedOutput> outputs) const
{
    QStringList placed;
    try {
        QList<Item> items;
        for (GeneratedOutput &output : outputs) {
            items.append(
                {{}, output.ext, output.seed, output.cost, output.label, output.blocked ? std::optional(true) : std::nullopt});
            std::optional<NewFile> &file = files.at(items.size() - 1);
            if (!file)
                continue;
            const auto name = [](int number) { return QString::number(number - 1) + u".media"_s; };
            // The files of an earlier result keep their names, as its manifest stays readable beside the new one.
            placed.append(m_workspace.placeNumbered(*file, [&](int number) { return path(name(number)); }));
            output.file = m_workspace.absolute(placed.last());
            items.last().file = placed.last().section(u'/', -1);
        }
        m_workspace.makeFolder(m_folder);
        WorkspaceJSON::write(items, m_workspace, path(manifest));
    } catch (...) {
        for (const QString &file : placed)
            m_workspace.remove(file);
        throw;
    }
    return outputs;
}

void ResultRecovery::remove(const QStringList &filesToSetAside) const
{
    m_workspace.remove(path(manifest)); // without it, the rest doesn't count
    for (const QString &file : filesToSetAside) {
        const QString name = file.section(u'/', -1);
        m_workspace.move(path(name), m_folder + u".damaged "_s + name);
    }
    m_workspace.removeAll(m_folder);
}

void ResultRecovery::setAside() const
{
    ::setAside(m_workspace, m_folder);
}

void ResultRecovery::keepJob(const GenerationJob &job) const
{
    try {
        m_workspace.makeFolder(m_folder);
        m_workspace.write(path(jobFile), encodeJson(job));
    } catch (const PeloraError &error) {
        qWarning("%s: %s", qPrintable(path(jobFile)), error.what());
    }
}

QList<GenerationJob> ResultRecovery::keptJobs(const Folder &workspace)
{
    QList<GenerationJob> jobs;
    for (const QUuid &id : jobsIn(workspace)) {
        const QString file = ResultRecovery(workspace, id).path(jobFile);
        try {
            if (workspace.exists(file))
                jobs.append(decodeJson<GenerationJob>(workspace.read(file)));
        } catch (const PeloraError &error) {
            qWarning("%s: %s", qPrintable(file), error.what());
        }
    }
    return jobs;
}

QList<QUuid> ResultRecovery::jobsIn(const Folder &workspace)
{
    QList<QUuid> jobs;
    for (const QString &name : workspace.exists(recoveryFolder) ? workspace.names(recoveryFolder) : QStringList()) {
        if (const auto id = uuidFrom(name))
            jobs.append(*id);
    }
    return jobs;
}

QList<QUuid> ResultRecovery::keptIn(const Folder &workspace)
{
    try {
        QList<QUuid> jobs = jobsIn(workspace);
        jobs.removeIf([&](const QUuid &id) { return !ResultRecovery(workspace, id).exists(); });
        return jobs;
    } catch (const PeloraError &) {
        return {};
    }
}

std::optional<QString> soundExtension(QByteArrayView head)
{
    const auto at = [&](qsizetype offset, const char *text) {
        return head.size() > offset && head.sliced(offset).startsWith(text);
    };
    if (at(0, "RIFF") && at(8, "WAVE"))
        return u"wav"_s;
    if (at(0, "fLaC"))
        return u"flac"_s;
    // AAC begins like MP3, but for the two bits of the layer.
    if (at(0, "ID3") || (head.size() > 1 && uchar(head[0]) == 0xFF && uchar(head[1]) >= 0xE0 && (head[1] & 6) != 0))
        return u"mp3"_s;
    if (at(4, "ftyp") && at(8, "M4A"))
        return u"m4a"_s;
    return std::nullopt;
}

QString failureDetails(const GenerationJob &job, const QString &model, bool resultSaved)
{
    const QString build = buildNumber();
    const QStringList lines{
        job.errorMessage.value_or(job.detail),
        u"Model: "_s + (model.isEmpty() ? u"unknown"_s : model),
        u"Request: "_s + job.providerRequestID.value_or(u"not recorded"_s),
        u"Job: "_s + uuidText(job.id),
        u"State: "_s + job.status + (resultSaved ? u", result saved locally"_s : QString()),
        u"Pelora %1 (%2) · %3"_s.arg(versionText(), build.isEmpty() ? u"?"_s : build, QSysInfo::prettyProductName()),
    };
    return lines.join(u'\n');
}
