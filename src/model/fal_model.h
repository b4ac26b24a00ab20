#pragma once

#include "base/json.h"
#include "model/enums.h"

#include <QList>
#include <QMap>
#include <QString>
#include <QStringList>
#include <QUrl>

#include <optional>

// Whole numbers from `lower` to `upper`, both included.
struct WholeRange {
    qint64 lower = 0;
    qint64 upper = 0;
    bool contains(qint64 number) const { return lower <= number && number <= upper; }
    bool operator==(const WholeRange &) const = default;
};

// What the composer and the checks of a request know of one model.
struct ModelOption {
    QString id;
    QString name;
    bool supportsReferences = false;
    MediaType mediaType = MediaType::image;
    qint64 maxCount = 1;
    qint64 maxReferences = 0;
    bool requiresReference = false;
    std::optional<QStringList> ratios; // none if the model takes any ratio
    bool needsPrompt = true;
    bool supportsEndFrame = false;
    bool operator==(const ModelOption &) const = default;
};

// One hosted model: what it takes, what it returns, how its request is written and how it is billed.
// The user's added models are stored in its JSON form, which tells an absent value from false and from an empty list.
// Read optional flags as `model.camera == true`; only `promptRequired` is true when absent: `promptRequired != false`.
struct FalModel {
    struct Setting {
        enum class Kind { choice, number, toggle };

        QString field; // one dot names a member of an object: "voice_setting.voice_id"
        QString label;
        Kind kind = Kind::choice;
        QStringList values;
        std::optional<QString> defaultValue;
        std::optional<WholeRange> accepts; // numbers that the model takes besides `values`
        std::optional<QString> onlyWith;   // another option, without whose value this one isn't sent

        bool allows(const QString &value) const;
        bool operator==(const Setting &) const = default;
    };

    // How the output size is sent, and under which field.
    struct Sizing {
        enum class Kind {
            none,
            dimensions, // {"width": 1024, "height": 1024}
            aspect,     // "16:9", one of `values`
            sizes       // "1024x1024", one of `values`
        };

        Kind kind = Kind::none;
        QString field;
        QStringList values;
        bool operator==(const Sizing &) const = default;
    };

    // How input media is sent: one address or a list of them.
    struct ImageInput {
        enum class Kind { none, single, list };

        Kind kind = Kind::none;
        QString field;
        bool required = false;
        bool operator==(const ImageInput &) const = default;
    };

    // A free text beside the prompt.
    struct TextInput {
        QString field;
        QString label;
        QString placeholder;
        bool required = false;
        qint64 limit = 0; // in characters; longer text is cut
        bool operator==(const TextInput &) const = default;
    };

    QString id; // the provider's endpoint, "fal-ai/flux/schnell"
    QString name;
    QString category; // the provider's name for the kind of model, "text-to-image"
    QString summary;
    MediaType output = MediaType::image;
    bool hasPrompt = false;
    std::optional<bool> promptRequired;
    std::optional<QList<Setting>> settings;
    std::optional<QString> endImageField;
    qint64 maxCount = 1;
    Sizing sizing;
    bool hasSeed = false;
    bool pngOutput = false;
    ImageInput imageInput;
    std::optional<qint64> maxReferences; // of a list, if the model states it
    std::optional<QString> defaultsJSON; // the object that every request body starts from
    std::optional<bool> camera;          // the model takes the angles of `cameraFields`
    std::optional<bool> dialogue;        // the prompt is a script for several voices
    std::optional<QString> promptField;  // "prompt" when absent
    std::optional<bool> videoInput;      // the input medium is a clip
    std::optional<qint64> promptLimit;   // in characters
    std::optional<bool> billedPerMinute; // every started minute is billed
    std::optional<qint64> billedEvery;   // billing goes in steps of so many seconds or characters
    std::optional<bool> audioInput;      // the input medium is a sound
    std::optional<QList<TextInput>> texts;

    bool operator==(const FalModel &) const = default;

    // Ratios by which a model chooses the shape itself.
    static const QStringList &automaticRatios();
    static const QStringList &cameraFields();

    // The model's settings; an empty list when it has none.
    const QList<Setting> &settingList() const;
    const QList<TextInput> &textList() const;
    const Setting *setting(const QString &field) const; // the first setting with that field, or null

    ModelOption option() const;
    // The sizes of `ImageFormat` that the model can be told, instead of choosing one itself.
    QStringList exactSizes() const;
    // The ratios to choose from if animating an image of this size would change its shape; none if it keeps it.
    std::optional<QStringList> reshapes(qint64 width, qint64 height) const;
    // The lengths in seconds that the model accepts for a clip or a sound.
    WholeRange clipRange() const;
    // Whether the model answers for the whole clip instead of a chosen length.
    bool makesWholeClip() const;
    // The settings that all models offer, with the values that all of them take. The first model leads.
    static QList<Setting> sharedSettings(const QList<FalModel> &models);

