/*
 * Makes a few media files, then fills a library with many assets that share them. The originals
 * are rendered in parallel into a drafts folder. A single Builder then adds rows in a fixed order:
 * projects first, since assets are put into them, then assets from oldest to newest, and last the
 * collections, which need the pictures gathered on the way. Random draws come from one generator
 * with a fixed seed, so adding or removing a draw shifts those that follow it.
 */
#include "support/sample_library.h"

#include "base/json.h"
#include "library/library.h"
#include "media/inspect.h"
#include "media/thumbnail.h"
#include "model/remote_job.h"
#include "model/request.h"
#include "support/media_files.h"

#include <QCryptographicHash>
#include <QImage>
#include <QRandomGenerator>
#include <QtConcurrentMap>

#include <cmath>
#include <numeric>

namespace {

// No text here may contain a comma: a prompt is subject, mood and style joined by commas, and what
// stands before the first comma is taken as the subject again for file names and improvements.
// They have to stay plain Latin-1, too, because of how pick() reads them.
const char *const subjects[] = {"A lighthouse keeper reading by lamplight", "Three paper boats on a flooded street",
    "An old tram climbing a steep hill", "A fox asleep in a greenhouse", "The last bakery open at midnight",
    "A violin maker's workshop", "Hot-air balloons over salt flats", "A diver meeting a whale", "Laundry between two balconies",
    "A chess game on a train", "A tiny observatory in the snow", "Market stalls after the rain"};
const char *const moods[] = {"heavy fog, muted greens", "golden hour, long shadows", "storm light, dramatic clouds",
    "soft morning haze, pastel colours", "neon reflections, deep blues", "overcast, quiet and still"};
const char *const styles[] = {"shot on 35mm film with visible grain", "gouache on rough paper, loose brushwork",
    "wide-angle photograph, sharp foreground", "stop-motion miniature, shallow depth of field",
    "ink and watercolour, generous white space"};
const char *const projects[] = {"Harbour film", "Album covers", "Autumn campaign", "Children's book", "Storyboard tests",
    "Museum posters", "Product shots", "Characters"};

template<std::size_t count>
QString pick(const char *const (&texts)[count], quint32 number)
{
    // The remainder makes every number valid: of the twelve subjects, 14 picks index 2, the tram.
    return QString::fromLatin1(texts[number % count]);
}

// A media file with its thumbnail.
struct Original {
    MediaType type;
    QString file;
    QString thumbnail;
    MediaMetadata metadata;
};

// Runs on several threads at once. The number alone decides the file names, so no two calls write
// the same file. Of each twelve numbers, the one with remainder 5 is a clip, the one with
// remainder 9 a sound, and the others are pictures: 60 files hold 5 clips, 5 sounds and 50
// pictures.
Original makeOriginal(const Folder &workspace, const QString &folder, int number)
{
    static constexpr QSize sizes[] = {{1024, 1024}, {1216, 832}, {832, 1216}, {1344, 768}};
    const QString name = QString::number(number);
    // Paths stay relative to the workspace, as the library's links need them; absolute() is
    // applied only where a file is read or written.
    const auto path = [&](const char *extension) { return folder + u'/' + name + QLatin1String(extension); };
    Original made{MediaType::image, path(".jpg"), path(".thumbnail"), {}};
    const bool clip = number % 12 == 5;
    const QImage picture = landscape(quint32(number), clip ? QSize(1280, 720) : sizes[number % 4]);
    if (!picture.save(workspace.absolute(made.file), nullptr, 88))
        qFatal("%s can't be written", qPrintable(made.file));
    if (clip) {
        // The exchange hands over the path of the picture just saved while the original takes its
        // new name, so that ffmpeg reads the one and writes the other.
        const QString still = workspace.absolute(std::exchange(made.file, path(".mp4")));
        made.type = MediaType::video;
        // One still becomes 100 frames at 25 per second, so 4 seconds, in which the zoom grows
        // from 1 to about 1.25.
        runFfmpeg({u"-i"_s, still, u"-vf"_s, u"zoompan=z='1+on/400':d=100:s=640x360:fps=25"_s, u"-pix_fmt"_s, u"yuv420p"_s,
            workspace.absolute(made.file)});
    } else if (number % 12 == 9) {
        made.type = MediaType::audio;
        made.file = path(".mp3");
        // The number sets the pitch, so that sounds differ: number 9 gives sin(1017*t), about 162
        // Hz. The sound fades and starts afresh every two seconds. The comma inside mod() is
        // escaped because a bare one would end the filter.
        runFfmpeg({u"-f"_s, u"lavfi"_s, u"-i"_s,
            u"aevalsrc=0.6*sin(%1*t)*abs(sin(t*1.7))*exp(-mod(t\\,2)):d=9"_s.arg(900 + number * 13),
            workspace.absolute(made.file)});
    }
    const QString file = workspace.absolute(made.file);
    // Only now are the type and the file final; read earlier, the metadata of a clip or sound
    // would be that of its still.
    made.metadata = inspect(file);
    workspace.write(made.thumbnail, thumbnail(file, made.type));
    return made;
}

// Carries what later rows need from earlier ones, so one Builder has to serve all edits of a
// library.
class Builder {
public:
    Builder(Library &library, const QList<Original> &originals)
        : m_library(library)
        , m_originals(originals)
    {
    }

