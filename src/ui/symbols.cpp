/*
 * Turns the name of a symbol into a coloured picture on the screen. Setting a name finds its entry
 * in the table, and the change that follows sets the implicit size and asks for a repaint. The
 * paint takes the finished image from a cache that all items share, or has it drawn from the SVG
 * file at the exact number of device pixels. It then puts the image on a new node, in the middle
 * of the item and aligned to whole pixels.
 */
#include "ui/symbols.h"

#include <QCache>
#include <QFile>
#include <QPainter>
#include <QQuickWindow>
#include <QSGImageNode>
#include <QSvgRenderer>

#include <array>

namespace {

// A new symbol is one more line here: the build reads this table, and puts the files that it names into the program.
constexpr auto pictures = std::to_array<SymbolPicture>({
    {"arrow.clockwise", "arrow-clockwise"},
    {"arrow.down.circle.fill", "arrow-down-circle-fill"},
    {"arrow.down.right.and.arrow.up.left", "arrows-angle-contract", 0.85},
    {"arrow.right.to.line", "arrow-bar-right"},
    {"arrow.triangle.2.circlepath", "arrow-repeat"},
    {"arrow.triangle.merge", "sign-merge-left"},
    {"arrow.turn.down.right", "arrow-return-right"},
    {"arrow.up.arrow.down", "arrow-down-up", 0.9},
    {"arrow.up.left.and.arrow.down.right", "arrows-angle-expand", 0.85},
    {"arrow.uturn.backward", "arrow-counterclockwise"},
    {"aspectratio", "aspect-ratio"},
    {"bolt", "lightning-charge"},
    {"bookmark", "bookmark"},
    {"c.circle", "c-circle"},
    {"c.circle.fill", "c-circle-fill"},
    {"camera.viewfinder", "camera"},
    {"chart.bar.xaxis", "bar-chart-line-fill"},
    {"checkmark", "check-lg", 1.25},
    {"checkmark.circle", "check-circle"},
    {"checkmark.circle.fill", "check-circle-fill"},
    {"checkmark.square", "check-square"},
    {"checkmark.square.fill", "check-square-fill"},
    {"chevron.down", "chevron-down", 0.85},
    {"chevron.left", "chevron-left", 0.85},
    {"chevron.right", "chevron-right", 0.85},
    {"chevron.up", "chevron-up", 0.85},
    {"circle", "circle"},
    {"clock", "clock"},
    {"clock.arrow.circlepath", "clock-history"},
    {"dial.medium", "speedometer2"},
    {"dice", "dice-5"},
    {"doc.on.doc", "files"},
    {"ellipsis", "three-dots"},
    {"exclamationmark.circle", "exclamation-circle"},
    {"exclamationmark.circle.fill", "exclamation-circle-fill"},
    {"exclamationmark.triangle", "exclamation-triangle"},
    {"exclamationmark.triangle.fill", "exclamation-triangle-fill"},
    {"externaldrive", "hdd"},
    {"eye", "eye"},
    {"film", "film"},
    {"film.stack", "collection-play"},
    {"folder", "folder2"},
    {"folder.badge.gearshape", "folder-symlink"},
    {"folder.fill", "folder-fill"},
    {"gearshape", "gear"},
    {"globe", "globe2"},
    {"heart", "heart"},
    {"heart.fill", "heart-fill"},
    {"heart.text.clipboard", "clipboard2-pulse"},
    {"hourglass", "hourglass-split"},
    {"info.circle", "info-circle"},
    {"internaldrive", "hdd"},
    {"key", "key"},
    {"laptopcomputer", "laptop"},
    {"largecircle.fill.circle", "record-circle"},
    {"line.3.horizontal", "list"},
    {"line.3.horizontal.decrease", "filter", 1.15},
    {"lock.shield", "shield-lock"},
    {"magnifyingglass", "search", 0.85},
    {"minus.circle", "dash-circle"},
    {"moon", "moon"},
    {"music.mic", "mic"},
    {"music.note", "music-note-beamed"},
    {"pause.fill", "pause-fill", 1.4},
    {"pencil", "pencil", 0.85},
    {"person.and.background.dotted", "person-bounding-box"},
    {"person.crop.circle", "person-circle"},
    {"person.crop.rectangle.stack", "person-rolodex"},
    {"person.wave.2", "chat-quote"},
    {"photo", "image"},
    {"photo.badge.exclamationmark", "file-earmark-x"},
    {"photo.badge.plus", "plus-square-dotted"},
    {"photo.on.rectangle", "images"},
    {"play.fill", "play-fill", 1.4},
    {"plus", "plus-lg"},
    {"point.3.connected.trianglepath.dotted", "diagram-3"},
    {"rectangle.dashed", "bounding-box"},
    {"rectangle.expand.vertical", "arrows-expand"},
    {"rectangle.split.2x2", "border-all"},
    {"rectangle.split.3x1", "layout-three-columns"},
    {"return", "arrow-return-left"},
    {"scissors", "scissors"},
    {"scope", "bullseye"},
    {"sidebar.left", "layout-sidebar"},
    {"sidebar.right", "layout-sidebar-reverse"},
    {"slider.horizontal.3", "sliders"},
    {"sparkle", "stars"},
    {"sparkles", "stars"},
    {"speaker.slash", "volume-mute", 1.15},
    {"speaker.wave.2", "volume-up", 1.15},
    {"square", "square"},
    {"square.and.arrow.down", "download"},
    {"square.and.arrow.up", "box-arrow-up"},
    {"square.and.pencil", "pencil-square"},
    {"square.grid.2x2", "grid"},
    {"square.on.square", "back"},
    {"square.split.2x2", "grid-1x2"},
    {"square.stack", "layers"},
    {"star", "star"},
    {"star.fill", "star-fill"},
    {"stop.circle", "stop-circle"},
    {"stop.fill", "stop-fill", 1.3},
    {"sun.max", "sun"},
    {"text.alignleft", "text-left"},
    {"theatermasks", "emoji-laughing"},
    {"timer", "stopwatch"},
    {"trash", "trash3"},
    {"trash.slash", "x-octagon"},
    {"tray", "inbox"},
    {"wand.and.stars", "magic"},
    {"waveform", "soundwave", 1.25},
    {"wrench.and.screwdriver", "tools"},
    {"xmark", "x-lg"},
    {"xmark.circle.fill", "x-circle-fill"},
});

} // namespace

