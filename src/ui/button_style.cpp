/*
 * Hands a control size down the tree of items. An item with a size of its own keeps it; the others
 * follow the nearest ancestor that has one, or else use Regular. Setting a size pushes it down at
 * once, while a new parent or window makes an item look upwards again.
 */
#include "ui/button_style.h"

#include <QQuickItem>
#include <QQuickWindow>

static PeloraButtonStyle *styleOf(QQuickItem *item)
{
    // With false, no style is created for an item that lacks one, so the result can be null.
    return static_cast<PeloraButtonStyle *>(qmlAttachedPropertiesObject<PeloraButtonStyle>(item, false));
}

PeloraButtonStyle::PeloraButtonStyle(QObject *item)
    : QObject(item)
    , m_item(qobject_cast<QQuickItem *>(item))
{
    if (!m_item)
        return;
    // An item hears of a new parent, and of a new window when a whole tree finds its place.
    connect(m_item, &QQuickItem::parentChanged, this, &PeloraButtonStyle::inherit);
    connect(m_item, &QQuickItem::windowChanged, this, &PeloraButtonStyle::inherit);
    inherit();
}

void PeloraButtonStyle::inherit()
{
    if (m_own)
        return;
    for (QQuickItem *item = m_item->parentItem(); item; item = item->parentItem()) {
        if (const auto *style = styleOf(item); style && style->m_own)
            return apply(style->m_size);
    }
    apply(Regular);
}

void PeloraButtonStyle::setControlSize(ControlSize size)
{
    m_own = true;
    apply(size);
    const std::function<void(QQuickItem *)> pass = [&](QQuickItem *parent) {
        for (QQuickItem *child : parent->childItems()) {
            if (auto *style = styleOf(child)) {
                // Its whole branch is skipped too, since the items below follow this nearer size.
                if (style->m_own)
                    continue;
                style->apply(size);
            }
            // Items without a style are searched as well, as styled ones may lie deeper.
            pass(child);
        }
    };
    if (m_item)
        pass(m_item);
}

void PeloraButtonStyle::apply(ControlSize size)
{
    if (size == m_size)
        return;
    m_size = size;
    Q_EMIT changed();
}

int PeloraButtonStyle::fontSize() const
{
    return m_size == Mini ? 11 : m_size < Large ? 12 : 13;
}

int PeloraButtonStyle::padding() const
{
    // The size is the index, from Mini at 0, so a new size needs its entry here and in the
    // heights.
    static constexpr int paddings[] = {8, 10, 11, 14, 14};
    return paddings[m_size];
}

int PeloraButtonStyle::height() const
{
    static constexpr int heights[] = {22, 26, 28, 34, 34};
    return heights[m_size];
}
