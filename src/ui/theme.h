#pragma once

#include <QColor>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QFont>
#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <optional>

class QJSEngine;
class QQmlEngine;

// The palette and the text styles of every view. One exists, made before the first window; QML finds it by its name.
// A change of the appearance recolours every open view at once.
class PeloraTheme : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

    Q_PROPERTY(bool dark READ dark NOTIFY changed)
    Q_PROPERTY(bool reduceMotion READ reduceMotion NOTIFY changed)

    Q_PROPERTY(QColor rose READ rose NOTIFY changed)
    Q_PROPERTY(QColor brightRose READ brightRose CONSTANT)
    Q_PROPERTY(QColor softRose READ softRose CONSTANT)
    Q_PROPERTY(QColor deepRose READ deepRose CONSTANT)
    Q_PROPERTY(QColor window READ window NOTIFY changed)
    Q_PROPERTY(QColor sidebar READ sidebar NOTIFY changed)
    Q_PROPERTY(QColor inspector READ inspector NOTIFY changed)
    Q_PROPERTY(QColor elevated READ elevated NOTIFY changed)
    Q_PROPERTY(QColor border READ border NOTIFY changed)
    Q_PROPERTY(QColor text READ text NOTIFY changed)
    Q_PROPERTY(QColor secondary READ secondary NOTIFY changed)
    Q_PROPERTY(QColor warning READ warning NOTIFY changed)
    Q_PROPERTY(QColor destructive READ destructive NOTIFY changed)
    Q_PROPERTY(QColor star READ star NOTIFY changed)
    Q_PROPERTY(QColor funds READ funds NOTIFY changed)
    Q_PROPERTY(QColor leaf READ leaf NOTIFY changed)
    Q_PROPERTY(QColor leafText READ leafText NOTIFY changed)
    Q_PROPERTY(QColor placeholder READ placeholder NOTIFY changed)
    Q_PROPERTY(QVariantList magicInk READ magicInk NOTIFY changed)
    Q_PROPERTY(QColor selection READ selection NOTIFY changed)
    Q_PROPERTY(QColor control READ control NOTIFY changed)
    Q_PROPERTY(QColor controlHover READ controlHover NOTIFY changed)
    Q_PROPERTY(QColor controlPressed READ controlPressed NOTIFY changed)
    Q_PROPERTY(QColor controlBorder READ controlBorder NOTIFY changed)

    Q_PROPERTY(QFont title READ title CONSTANT)
    Q_PROPERTY(QFont title2 READ title2 CONSTANT)
    Q_PROPERTY(QFont title3 READ title3 CONSTANT)
    Q_PROPERTY(QFont headline READ headline CONSTANT)
    Q_PROPERTY(QFont body READ body CONSTANT)
    Q_PROPERTY(QFont callout READ callout CONSTANT)
    Q_PROPERTY(QFont subheadline READ subheadline CONSTANT)
    Q_PROPERTY(QFont caption READ caption CONSTANT)
    Q_PROPERTY(QString figures READ figures CONSTANT)

public:
    // Loads the fonts and makes Inter the application's own. The bus leads to the desktop's appearance.
    // (With a default argument QML would make a theme of its own.)
    explicit PeloraTheme(const QDBusConnection &bus);
    ~PeloraTheme() override;
    static PeloraTheme *create(QQmlEngine *engine, QJSEngine *);

    // The choice is "light" or "dark"; with any other the theme follows the desktop.
    void setAppearance(const QString &choice);
    bool dark() const { return m_dark; }
    bool reduceMotion() const { return m_reduceMotion; } // the desktop's animations are turned off

    QColor rose() const { return adaptive(0xF35D89, 0xC93563); }
    QColor brightRose() const { return QColor(0xF35D89); }
    QColor softRose() const { return QColor(0xF58DAA); }
    QColor deepRose() const { return QColor(0xC93563); }
    QColor window() const { return adaptive(0x111214, 0xF8F7F5); }
    QColor sidebar() const { return adaptive(0x161719, 0xF0EFED); }
    QColor inspector() const { return adaptive(0x17181B, 0xF4F3F1); }
    QColor elevated() const { return adaptive(0x1D1F23, 0xFFFFFF); }
    QColor border() const { return adaptive(0x363940, 0xD2CFCB); }
    QColor text() const { return adaptive(0xF0F0F4, 0x1F1F23); }
    QColor secondary() const { return adaptive(0xBFBDC8, 0x55535B); }
    QColor warning() const { return adaptive(0xFF9F0A, 0x9A4A00); }
    QColor destructive() const { return adaptive(0xFF6B5E, 0xC62A1E); }
    QColor star() const { return adaptive(0xFFD166, 0xC98A00); }
    QColor funds() const { return adaptive(0x4CD787, 0x1F7A44); }
    QColor leaf() const { return adaptive(0x178558, 0x157A50); }
    QColor leafText() const { return adaptive(0x4CC794, 0x157A50); }
    QColor placeholder() const { return adaptive(0x8E8C98, 0x7A7780); }
    QVariantList magicInk() const
    {
        return {adaptive(0xFFA3BD, 0xB31E50), adaptive(0xCDBBFF, 0x5B2FC9), adaptive(0xFFD08F, 0x8F4A00)};
    }
    QColor selection() const;
    QColor control() const { return adaptive(0x2A2D35, 0xFFFFFF); }
    QColor controlHover() const { return adaptive(0x353944, 0xFCEEF2); }
    QColor controlPressed() const { return adaptive(0x3F3540, 0xF7DCE4); }
    QColor controlBorder() const { return adaptive(0x4E535F, 0xBFBBB6); }

    // The colour on the way from one to the other, for hover effects that fade in.
    Q_INVOKABLE QColor mix(const QColor &from, const QColor &to, qreal share) const;

    QFont title() const { return style(22); }
    QFont title2() const { return style(17); }
    QFont title3() const { return style(15); }
    QFont headline() const { return style(13, QFont::DemiBold); }
    QFont body() const { return style(13); }
    QFont callout() const { return style(12); }
    QFont subheadline() const { return style(11); }
    QFont caption() const { return style(10); }
    // Figures that change don't jitter when all digits are equally wide: the family that has such digits, and a style in it.
    QString figures() const;
    Q_INVOKABLE QFont tabular(QFont font) const;

Q_SIGNALS:
    void changed();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    QColor adaptive(QRgb dark, QRgb light) const { return QColor(m_dark ? dark : light); }
    static QFont style(int size, QFont::Weight weight = QFont::Normal);
    void update();
    void ask(const QDBusConnection &bus, const QString &group, const QString &key);
    void read(const QString &group, const QString &key, const QVariant &value);

private Q_SLOTS:
    void settingChanged(const QDBusMessage &message);

private:
    QString m_choice;
    std::optional<bool> m_desktopDark; // none while the desktop states no preference
    bool m_dark = false;
    bool m_reduceMotion = false;
};