std::span<const SymbolPicture> symbolPictures()
{
    // The table lasts as long as the program, so neither this view nor the pointer that a
    // SymbolShape keeps to an entry can go stale.
    return pictures;
}

// Renders the file in whatever colour it has, then replaces that colour and keeps only the
// coverage. The image is two pixels larger than asked for, whatever the zoom, so callers have to
// place it by its own size.
QImage drawSymbol(const SymbolPicture &picture, int pixels, const QColor &color, bool bold)
{
    QFile file(u":/symbols/%1.svg"_s.arg(QLatin1String(picture.file)));
    file.open(QIODevice::ReadOnly);
    // The files have lines of a sixteenth of their size. Thinner than a pixel these would fade, so they get an outline.
    const qreal side = pixels * picture.zoom;
    // A side of 12 gives 18 / 12 - 1 = 0.5. Taking the side as 16 units, a line of one unit grows
    // to 1.5, which is 1.125 pixels. From a side of 18 on nothing is added. Filled pictures have
    // no thin lines to save and get only the share for bold.
    const qreal outline = (bold ? 0.8 : 0) + (QByteArrayView(picture.file).endsWith("-fill") ? 0 : std::max(18 / side - 1, 0.));
    QByteArray svg = file.readAll();
    // On the root element the stroke is inherited by the shapes inside that don't set their own.
    // Its black doesn't show, as the colour is replaced below.
    if (outline > 0)
        svg.replace("<svg ", "<svg stroke='black' stroke-linejoin='round' stroke-width='" + QByteArray::number(outline) + "' ");

    // One more pixel on each side leaves room for an outline that reaches past the edge of the
    // drawing.
    QImage image(pixels + 2, pixels + 2, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    // Negative for a large zoom: 20 pixels at 1.4 make a side of 28 in an image of 22, so the
    // corner is at -3 and the outer rim of the drawing is cut off.
    const qreal corner = (image.width() - side) / 2;
    QSvgRenderer(svg).render(&painter, QRectF(corner, corner, side, side));
    // From here on, painting keeps the alpha that is there and takes the colour from the source,
    // so the fill colours the symbol and leaves the rest transparent. A translucent colour thins
    // the symbol accordingly.
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(image.rect(), color);
    return image;
}

SymbolShape::SymbolShape(QQuickItem *parent)
    : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    setImplicitSize(side(), side());
    connect(this, &SymbolShape::changed, this, [this] {
        setImplicitSize(side(), side());
        update();
    });
}