    struct Inputs {
        QString prompt; // with references and marks resolved
        QString size;   // "1536x864"
        qint64 count = 1;
        std::optional<qint64> seed;
        bool keepImageShape = false; // the user chose no shape, so a clip keeps that of its image where the model can
        QStringList imageURLs;       // the input images without the end frame, or the one clip or sound
        QMap<QString, QString> options;
        std::optional<QString> endImageURL;
    };
    // The JSON that the model expects. Throws PeloraError for what the model can't do.
    QJsonObject body(const Inputs &inputs) const;

    struct OutputFile {
        QUrl url;                     // empty when the reply gives no address that may be asked
        QString ext;                  // lower case, without a dot
        bool blocked = false;         // the provider's safety check has blocked this output
        std::optional<QString> label; // for one part of a sound, the key under which the reply names it
        bool operator==(const OutputFile &) const = default;
    };
    // The files that a reply names. Throws PeloraError unless one of them can be asked for. An address may have no other scheme:
    // only a stand-in for the provider has a reason to give "http".
    static QList<OutputFile> outputs(const QJsonObject &reply, const QString &scheme = u"https"_s);
};

template<>
inline constexpr auto rawValues<FalModel::Setting::Kind> = std::to_array<const char *>({"choice", "number", "toggle"});
template<>
inline constexpr auto rawValues<FalModel::Sizing::Kind> = std::to_array<const char *>({"none", "dimensions", "aspect", "sizes"});
template<>
inline constexpr auto rawValues<FalModel::ImageInput::Kind> = std::to_array<const char *>({"none", "single", "list"});

// A range is stored as a list of its ends: [2, 4]
template<>
struct JsonForm<WholeRange> {
    static QJsonValue write(const WholeRange &range);
    static WholeRange read(const QJsonValue &value);
};

// A sizing is stored with its kind as the only key: {"aspect": {"field": "aspect_ratio", "values": ["16:9"]}}, {"none": {}}
template<>
struct JsonForm<FalModel::Sizing> {
    static QJsonValue write(const FalModel::Sizing &sizing);
    static FalModel::Sizing read(const QJsonValue &value);
};
template<>
struct JsonForm<FalModel::ImageInput> {
    static QJsonValue write(const FalModel::ImageInput &input);
    static FalModel::ImageInput read(const QJsonValue &value);
};

template<>
inline constexpr auto describe<FalModel::Setting> = table("Setting", field("field", &FalModel::Setting::field),
    field("label", &FalModel::Setting::label), field("kind", &FalModel::Setting::kind),
    field("values", &FalModel::Setting::values), field("defaultValue", &FalModel::Setting::defaultValue),
    field("accepts", &FalModel::Setting::accepts), field("onlyWith", &FalModel::Setting::onlyWith));
template<>
inline constexpr auto describe<FalModel::TextInput> = table("TextInput", field("field", &FalModel::TextInput::field),
    field("label", &FalModel::TextInput::label), field("placeholder", &FalModel::TextInput::placeholder),
    field("required", &FalModel::TextInput::required), field("limit", &FalModel::TextInput::limit));
template<>
inline constexpr auto describe<FalModel> = table("FalModel", field("id", &FalModel::id), field("name", &FalModel::name),
    field("category", &FalModel::category), field("summary", &FalModel::summary), field("output", &FalModel::output),
    field("hasPrompt", &FalModel::hasPrompt), field("promptRequired", &FalModel::promptRequired),
    field("settings", &FalModel::settings), field("endImageField", &FalModel::endImageField),
    field("maxCount", &FalModel::maxCount), field("sizing", &FalModel::sizing), field("hasSeed", &FalModel::hasSeed),
    field("pngOutput", &FalModel::pngOutput), field("imageInput", &FalModel::imageInput),
    field("maxReferences", &FalModel::maxReferences), field("defaultsJSON", &FalModel::defaultsJSON),
    field("camera", &FalModel::camera), field("dialogue", &FalModel::dialogue), field("promptField", &FalModel::promptField),
    field("videoInput", &FalModel::videoInput), field("promptLimit", &FalModel::promptLimit),
    field("billedPerMinute", &FalModel::billedPerMinute), field("billedEvery", &FalModel::billedEvery),
    field("audioInput", &FalModel::audioInput), field("texts", &FalModel::texts));
