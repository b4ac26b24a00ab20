/*
 * Puts sample items into the Inbox of an open session and fakes a job whose result waits to be
 * saved. For an item, a name, type and size are chosen first, then the file is drawn or
 * synthesised, its thumbnail made from it, and the row inserted last. For a job, its row and
 * recovery folder are prepared before the queue hears that the run has ended.
 */
#include "support/shots/items.h"

#include "jobs/job_record.h"
#include "media/thumbnail.h"
#include "support/media_files.h"
#include "support/shots/samples.h"

#include <QPainter>

namespace {

// A disc of evening sky, 90 pixels from each edge, with nothing around it.
QImage cutOut()
{
    QImage image(900, 900, QImage::Format_ARGB32_Premultiplied);
    // A new QImage holds arbitrary pixels until it is filled.
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(drawEvening({900, 900}));
    painter.drawEllipse(90, 90, 720, 720);
    return image;
}

struct Look {
    const char *file;
    MediaType type = MediaType::image;
    QSize size;
};

Look lookOf(SampleItem item)
{
    switch (item) {
    case SampleItem::landscape:
        return {.file = "Evening over the hills.png", .size = {1536, 1024}};
    case SampleItem::portrait:
        return {.file = "Portrait.png", .size = {832, 1216}};
    case SampleItem::seeThrough:
        return {.file = "Badge.png", .size = {900, 900}};
    case SampleItem::large:
        return {.file = "Panorama.jpg", .size = {9000, 5000}};
    case SampleItem::clip:
        return {.file = "Clip.mp4", .type = MediaType::video, .size = {1280, 720}};
    case SampleItem::sound:
        return {.file = "Waves.wav", .type = MediaType::audio};
    case SampleItem::missing:
        break;
    }
    // Reached by the missing item alone: its row still has a name and size, though no file is
    // made.
    return {.file = "Gone.png", .size = {1024, 1024}};
}

// The extension of the path decides the format, both for QImage and for ffmpeg.
void make(SampleItem item, const QString &path, QSize size)
{
    const QString frame = path + u".frame.png"_s;
    switch (item) {
    case SampleItem::missing:
        return;
    case SampleItem::clip:
        drawEvening(size).save(frame);
        // The looped picture has no end of its own; the limit of one second is what stops ffmpeg.
        return runFfmpeg({u"-loop"_s, u"1"_s, u"-i"_s, frame, u"-t"_s, u"1"_s, u"-pix_fmt"_s, u"yuv420p"_s, path});
    case SampleItem::sound:
        // The last factor swings between 0.1 and 0.9, so the waves swell without being cut off at
        // full volume.
        return runFfmpeg({u"-f"_s, u"lavfi"_s, u"-i"_s, u"aevalsrc=sin(900*t)*sin(2*t)*(0.5+0.4*sin(9*t)):d=6"_s, path});
    case SampleItem::seeThrough:
        cutOut().save(path);
        return;
    default:
        drawEvening(size).save(path);
    }
}

} // namespace

// The names are fixed: adding an item twice writes the same file again but inserts a second row.
QUuid addItem(Session &session, SampleItem item)
{
    Library &library = session.services().store.requireLibrary();
    const Look look = lookOf(item);
    const QString name = QString::fromUtf8(look.file);
    // The file is written by its full path, while the row below keeps it relative to the
    // workspace.
    const QString path = session.services().store.workspacePath() + u"/Inbox/"_s + name;
    make(item, path, look.size);

    Asset asset(std::nullopt, look.type, u"Inbox/"_s + name, name, {});
    asset.width = look.size.width();
    asset.height = look.size.height();
    if (item != SampleItem::missing) {
        // The whole name is kept, extension included: "Inbox/thumbnails/Portrait.png.jpg".
        asset.thumbnailFilePath = u"Inbox/thumbnails/%1.jpg"_s.arg(name);
        library.workspace().write(*asset.thumbnailFilePath, thumbnail(path, look.type));
    }
    library.edit([&](Edit &edit) { edit.insert(asset); });
    return asset.id;
}

// Needs an open library, and a job whose row is already in it.
void keepResult(Session &session, const QUuid &jobID)
{
    const std::shared_ptr<Library> &library = session.services().store.library();
    JobRecord{library, jobID}.setRemoteState(RemoteState::paid);
    const QString folder = u".pelora/recovery/"_s + uuidText(jobID);
    const Folder &workspace = library->workspace();
    workspace.makeFolder(folder);
    // An empty JSON list, so the folder has a results file that names no outputs.
    workspace.write(folder + u"/results.json"_s, "[]");
    // Comes last, so that whoever reacts to it finds the paid state and the folder in place.
    Q_EMIT session.root().jobs()->queue().runEnded(jobID);
}