    void addProjects(Edit &edit)
    {
        for (const char *name : projects) {
            const QString title = QString::fromUtf8(name);
            Project project(title, WorkspaceFiles{m_library.workspace()}.createProjectFolder(title));
            project.createdAt = m_now + -double(m_random.bounded(700)) * day;
            // The size is read before the project is appended, so this is true for the seventh,
            // "Product shots". Assets can still land in it.
            project.archived = m_projects.size() == 6;
            m_projects.append(edit.insert(project));
        }
    }

    // The number-th of all assets, the oldest first.
    void addAsset(Edit &edit, int number, int count)
    {
        // With more assets than originals these are used in turn: of 60, asset 65 gets original 5,
        // a clip.
        const Original &original = m_originals[number % m_originals.size()];
        // Three of five assets get a project, the others go to the Inbox. Imported ones, whose
        // numbers end in 7, have remainder 2 here and so are in a project.
        const Project *project = number % 5 < 3 ? m_projects[int(m_random.bounded(m_projects.size()))] : nullptr;
        const bool imported = number % 10 == 7;
        const QString prompt = pick(subjects, m_random.generate()) + u", "_s + pick(moods, m_random.generate()) + u", "_s
            + pick(styles, m_random.generate());
        const QString folder = project ? project->rootFolder : u"Inbox"_s;
        // The subject recurs, so the number keeps names apart: asset 42 ends in "-042.". The
        // extension is that of the original, which may be a clip or a sound.
        const QString name = WorkspaceFiles::safeName(prompt.section(u',', 0, 0)) + u"-%1."_s.arg(number, 3, 10, QChar(u'0'))
            + original.file.section(u'.', -1);

        Asset asset(project ? std::optional(project->id) : std::nullopt, original.type,
            folder + (imported ? u"/imported/"_s : u"/generated/"_s) + name, name, original.metadata);
        asset.thumbnailFilePath = folder + u"/thumbnails/"_s + uuidText(asset.id) + u".jpg"_s;
        // Spreads the assets evenly over 700 days: of 300, number 0 is 700 days old and number 299
        // a little over two.
        asset.createdAt = m_now + -700 * day * (count - number) / count;
        asset.sourceTypeRaw = rawText(imported ? AssetSourceType::imported : AssetSourceType::generated);
        // Hashes the name, not the content, so that assets that share one file still have
        // different checksums.
        asset.checksum = QString::fromLatin1(QCryptographicHash::hash(name.toUtf8(), QCryptographicHash::Sha256).toHex());
        if (imported)
            asset.importedAt = asset.createdAt;
        asset.favorite = m_random.bounded(12) == 0;
        if (m_random.bounded(8) == 0)
            asset.rating = 1 + m_random.bounded(5);
        if (m_random.bounded(6) == 0)
            asset.statusRaw = rawText(AssetStatus(m_random.bounded(5)));
        if (m_random.bounded(20) == 0)
            asset.notes = u"Try this one with a wider frame."_s;
        if (m_random.bounded(40) == 0)
            asset.deletedAt = m_now + -double(m_random.bounded(30)) * day;
        m_library.workspace().link(original.file, asset.localFilePath);
        m_library.workspace().link(original.thumbnail, *asset.thumbnailFilePath);

        // Comes before this asset joins the pictures, so a generation can only refer to an older
        // one, never to itself.
        if (!imported)
            addGeneration(edit, asset, prompt);
        const Asset *row = edit.insert(asset);
        // References are drawn from the 500 oldest pictures at most, however large the library is.
        if (original.type == MediaType::image && m_pictures.size() < 500)
            m_pictures.append(row->id);
    }

