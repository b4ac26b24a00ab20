#pragma once

#include "base/fields.h"

#include <QHash>
#include <QList>
#include <QString>

#include <array>
#include <optional>

struct FalModel;

// One voice of a speech model.
struct AudioVoice {
    enum class Group { women, men, neutral };

    QString id;    // the value that is sent to the model
    QString about; // may be empty
    Group group = Group::neutral;
    std::optional<QString> name; // set when the id isn't fit to be shown
    bool operator==(const AudioVoice &) const = default;

    static const QList<AudioVoice> &eleven();
    static const QList<AudioVoice> &gemini();
    static const QList<AudioVoice> &minimax();
    static const QList<AudioVoice> &kokoroHindi();
    static const QList<AudioVoice> &fish();
    static const QList<AudioVoice> &sarvam();
    static const QList<AudioVoice> &inworld();
    static const QList<AudioVoice> &grok();

    // The setting by which a model takes its voice.
    static std::optional<QString> field(const FalModel &model);
    // The voices that a model offers in that setting, in their order.
    static QList<AudioVoice> offered(const FalModel &model);

    // Names of the language codes that speech models take.
    static const QHash<QString, QString> &languageNames();
};

template<>
inline constexpr auto rawValues<AudioVoice::Group> = std::to_array<const char *>({"Women", "Men", "Neutral"});
