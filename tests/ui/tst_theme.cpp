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
#include <QTest>
#include <QTextLayout>

#include <gtest/gtest.h>

namespace {

const QDBusConnection noBus(QStringLiteral("none"));

const QStringList colorScheme{QStringLiteral("org.freedesktop.appearance"), QStringLiteral("color-scheme")};
const QStringList animations{QStringLiteral("org.gnome.desktop.interface"), QStringLiteral("enable-animations")};

// The desktop's settings service, on a bus of its own.
class Desktop : public QDBusVirtualObject {
public:
    explicit Desktop(uint scheme)
        : m_settings{{colorScheme, scheme}, {animations, true}}
    {
        m_daemon.start(QStringLiteral("dbus-daemon"),
            {QStringLiteral("--session"), QStringLiteral("--nofork"), QStringLiteral("--print-address")});
        m_daemon.waitForReadyRead();
        m_address = QString::fromUtf8(m_daemon.readLine().trimmed());
        m_bus = QDBusConnection::connectToBus(m_address, QStringLiteral("desktop"));
        m_bus.registerVirtualObject(QStringLiteral("/org/freedesktop/portal/desktop"), this);
        m_bus.registerService(QStringLiteral("org.freedesktop.portal.Desktop"));
    }
    ~Desktop() override
    {
        QDBusConnection::disconnectFromBus(QStringLiteral("desktop"));
        QDBusConnection::disconnectFromBus(QStringLiteral("application"));
        m_daemon.kill();
        m_daemon.waitForFinished();
    }

    QDBusConnection bus() const { return QDBusConnection::connectToBus(m_address, QStringLiteral("application")); }

    void set(const QStringList &setting, const QVariant &value)
    {
        m_settings.insert(setting, value);
        auto signal = QDBusMessage::createSignal(QStringLiteral("/org/freedesktop/portal/desktop"),
            QStringLiteral("org.freedesktop.portal.Settings"), QStringLiteral("SettingChanged"));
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
    EXPECT_TRUE(QTest::qWaitFor([&] { return theme.dark(); }));
    EXPECT_EQ(theme.rose(), QColor(0xF35D89));

    desktop.set(colorScheme, 2u);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !theme.dark(); }));
    EXPECT_EQ(theme.rose(), QColor(0xC93563));

    theme.setAppearance(QStringLiteral("dark"));
    EXPECT_TRUE(theme.dark());
    theme.setAppearance(QStringLiteral("system"));
    EXPECT_FALSE(theme.dark());
}

TEST(PeloraTheme, KnowsWhetherThePersonWantsNoMotion)
{
    Desktop desktop(0);
    PeloraTheme theme(desktop.bus());
    EXPECT_FALSE(theme.reduceMotion());
    desktop.set(animations, false);
    EXPECT_TRUE(QTest::qWaitFor([&] { return theme.reduceMotion(); }));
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
    const PeloraTheme theme(QDBusConnection(QStringLiteral("none")));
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
    const PeloraTheme theme(QDBusConnection(QStringLiteral("none")));
    QFont font = theme.body();
    font.setPixelSize(100);
    QPainterPath sign;
    sign.addText(0, 0, font, QString::fromUcs4(&creditSign, 1));
    EXPECT_TRUE(sign.contains(QPointF(10, -36)));
    EXPECT_FALSE(sign.contains(QPointF(31, -36)));
    EXPECT_TRUE(sign.contains(QPointF(50, -36)));
}
