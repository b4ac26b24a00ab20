#pragma once

#include "base/settings.h"
#include "ui/choice.h"
#include "ui/choice_chip.h"
#include "ui/theme.h"

// Whether the windows are light or dark: as the user says, or like the desktop.
class AppearanceViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("There is one.")
    Q_PROPERTY(QString choice READ choice WRITE choose NOTIFY changed)
    Q_PROPERTY(QList<ChipChoice> choices READ choices CONSTANT)
    Q_PROPERTY(QString switchTitle READ switchTitle NOTIFY changed)

public:
    AppearanceViewModel(Settings &settings, PeloraTheme &theme);

    QString choice() const; // "system", "light" or "dark"
    Q_INVOKABLE void choose(const QString &choice);
    static QList<ChipChoice> choices();
    Q_INVOKABLE QList<Choice> menu();

    // The switch turns dark windows light and light ones dark, whatever was chosen before.
    QString switchTitle() const;
    Q_INVOKABLE void switchOver();

Q_SIGNALS:
    void changed();

private:
    Settings &m_settings;
    PeloraTheme &m_theme;
};
