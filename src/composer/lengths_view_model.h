/*
 * Holds the state of a panel that sets video lengths, for all models at once or for one at a time.
 * QML reads the properties and opens or closes the panel; the menus carry their own setters, so a
 * pick goes straight to the composer's state without passing through a property here.
 */
#pragma once

#include "composer/composer_costs.h"
#include "composer/output_settings.h"
#include "picker/setting_chip.h"

// The panel in which several video models get their lengths.
class LengthsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(bool open READ isOpen WRITE setOpen NOTIFY openChanged)
    Q_PROPERTY(bool common READ haveCommon NOTIFY changed) // whether there are lengths that all models offer
    Q_PROPERTY(QList<SettingChip> menus READ menus NOTIFY changed)

public:
    LengthsViewModel(ComposerState &state, const OutputSettings &settings, const ComposerCosts &costs);

    bool isOpen() const { return m_open; }
    void setOpen(bool open);
    bool haveCommon() const { return m_common; }
    const QList<SettingChip> &menus() const { return m_menus; }

Q_SIGNALS:
    void openChanged();
    void changed();

private:
    // Also closes the panel when fewer than two models have a length.
    void update();
    SettingChip menuForAll(const QList<VideoLength::Choice> &lengths, const QStringList &common) const;
    SettingChip menuFor(const VideoLength::Choice &length) const;

    // Both are borrowed and used by the menus' setters too, so they must outlive the copies of the
    // menus that were handed out.
    ComposerState &m_state;
    const OutputSettings &m_settings;
    bool m_open = false;
    bool m_common = false;
    // If there are common lengths, the menu for all models comes first, followed by one per model.
    QList<SettingChip> m_menus;
};
