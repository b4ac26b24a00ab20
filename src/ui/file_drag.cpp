#include "ui/file_drag.h"

#include "ui/theme.h"

#include <QDrag>
#include <QMimeData>
#include <QPainter>
#include <QQuickItem>
#include <QQuickWindow>

static QPixmap badge(const QString &label, qreal scale)
{
    const PeloraTheme &theme = *PeloraTheme::create(nullptr, nullptr);
    const QRectF frame(0, 0, 160, 36);
    QPixmap picture((frame.size() * scale).toSize());
    picture.setDevicePixelRatio(scale);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(theme.controlBorder());
    painter.setBrush(theme.elevated());
    painter.drawRoundedRect(frame.adjusted(0.5, 0.5, -0.5, -0.5), 5, 5);
    QFont font = theme.callout();
    font.setWeight(QFont::Medium);
    painter.setFont(font);
    painter.setPen(theme.text());
    painter.drawText(frame.adjusted(12, 0, 0, 0), Qt::AlignVCenter, label);
    return picture;
}

void dragFiles(QQuickItem &source, const QList<QUrl> &files, const QString &label)
{
    auto *data = new QMimeData;
    data->setUrls(files);
    auto *drag = new QDrag(&source); // Qt frees it
    drag->setMimeData(data);
    drag->setPixmap(badge(label, source.window()->effectiveDevicePixelRatio()));
    drag->setHotSpot({-14, -14}); // beside the pointer, where it hides no row
    // If it were allowed, a file manager would move the files out of the workspace.
    drag->exec(Qt::CopyAction);
}