void SymbolShape::setName(const QString &name)
{
    const auto found = std::ranges::find_if(pictures, [&](const auto &picture) { return name == QLatin1String(picture.name); });
    // Null stands for no symbol, and then nothing is painted. An empty name is the quiet way to
    // get there; an unknown one also leaves a warning.
    m_picture = found == pictures.end() ? nullptr : &*found;
    if (!m_picture && !name.isEmpty())
        qWarning("There is no symbol \"%s\".", qPrintable(name));
    // Sent even if the name is the same as before, which costs a repaint but no new drawing while
    // the image is in the cache.
    Q_EMIT changed();
}

void SymbolShape::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    // The picture is centred by the item's size, so a new size shifts it. A mere move leaves the
    // node as it is.
    if (now.size() != before.size())
        update();
}

void SymbolShape::itemChange(ItemChange change, const ItemChangeData &data)
{
    QQuickItem::itemChange(change, data);
    // A hidden item gives up its node when it is painted, so it has to ask for a new one once it
    // is shown. Another pixel ratio needs an image with another number of pixels.
    if (change == ItemVisibleHasChanged || change == ItemDevicePixelRatioHasChanged)
        update();
}

QSGNode *SymbolShape::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    // The old node belongs to this method, also when it returns null, and is null itself the first
    // time. Its texture goes with it.
    delete old;
    if (!m_picture || !isVisible() || side() <= 0)
        return nullptr;
    // Windows come here one at a time, while the main thread waits.
    static QCache<QString, QImage> drawn(500);
    const qreal scale = window()->effectiveDevicePixelRatio();
    const int pixels = qRound(side() * scale);
    // Holds all that the drawing depends on, as the name stands for file and zoom: "heart 16
    // ff000000 0" is a plain heart of 16 pixels in opaque black. Whatever else drawSymbol() comes
    // to depend on must go in here, or items would get each other's images.
    const QString key = QString::asprintf("%s %d %x %d", m_picture->name, pixels, m_color.rgba(), m_bold);
    if (!drawn.contains(key))
        drawn.insert(key, new QImage(drawSymbol(*m_picture, pixels, m_color, m_bold)));
    // The cache owns the image and may delete it at a later insert, so the reference is good only
    // within this call. An image counts as 1 of the 500, so one just inserted is sure to be there.
    const QImage &image = *drawn.object(key);

    QSGImageNode *node = window()->createImageNode();
    node->setTexture(window()->createTextureFromImage(image, QQuickWindow::TextureCanUseAtlas));
    // Without this the texture would outlive the node, and one would be left behind at each
    // repaint.
    node->setOwnsTexture(true);
    node->setFiltering(QSGTexture::Linear);
    node->setSourceRect(image.rect());
    // Between two pixels the picture would be blurred.
    const QPoint corner = (QPointF(width() * scale - image.width(), height() * scale - image.height()) / 2).toPoint();
    // The corner was rounded in device pixels and is now turned back into the item's units. At a
    // scale of 1.5, an item 21 wide has 31.5 pixels; an image of 26 would start at 2.75, is moved
    // to 3, and so stands at 2. In an item just as large as the symbol the corner is at -1, which
    // makes up for the extra pixels.
    node->setRect(QRectF(QPointF(corner) / scale, QSizeF(image.size()) / scale));
    return node;
}
