#pragma once

#include "composer/composer_costs.h"
#include "composer/output_settings.h"
#include "ui/choice.h"

// A menu of the lengths panel.
struct LengthMenu {
    Q_GADGET
    QML_VALUE_TYPE(lengthMenu)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString value MEMBER value)
    Q_PROPERTY(QList<Choice> choices READ menu)

public:
    QString title;
    QString value;
    QList<Choice> choices;

    QList<Choice> menu() const { return choices; }
};

// The panel in which several video models get their lengths.
class LengthsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(bool open READ isOpen WRITE setOpen NOTIFY openChanged)
    Q_PROPERTY(bool common READ haveCommon NOTIFY changed) // whether there are lengths that all models offer
    Q_PROPERTY(QList<LengthMenu> menus READ menus NOTIFY changed)

public:
    LengthsViewModel(ComposerState &state, const OutputSettings &settings, const ComposerCosts &costs);

    bool isOpen() const { return m_open; }
    void setOpen(bool open);
    bool haveCommon() const { return m_common; }
    const QList<LengthMenu> &menus() const { return m_menus; }

Q_SIGNALS:
    void openChanged();
    void changed();

private:
    void update();
    LengthMenu menuForAll(const QList<VideoLength::Choice> &lengths, const QStringList &common);
    LengthMenu menuFor(const VideoLength::Choice &length);

    ComposerState &m_state;
    const OutputSettings &m_settings;
    bool m_open = false;
    bool m_common = false;
    QList<LengthMenu> m_menus;
};