    void addCollections(Edit &edit)
    {
        // Takes pictures in fours: the reference gets the first two, the sheet all four. 40
        // pictures give ten of each, fewer than four give none.
        for (int i = 0; i + 3 < std::min<int>(int(m_pictures.size()), 40); i += 4) {
            // Named after the last word of the subject, as in "lamplight0". The subjects repeat
            // from i = 12, where the number makes it "lamplight12".
            edit.insert(SavedReference(pick(subjects, quint32(i)).section(u' ', -1).toLower() + QString::number(i), u"Generic"_s,
                std::nullopt, m_pictures.mid(i, 2), {}, pick(subjects, quint32(i))));
            edit.insert(ContactSheet(
                std::nullopt, pick(subjects, quint32(i)), std::nullopt, m_pictures.mid(i, 4), m_now + -double(i) * day));
        }
    }

private:
    void addGeneration(Edit &edit, const Asset &asset, const QString &prompt)
    {
        GenerationRequest request;
        request.provider = m_random.bounded(2) ? ProviderID::fal : ProviderID::credits;
        request.model = asset.type() == MediaType::image ? u"fal-ai/flux/schnell"_s
            : asset.type() == MediaType::video           ? u"fal-ai/wan/image-to-video"_s
                                                         : u"fal-ai/stable-audio"_s;
        request.prompt = prompt;
        request.options = {{u"guidance_scale"_s, u"3.5"_s}, {u"output_format"_s, u"jpeg"_s}};
        request.improvements = {{prompt.section(u',', 0, 0), 1, 0.01}};
        if (m_random.bounded(4) == 0 && !m_pictures.isEmpty())
            request.referenceIDs = {m_pictures[int(m_random.bounded(m_pictures.size()))]};
        // Each third generation that gets here starts a new comparison, and the two after it join
        // with orders 1 and 2. They needn't be neighbours in the library, and the last group may
        // stay incomplete.
        if (m_random.bounded(10) < 3) {
            // Three models for one prompt
            if (m_inComparison++ % 3 == 0)
                m_comparison = QUuid::createUuid();
            request.comparisonID = m_comparison;
            request.comparisonOrder = (m_inComparison - 1) % 3;
        }

        GenerationJob job(asset.projectID, request);
        // Dates count in seconds: the job starts 20 before its asset appears and finishes with it.
        job.createdAt = asset.createdAt + -20;
        job.finishedAt = asset.createdAt;
        job.status = u"completed"_s;
        job.detail = u"Completed"_s;
        job.providerRequestID = uuidText(QUuid::createUuid()).toLower();
        job.remoteHandleData = std::optional(
            encodeJson(RemoteHandle{*job.providerRequestID, QUrl(u"https://queue.fal.run/status/"_s + *job.providerRequestID),
                QUrl(u"https://queue.fal.run/result/"_s + *job.providerRequestID),
                QUrl(u"https://queue.fal.run/cancel/"_s + *job.providerRequestID)}));
        edit.insert(job);

        Generation generation(asset.id, job, request, nullptr, 18.5, qint64(m_random.generate()));
        generation.createdAt = asset.createdAt;
        generation.estimatedCost = 0.003 * (1 + m_random.bounded(20));
        // The constructor has already written the parameters; the cost is added to them before the
        // insert below stores the row.
        QJsonObject parameters = parseJson(generation.parametersJSON.unsaved()->toUtf8()).toObject();
        parameters.insert(u"cost"_s,
            toJson(GenerationCost{*generation.estimatedCost, u"falUnitPrice"_s, u"From the model's list price."_s,
                u"2024-05-01"_s, u"fal.ai"_s, {}, {}, {}}));
        generation.parametersJSON = QString::fromUtf8(jsonText(parameters, JsonStyle::Pretty));
        edit.insert(generation);
        // A reference is recorded twice: as an input of the generation, and as a relationship from
        // the older asset to the new one.
        for (const QUuid &reference : std::as_const(request.referenceIDs)) {
            edit.insert(ReferenceAsset(generation.id, reference, 0));
            edit.insert(AssetRelationship(reference, asset.id, RelationshipType::referenceFor));
        }
    }

    static constexpr double day = 86'400;

    Library &m_library;
    const QList<Original> m_originals;
    QRandomGenerator m_random{1};
    // Read once, so that all ages are measured from the same moment.
    const Date m_now = Date::now();
    Rows<Project> m_projects;
    QList<QUuid> m_pictures;
    QUuid m_comparison;
    int m_inComparison = 0;
};

} // namespace

// With assets to add, at least one file is needed, as the assets share them by remainder.
void makeSampleLibrary(const QString &workspace, const SampleLibrary &look)
{
    const std::shared_ptr<Library> library = Library::open(workspace);
    const Folder &root = library->workspace();
    const QString drafts = u".pelora/originals"_s;
    root.makeFolder(drafts);
    // No more originals than assets: for 10 assets, 10 files are made, not 60.
    QList<int> numbers(std::min(look.files, look.assets));
    std::iota(numbers.begin(), numbers.end(), 0);
    // Waits for all threads and keeps the order, so the original at index 5 is the one made from
    // number 5.
    const QList<Original> originals =
        QtConcurrent::blockingMapped(numbers, [&](int number) { return makeOriginal(root, drafts, number); });

    Builder builder(*library, originals);
    library->edit([&](Edit &edit) { builder.addProjects(edit); });
    // Splits the assets over several edits: 12,000 take three, of 5,000, 5,000 and 2,000.
    constexpr int atOnce = 5'000;
    for (int done = 0; done < look.assets; done += atOnce) {
        library->edit([&](Edit &edit) {
            for (int number = done; number < std::min(done + atOnce, look.assets); ++number)
                builder.addAsset(edit, number, look.assets);
        });
    }
    library->edit([&](Edit &edit) { builder.addCollections(edit); });
    // The assets have links of their own to the files they use, so only the drafts' names and
    // unused stills go.
    root.removeAll(drafts);
}
