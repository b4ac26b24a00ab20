/*
 * Settles whether the application looks light or dark and whether motion is reduced, and announces
 * a new result with changed(). The constructor subscribes to the desktop's settings over D-Bus,
 * then asks for two of them without waiting. Answers and later signals both end in read(), which
 * stores what they say. For light and dark, update() then weighs the explicit choice, the
 * desktop's preference and the palette.
 */
#include "ui/theme.h"

#include "ui/fonts.h"

#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusVariant>
#include <QEvent>
#include <QGuiApplication>
#include <QJSEngine>
#include <QPalette>

namespace {

PeloraTheme *current = nullptr;

const auto portal = u"org.freedesktop.portal.Desktop"_s;
const auto portalPath = u"/org/freedesktop/portal/desktop"_s;
const auto portalSettings = u"org.freedesktop.portal.Settings"_s;
const auto appearanceGroup = u"org.freedesktop.appearance"_s;
const auto colorScheme = u"color-scheme"_s;
const auto interfaceGroup = u"org.gnome.desktop.interface"_s;
const auto enableAnimations = u"enable-animations"_s;

} // namespace

PeloraTheme::PeloraTheme(const QDBusConnection &bus)
{
    Q_ASSERT(!current);
    current = this;

    loadFonts();
    QGuiApplication::setFont(body());

    // Without the desktop's settings service the palette tells light from dark.
    qGuiApp->installEventFilter(this);
    // The subscription comes before the questions, so that a setting changed in between isn't
    // missed.
    QDBusConnection(bus).connect(
        portal, portalPath, portalSettings, u"SettingChanged"_s, this, SLOT(settingChanged(QDBusMessage)));
    ask(bus, appearanceGroup, colorScheme);
    ask(bus, interfaceGroup, enableAnimations);
    update();
}

PeloraTheme::~PeloraTheme()
{
    current = nullptr;
}

PeloraTheme *PeloraTheme::create(QQmlEngine *, QJSEngine *)
{
    Q_ASSERT(current);
    // Without this the QML engine would take the returned object for its own and delete it.
    QJSEngine::setObjectOwnership(current, QJSEngine::CppOwnership);
    return current;
}

void PeloraTheme::setAppearance(const QString &choice)
{
    m_choice = choice;
    update();
}

QColor PeloraTheme::selection() const
{
    QColor color = rose();
    color.setAlphaF(0.16f);
    return color;
}

QColor PeloraTheme::mix(const QColor &from, const QColor &to, qreal share) const
{
    // A share of 0 gives the first colour and 1 the second; 0.25 between channels of 0.2 and 0.6
    // gives 0.3.
    const auto between = [share](float a, float b) { return a + float(share) * (b - a); };
    return QColor::fromRgbF(between(from.redF(), to.redF()), between(from.greenF(), to.greenF()),
        between(from.blueF(), to.blueF()), between(from.alphaF(), to.alphaF()));
}

QFont PeloraTheme::style(int size, QFont::Weight weight)
{
    QFont font(textFamily);
    font.setPixelSize(size);
    font.setWeight(weight);
    return font;
}

QString PeloraTheme::figures() const
{
    return figuresFamily;
}

QFont PeloraTheme::tabular(QFont font) const
{
    font.setFamily(figuresFamily);
    return font;
}

void PeloraTheme::update()
{
    // An explicit choice wins, then the desktop's preference, then the palette, whose lightness
    // runs from 0 to 255: a window of 40 counts as dark.
    bool dark = m_choice == u"dark";
    if (!dark && m_choice != u"light")
        dark = m_desktopDark.value_or(QGuiApplication::palette().color(QPalette::Window).lightness() < 128);
    if (dark == m_dark)
        return;
    m_dark = dark;
    Q_EMIT changed();
}

void PeloraTheme::ask(const QDBusConnection &bus, const QString &group, const QString &key)
{
    auto question = QDBusMessage::createMethodCall(portal, portalPath, portalSettings, u"Read"_s);
    question << group << key;
    auto *answer = new QDBusPendingCallWatcher(bus.asyncCall(question), this);
    connect(answer, &QDBusPendingCallWatcher::finished, this, [=, this] {
        const QDBusPendingReply<QDBusVariant> reply = *answer;
        // A failed call leaves the fields as they were; with no desktop preference stored, the
        // palette decides.
        if (reply.isValid())
            read(group, key, reply.value().variant());
        answer->deleteLater();
    });
}

void PeloraTheme::read(const QString &group, const QString &key, const QVariant &value)
{
    // Some services wrap the value twice.
    if (value.canConvert<QDBusVariant>())
        return read(group, key, value.value<QDBusVariant>().variant());
    if (group == appearanceGroup && key == colorScheme) {
        // 1 means dark and 2 light; any other value drops the preference.
        m_desktopDark = value == 1u ? std::optional(true) : value == 2u ? std::optional(false) : std::nullopt;
        update();
    } else if (group == interfaceGroup && key == enableAnimations && m_reduceMotion == value.toBool()) {
        // The setting is the opposite of the field, so equal values mean that the field is out of
        // date: animations enabled while m_reduceMotion is true turns it to false.
        m_reduceMotion = !value.toBool();
        Q_EMIT changed();
    }
}

void PeloraTheme::settingChanged(const QDBusMessage &message)
{
    const QVariantList values = message.arguments();
    if (values.size() == 3)
        read(values[0].toString(), values[1].toString(), values[2]);
}

bool PeloraTheme::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::ApplicationPaletteChange && object == qGuiApp)
        update();
    return false;
}
