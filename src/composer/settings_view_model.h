/*
 * Offers the composer's output controls to QML as ready-made chips. The length, the shape and the
 * others are stored and replaced together by update(), then announced by changed, so a reader sees
 * chips from the same moment. The seed goes straight to and from the composer's state and has a
 * signal of its own.
 */
#pragma once

#include "composer/lengths_view_model.h"
#include "picker/setting_chip.h"

// The controls that set what the next request makes: its length, shape, count and seed, and whatever else the chosen models
// have in common.
class SettingsViewModel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The composer has one.")
    Q_PROPERTY(bool hasLength READ hasLength NOTIFY changed)
    Q_PROPERTY(SettingChip length READ length NOTIFY changed)
    Q_PROPERTY(SettingChip shape READ shape NOTIFY changed)
    Q_PROPERTY(QList<SettingChip> others READ others NOTIFY changed)
    Q_PROPERTY(SettingChip seed READ seed NOTIFY seedChanged)
    Q_PROPERTY(QString seedText READ seedText WRITE setSeedText NOTIFY seedChanged)
    Q_PROPERTY(bool clearable READ isClearable NOTIFY changed)

public:
    SettingsViewModel(
        ComposerState &state, const OutputSettings &settings, const ComposerCosts &costs, LengthsViewModel &lengths);

    bool hasLength() const { return m_length.has_value(); }
    // Without a length this is a blank chip that has no set function, so ask hasLength() first.
    SettingChip length() const { return m_length.value_or(SettingChip()); }
    const SettingChip &shape() const { return m_shape; }
    const QList<SettingChip> &others() const { return m_others; }
    SettingChip seed() const;
    const QString &seedText() const { return m_state.seedText(); }
    void setSeedText(const QString &text) { m_state.setSeedText(text); }
    bool isClearable() const { return !m_state.isUntouched(); }
    Q_INVOKABLE void clear() { m_state.reset(); }

Q_SIGNALS:
    void changed();
    void seedChanged();

private:
    void update();
    SettingChip lengthsChip(const QList<VideoLength::Choice> &lengths);
    SettingChip chip(const OutputSettings::Offer &offer) const;
    SettingChip findShape() const;
    SettingChip count() const;
    bool offersCount() const;

    // These four are borrowed and must outlive this object, as its chips call into them.
    ComposerState &m_state;
    const OutputSettings &m_settings;
    const ComposerCosts &m_costs;
    LengthsViewModel &m_lengths;
    // Empty while the models are awaited, or when nothing sets a length.
    std::optional<SettingChip> m_length;
    SettingChip m_shape;
    QList<SettingChip> m_others;
};
