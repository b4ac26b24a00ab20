#include "support/waited.h"
#include "ui/fonts.h"
#include "ui/theme.h"

#include <QDBusMessage>
#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QFontInfo>
#include <QFontMetricsF>
#include <QGuiApplication>
#include <QPainterPath>
#include <QPalette>
#include <QProcess>
#include <QTextLayout>

#include <gtest/gtest.h>

namespace {

const QDBusConnection noBus(u"none"_s);

const QStringList colorScheme{u"org.freedesktop.appearance"_s, u"color-scheme"_s};
const QStringList animations{u"org.gnome.desktop.interface"_s, u"enable-animations"_s};

// The desktop's settings service, on a bus of its own.
class Desktop : public QDBusVirtualObject {
public:
    explicit Desktop(uint scheme)
        : m_settings{{colorScheme, scheme}, {animations, true}}
    {
        m_daemon.start(u"dbus-daemon"_s, {u"--session"_s, u"--nofork"_s, u"--print-address"_s});
        m_daemon.waitForReadyRead(-1);
        m_address = QString::fromUtf8(m_daemon.readLine().trimmed());
        m_bus = QDBusConnection::connectToBus(m_address, u"desktop"_s);
        m_bus.registerVirtualObject(u"/org/freedesktop/portal/desktop"_s, this);
        m_bus.registerService(u"org.freedesktop.portal.Desktop"_s);
    }
    ~Desktop() override
    {
        QDBusConnection::disconnectFromBus(u"desktop"_s);
        QDBusConnection::disconnectFromBus(u"application"_s);
        m_daemon.kill();
        m_daemon.waitForFinished(-1);
    }

    QDBusConnection bus() const { return QDBusConnection::connectToBus(m_address, u"application"_s); }

    void set(const QStringList &setting, const QVariant &value)
    {
        m_settings.insert(setting, value);
        auto signal = QDBusMessage::createSignal(
            u"/org/freedesktop/portal/desktop"_s, u"org.freedesktop.portal.Settings"_s, u"SettingChanged"_s);
        signal << setting[0] << setting[1] << QVariant::fromValue(QDBusVariant(value));
        m_bus.send(signal);
    }

    QString introspect(const QString &) const override { return {}; }
    bool handleMessage(const QDBusMessage &message, const QDBusConnection &connection) override
    {
        // "Read" wraps its answer twice.
        const QVariant value = m_settings.value({message.arguments()[0].toString(), message.arguments()[1].toString()});
        const QDBusVariant answer(QVariant::fromValue(QDBusVariant(value)));
        return connection.send(message.createReply(QVariant::fromValue(answer)));
    }

private:
    QMap<QStringList, QVariant> m_settings;
    QProcess m_daemon;
    QString m_address;
    QDBusConnection m_bus{QString()};
};

} // namespace

TEST(PeloraTheme, FollowsTheDesktopUnlessTheUserChose)
{
    Desktop desktop(1);
    PeloraTheme theme(desktop.bus());
    EXPECT_TRUE(soon([&] { return theme.dark(); }));
    EXPECT_EQ(theme.rose(), QColor(0xF35D89));

    desktop.set(colorScheme, 2u);
    EXPECT_TRUE(soon([&] { return !theme.dark(); }));
    EXPECT_EQ(theme.rose(), QColor(0xC93563));

    theme.setAppearance(u"dark"_s);
    EXPECT_TRUE(theme.dark());
    theme.setAppearance(u"system"_s);
    EXPECT_FALSE(theme.dark());
}

TEST(PeloraTheme, KnowsWhetherThePersonWantsNoMotion)
{
    Desktop desktop(0);
    PeloraTheme theme(desktop.bus());
    EXPECT_FALSE(theme.reduceMotion());
    desktop.set(animations, false);
    EXPECT_TRUE(soon([&] { return theme.reduceMotion(); }));
}

TEST(PeloraTheme, TellsLightFromDarkByThePaletteWhereTheDesktopIsSilent)
{
    const QPalette before = QGuiApplication::palette();
    PeloraTheme theme(noBus);
    QGuiApplication::setPalette(QPalette(Qt::black));
    EXPECT_TRUE(theme.dark());
    QGuiApplication::setPalette(QPalette(Qt::white));
    EXPECT_FALSE(theme.dark());
    QGuiApplication::setPalette(before);
}

TEST(PeloraTheme, BringsItsFontInEveryWeight)
{
    const PeloraTheme theme(noBus);
    for (const auto weight : {QFont::Normal, QFont::Medium, QFont::DemiBold, QFont::Bold}) {
        QFont font = theme.body();
        font.setWeight(weight);
        EXPECT_EQ(QFontInfo(font).family(), textFamily);
        EXPECT_EQ(QFontInfo(font).weight(), weight);
    }
}

TEST(Fonts, TextHasNoLigaturesAndFiguresAreEquallyWide)
{
    const PeloraTheme theme(QDBusConnection(u"none"_s));
    const auto glyphs = [&](const QString &text) {
        QTextLayout layout(text, theme.body());
        layout.beginLayout();
        layout.createLine();
        layout.endLayout();
        return layout.glyphRuns().first().glyphIndexes();
    };
    EXPECT_EQ(glyphs("0x3"), glyphs("0") + glyphs("x") + glyphs("3"));

    const auto width = [](const QFont &font, const char *text) { return QFontMetricsF(font).horizontalAdvance(text); };
    EXPECT_LT(width(theme.body(), "111"), width(theme.body(), "000"));
    EXPECT_EQ(QFontInfo(theme.tabular(theme.body())).family(), figuresFamily);
    EXPECT_EQ(width(theme.tabular(theme.headline()), "111"), width(theme.tabular(theme.headline()), "000"));
}

TEST(Fonts, TheCreditSignIsAFilledCircleWithALetterCutOut)
{
    const PeloraTheme theme(QDBusConnection(u"none"_s));
    QFont font = theme.body();
    font.setPixelSize(100);
    QPainterPath sign;
    sign.addText(0, 0, font, QString::fromUcs4(&creditSign, 1));
    EXPECT_TRUE(sign.contains(QPointF(10, -36)));
    EXPECT_FALSE(sign.contains(QPointF(31, -36)));
    EXPECT_TRUE(sign.contains(QPointF(50, -36)));
}
