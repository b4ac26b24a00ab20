/*
 * Turns the JSON reply of a model into a list of files to download, each with an extension, a flag
 * for blocked pictures and perhaps a label. The first place in the reply that holds objects
 * supplies all items. Each item's extension comes from its content type, else from its address,
 * else from the kind of place it was found in.
 */
#include "model/fal_model.h"
#include "model/file_types.h"

#include <QHash>

#include <algorithm>

namespace {

// When labels is not empty it has one entry for each object, in the same order.
struct Items {
    QJsonArray objects;
    QString usualExtension;
    QStringList labels = {};
};

} // namespace

// An array of nothing but objects, or one object. Anything else counts as absent.
static QJsonArray objectList(const QJsonValue &value)
{
    const QJsonArray list = value.toArray();
    return std::all_of(list.begin(), list.end(), [](const QJsonValue &each) { return each.isObject(); }) ? list : QJsonArray();
}

static QJsonArray oneObject(const QJsonValue &value)
{
    return value.isObject() ? QJsonArray{value} : QJsonArray();
}

// The models that take a sound apart answer with one member for each part.
static Items soundParts(const QJsonObject &reply)
{
    Items parts{.usualExtension = u"mp3"_s};
    // This order is the order of the outputs. Parts that are missing or null are skipped together
    // with their labels, so both lists stay in step.
    for (const QString label : {"target", "residual", "vocals", "drums", "bass", "guitar", "piano", "other"}) {
        if (reply.value(label).isObject()) {
            parts.objects.append(reply.value(label));
            parts.labels.append(label);
        }
    }
    return parts;
}

static Items outputItems(const QJsonObject &reply)
{
    // "audio" may be one object or an array, so it is tried in both forms.
    const QJsonValue audio = reply.value(u"audio");
    const Items places[] = {
        {objectList(reply.value(u"images")), u"png"_s},
        {oneObject(reply.value(u"image")), u"png"_s},
        {oneObject(reply.value(u"video")), u"mp4"_s},
        {oneObject(audio), u"mp3"_s},
        {oneObject(reply.value(u"audio_file")), u"mp3"_s},
        {objectList(audio), u"mp3"_s},
        soundParts(reply),
    };
    // The order of the places decides: a reply with both "images" and "video" yields only the
    // images.
    for (const Items &items : places) {
        if (!items.objects.isEmpty())
            return items;
    }
    throw PeloraError(u"The provider returned no outputs."_s);
}

static std::optional<QString> extensionOf(QString contentType)
{
    static const QHash<QString, QString> otherNames{{"audio/mp3", "audio/mpeg"}, {"audio/x-wav", "audio/wav"}};
    // Some types go by a second name; "audio/mp3" is looked up as "audio/mpeg".
    contentType = otherNames.value(contentType, contentType);
    for (const QString &extension : mediaExtensions()) {
        if (fileType(extension)->mimeType == contentType)
            return extension;
    }
    return std::nullopt;
}

// The address is the provider's, and must not make a program or a page of what is saved.
static std::optional<QString> extensionOf(const QUrl &url)
{
    const QString name = url.fileName();
    const qsizetype dot = name.lastIndexOf(u'.');
    const QString extension = name.mid(dot + 1).toLower();
    // The dot must exist and not come first, so "mp4" and ".mp4" give nothing, while "clip.MP4"
    // gives "mp4".
    return dot > 0 && fileType(extension) ? std::optional(extension) : std::nullopt;
}

QList<FalModel::OutputFile> FalModel::outputs(const QJsonObject &reply, const QString &scheme)
{
    const Items items = outputItems(reply);
    QList<OutputFile> files;
    for (const QJsonValue &item : items.objects) {
        const QUrl given(item[u"url"].toString());
        // An address that is invalid or has another scheme becomes empty, but its item stays in
        // the list.
        const QUrl url = given.isValid() && given.scheme() == scheme ? given : QUrl();
        auto extension = extensionOf(item[u"content_type"].toString());
        if (!extension)
            extension = extensionOf(url);
        // The size of the list so far is the index of this item, which is why each item must
        // append exactly one file. Without an entry in the reply, the item counts as not blocked.
        const bool blocked = reply[u"has_nsfw_concepts"][files.size()].toBool();
        const auto label = items.labels.isEmpty() ? std::nullopt : std::optional(items.labels[files.size()]);
        files.append({url, extension.value_or(items.usualExtension), blocked, label});
    }
    // One usable address is enough; callers must expect empty ones among the rest.
    if (std::ranges::all_of(files, &QUrl::isEmpty, &OutputFile::url))
        throw PeloraError(u"Invalid output URL."_s);
    return files;
}
