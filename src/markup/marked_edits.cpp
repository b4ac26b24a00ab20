/*
 * Adds two steps to a job whose request has marked areas. Before sending, sendMarked() has a
 * worker draw the numbered boxes onto a copy of the first reference picture, and puts that copy in
 * its place. Before saving, layBack() has each image that came back confined to the same areas of
 * the untouched original. Both steps find the original through the request's first reference ID,
 * and both let a job without marks pass unchanged.
 */
#include "markup/marked_edits.h"

#include "base/task.h"
#include "jobs/job_steps.h"
#include "markup/marked_boxes.h"
#include "media/engine.h"
#include "media/media_process.h"
#include "media/picture.h"
#include "ui/fonts.h"

#include <QPainter>
#include <QPainterPath>

#include <algorithm>

// Draws each box with its number, from 1, on a red square in its top left corner. The boxes must
// already be in the pixels of this picture.
static void drawBoxes(QImage &picture, const QList<QRectF> &boxes)
{
    const QColor red = QColor::fromRgbF(0.93F, 0.11F, 0.14F);
    const double longest = longerSide(picture.size());
    // Sizes grow with the picture, so that the marks stay legible if it is scaled down: at 1600
    // pixels the square is 50 wide and its digits 35 high. Below 704 pixels the square stays at
    // 22.
    const double side = std::max(longest * 0.03125, 22.);
    QFont font(textFamily);
    font.setBold(true);
    font.setPixelSize(int(0.7 * side));

    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(red, std::max(longest / 250, 3.), Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    int number = 0;
    for (const QRectF &box : boxes) {
        const QRectF label(box.topLeft(), QSizeF(side, side));
        QPainterPath digits;
        // A path has exact bounds, so the digits can be centred by their shape rather than by the
        // font's line height.
        digits.addText({}, font, QString::number(++number));
        digits.translate(label.center() - digits.boundingRect().center());
        painter.drawRect(box);
        painter.fillRect(label, red);
        painter.fillPath(digits, Qt::white);
    }
}

// The part of a picture that the model gets, in the upright picture's pixels.
static QRect sentPart(const GenerationRequest &request, QSize picture)
{
    return request.markupPiece ? request.markupPiece->rect() : QRect({}, picture);
}

// Returns a new PNG of the part that is to be sent, with the boxes drawn on it. `size` is that of
// the whole picture, which the boxes' fractions refer to. Throws PeloraError if the picture can't
// be read or the marks can't be encoded.
static WorkFile markedPicture(
    const Folder &workspace, const QString &file, QSize size, const GenerationRequest &request, const std::stop_token &stop)
{
    constexpr int longestSide = 4096;
    const QRect part = sentPart(request, size);
    QImage picture;
    try {
        picture = MediaProcess::run<Operations::picturePart>(stop, file, part, longestSide).picture;
    } catch (const PeloraError &) {
        // The sentence below says it in the user's terms.
    }
    if (picture.isNull())
        throw PeloraError(u"Cannot read the image to mark up."_s);

    // QTransform applies the last step first: fractions become pixels of the whole picture, then
    // count from the corner of the part, then shrink or grow with it. In a picture 8000 wide, x =
    // 0.5 is 4000; if the part starts at 3000, is 2000 wide and was read at 1000, it ends at 500.
    QTransform toDrawn = QTransform::fromScale(double(picture.width()) / part.width(), double(picture.height()) / part.height());
    toDrawn.translate(-part.x(), -part.y()).scale(size.width(), size.height());
    QList<QRectF> boxes = areasOf(*request.markup);
    for (QRectF &box : boxes)
        box = toDrawn.mapRect(box);
    drawBoxes(picture, boxes);
    const QByteArray png = pngOf(picture, Packing::Quick);
    if (png.isEmpty())
        throw PeloraError(u"Cannot draw the marks."_s);
    const WorkFile marked(workspace, u"png"_s);
    NewFile written = workspace.newFile(workFolder);
    written.write(png);
    marked.take(std::move(written));
    return marked;
}

static bool isMarked(const GenerationRequest &request)
{
    return request.markup && !request.markup->isEmpty();
}

static QCoro::Task<JobInput> sendMarked(JobRun run, JobInput input)
{
    // value(0) gives a null ID when there are no references, instead of reading past the end of
    // the list.
    const Asset *picture = run.library->tables().assets.record(run.request.referenceIDs.value(0));
    if (!isMarked(run.request) || !picture)
        co_return input;
    const QSize size(int(picture->width), int(picture->height));
    // The lambda gets its own copies, taken here, so the worker never reaches into the library or
    // the job.
    const QFuture<WorkFile> marking =
        onWorker([workspace = run.library->workspace(), file = input.references.first().file, size, request = run.request,
                     stop = run.stop] { return markedPicture(workspace, file, size, request, stop); });
    const WorkFile marked = co_await marking;
    input.references.first().file = marked.path();
    // The input takes the WorkFile along with its path, as the local one ends with this coroutine.
    input.files.append(marked);
    co_return input;
}

static QCoro::Task<JobResult> layBack(JobRun run, JobResult result)
{
    // With confineToMarks set to false, the result stays as the model made it, even outside the
    // boxes.
    if (!isMarked(run.request) || run.request.confineToMarks == false)
        co_return result;
    const Folder workspace = run.library->workspace();
    const Asset *picture = run.library->tables().assets.record(run.request.referenceIDs.value(0));
    if (!picture || !workspace.isFile(picture->localFilePath)) {
        throw PeloraError(u"The original is gone, so the result can’t be laid into its marked areas. Save Raw Result keeps it as "
                          "it came."_s);
    }
    const QString original = workspace.absolute(picture->localFilePath);
    // Without a markupPiece this is a null QRect, and not the whole picture as in sentPart().
    const QRect piece = run.request.markupPiece ? run.request.markupPiece->rect() : QRect();
    const QList<QRectF> areas = areasOf(*run.request.markup);
    for (JobResult::Output &output : result.outputs) {
        // There is no picture to lay back in a blocked output or in one of another type.
        if (output.delivered.blocked || output.media.asset.type() != MediaType::image)
            continue;
        const WorkFile whole(workspace, u"png"_s);
        const QFuture<void> laying = Engine::confine(original, output.media.file.path(), areas, piece, whole.path(), run.stop);
        co_await laying;
        // The media is made anew from the finished picture, as what was prepared before describes
        // the raw one. Only the stem is kept.
        const QFuture<NewMedia> preparing =
            onWorker([whole, stem = output.media.stem, stop = run.stop] { return generatedMedia(whole, stem, stop); });
        output.media = co_await preparing;
    }
    co_return result;
}

void addMarkedEdits(JobSteps &steps)
{
    // drawBoxes() uses textFamily on a worker, so the fonts are loaded here, before a job can get
    // to that step.
    loadFonts();
    steps.beforeSending.push_back(sendMarked);
    steps.beforeSaving.push_back(layBack);
}
