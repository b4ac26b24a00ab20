#include "media/decoder/generator_parsers.h"

#include "base/json.h"

#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>

#include <cmath>

namespace {

constexpr int mostLinks = 8; // followed in a row, so that a loop ends

// None for more values than people's settings have: each takes many times the memory of its text.
QJsonObject objectIn(const QString &text)
{
    constexpr qsizetype mostValues = 500'000;
    if (text.count(u',') + text.count(u'[') + text.count(u'{') > mostValues)
        return {};
    try {
        return parseJson(text.toUtf8()).toObject();
    } catch (const JsonError &) {
        return {};
    }
}

// An empty text counts as absent.
std::optional<QString> present(const QString &text)
{
    return text.isEmpty() ? std::nullopt : std::optional(text);
}

std::optional<qint64> exactInteger(const QJsonValue &value)
{
    return value.toInteger(0) == value.toInteger(1) ? std::optional(value.toInteger()) : std::nullopt;
}

bool isNumber(const QJsonValue &value)
{
    return value.isDouble() || value.isBool(); // some libraries write 1 as true
}

// Some generators use seeds beyond this range: then another seed would be worse than none.
std::optional<qint64> seedIn(const QJsonValue &value)
{
    if (value.isBool())
        return value.toBool();
    const double number = value.toDouble();
    if (const auto exact = exactInteger(value); exact || !value.isDouble() || std::abs(number) >= 0x1p63)
        return exact;
    return qint64(number);
}

QMap<QString, QString> settingsIn(const QJsonObject &object, const QStringList &names)
{
    QMap<QString, QString> settings;
    for (const QString &name : names) {
        const QJsonValue value = object.value(name);
        if (value.isString())
            settings.insert(name, value.toString());
        else if (isNumber(value))
            settings.insert(name, QString::fromLatin1(jsonText(value.isBool() ? QJsonValue(int(value.toBool())) : value)));
    }
    return settings;
}

// "Steps: 20, Sampler: Euler a, Note: "a, b""
QMap<QString, QString> settingsInLine(const QString &line)
{
    QMap<QString, QString> settings;
    const auto take = [&](QStringView piece) {
        const qsizetype colon = piece.indexOf(u':');
        if (colon < 0)
            return;
        const QString key = piece.left(colon).trimmed().toString();
        QStringView value = piece.mid(colon + 1).trimmed();
        while (value.startsWith(u'"'))
            value = value.mid(1);
        while (value.endsWith(u'"'))
            value.chop(1);
        if (!key.isEmpty() && !value.isEmpty())
            settings.insert(key, value.toString());
    };
    bool quoted = false;
    qsizetype start = 0;
    for (qsizetype i = 0; i < line.size(); ++i) {
        if (line[i] == u'"')
            quoted = !quoted;
        if (line[i] != u',' || quoted)
            continue;
        take(QStringView(line).mid(start, i - start));
        start = i + 1;
    }
    take(QStringView(line).mid(start));
    return settings;
}

// These tell where the first or last line begins that starts with a text. The result is -1 when none does.
qsizetype firstLine(const QString &text, const QString &start)
{
    const qsizetype before = text.indexOf(u'\n' + start);
    return text.startsWith(start) ? 0 : before < 0 ? -1 : before + 1;
}

qsizetype lastLine(const QString &text, const QString &start)
{
    const qsizetype before = text.lastIndexOf(u'\n' + start);
    return before >= 0 ? before + 1 : text.startsWith(start) ? 0 : -1;
}

// Nodes by id, whose inputs are values or links to other nodes.
class Graph {
public:
    explicit Graph(const QJsonObject &nodes)
        : m_nodes(nodes)
    {
    }

    QJsonObject inputs(const QString &node) const { return m_nodes.value(node).toObject().value(u"inputs").toObject(); }

    // The text that an input leads to; empty when there is none.
    QString textBehind(const QJsonValue &input, int depth = 0)
    {
        const QString node = link(input);
        if (node.isEmpty() || depth == mostLinks)
            return {};
        const std::pair key(node, depth);
        if (const auto known = m_found.constFind(key); known != m_found.cend())
            return *known;
        // Many ways may lead to one node, and each of them is asked for what it finds there.
        const QString found = textOf(inputs(node), depth);
        m_found.insert(key, found);
        return found;
    }

private:
    static QString link(const QJsonValue &input)
    {
        const QJsonValue node = input.toArray().first();
        const auto number = exactInteger(node);
        return number ? QString::number(*number) : node.toString();
    }

    QString textOf(const QJsonObject &inputs, int depth)
    {
        for (const char *name : {"text", "text_g", "prompt", "string", "value", "t5xxl", "clip_l"}) {
            if (const QString text = inputs.value(QLatin1String(name)).toString(); !text.isEmpty())
                return text;
        }
        for (const char *name : {"text", "conditioning", "positive", "conditioning_1", "prompt", "string"}) {
            if (const QString text = textBehind(inputs.value(QLatin1String(name)), depth + 1); !text.isEmpty())
                return text;
        }
        return {};
    }

    const QJsonObject m_nodes;
    QHash<std::pair<QString, int>, QString> m_found;
};

QString longestEncodedText(const QJsonObject &nodes)
{
    QString longest;
    for (const QJsonValue &node : nodes) {
        const QString text = node[u"inputs"][u"text"].toString();
        if (node[u"class_type"].toString().contains(u"TextEncode") && text.size() > longest.size())
            longest = text;
    }
    return longest;
}

// "models/sdxl.safetensors" → "sdxl"
std::optional<QString> modelName(QString file)
{
    return present(QFileInfo(file.replace(u'\\', u'/')).completeBaseName());
}

} // namespace

std::optional<ImportedProvenance> ImportMetadata::fromText(const Texts &texts)
{
    const auto text = [&](const char *key) { return texts.value(QLatin1String(key)); };
    std::optional<ImportedProvenance> found = webUI(text("parameters"));
    if (!found)
        found = comfyUI(text("prompt"));
    if (!found)
        found = invokeAI(text("invokeai_metadata"));
    if (!found && text("Software").startsWith(u"NovelAI"))
        found = novelAI(texts);
    return found ? found : midjourney(text("Description"));
}

std::optional<ImportedProvenance> ImportMetadata::webUI(const QString &parameters)
{
    const QString text = QString(parameters).replace(u"\r\n"_s, u"\n"_s);
    const QString label = u"Negative prompt:"_s;
    const qsizetype settings = lastLine(text, u"Steps: "_s);
    if (settings < 0)
        return std::nullopt;
    const qsizetype negative = firstLine(text.left(settings), label);

    ImportedProvenance found{.tool = u"Stable Diffusion WebUI"_s};
    found.prompt = text.left(negative < 0 ? settings : negative).trimmed();
    if (negative >= 0)
        found.negativePrompt = present(text.mid(negative, settings - negative).mid(label.size()).trimmed());
    found.settings = settingsInLine(text.mid(settings).replace(u'\n', u", "_s));
    if (found.prompt.isEmpty() && found.settings.isEmpty())
        return std::nullopt;
    found.model = present(found.settings.value(u"Model"_s));
    found.seed = wholeNumber(found.settings.value(u"Seed"_s));
    return found;
}

std::optional<ImportedProvenance> ImportMetadata::comfyUI(const QString &graph)
{
    const QJsonObject nodes = objectIn(graph);
    std::vector<std::pair<QCollatorSortKey, QString>> order;
    for (const QString &node : nodes.keys())
        order.emplace_back(naturalSortKey(node), node);
    std::sort(order.begin(), order.end(), [](const auto &a, const auto &b) { return a.first < b.first; });

    ImportedProvenance found{.tool = u"ComfyUI"_s};
    QJsonValue seed;
    Graph texts(nodes);
    for (const auto &[key, node] : order) {
        const QJsonObject inputs = texts.inputs(node);
        if (found.prompt.isEmpty()) {
            found.prompt = texts.textBehind(inputs.value(u"positive"));
            if (!found.prompt.isEmpty()) {
                found.negativePrompt = present(texts.textBehind(inputs.value(u"negative")));
                found.settings = settingsIn(inputs, {u"steps"_s, u"cfg"_s, u"sampler_name"_s, u"scheduler"_s});
            }
        }
        for (const char *name : {"seed", "noise_seed"}) {
            if (!isNumber(seed))
                seed = inputs.value(QLatin1String(name));
        }
        for (const char *name : {"ckpt_name", "unet_name"}) {
            if (!found.model)
                found.model = modelName(inputs.value(QLatin1String(name)).toString());
        }
    }
    if (found.prompt.isEmpty())
        found.prompt = longestEncodedText(nodes);
    if (found.prompt.isEmpty())
        return std::nullopt;
    found.seed = seedIn(seed);
    if (found.negativePrompt == found.prompt)
        found.negativePrompt.reset();
    return found;
}

std::optional<ImportedProvenance> ImportMetadata::invokeAI(const QString &metadata)
{
    const QJsonObject object = objectIn(metadata);
    const QString prompt = object.value(u"positive_prompt").toString();
    if (prompt.isEmpty())
        return std::nullopt;
    const QJsonObject model = object.value(u"model").toObject();
    return ImportedProvenance{.tool = u"InvokeAI"_s,
        .prompt = prompt,
        .negativePrompt = present(object.value(u"negative_prompt").toString()),
        .model = present(model.value(u"name").toString(model.value(u"model_name").toString())),
        .seed = seedIn(object.value(u"seed")),
        .settings = settingsIn(object, {u"steps"_s, u"cfg_scale"_s, u"scheduler"_s, u"width"_s, u"height"_s})};
}

std::optional<ImportedProvenance> ImportMetadata::novelAI(const Texts &texts)
{
    const QString prompt = texts.value(u"Description"_s);
    if (prompt.isEmpty())
        return std::nullopt;
    const QJsonObject comment = objectIn(texts.value(u"Comment"_s));
    return ImportedProvenance{.tool = u"NovelAI"_s,
        .prompt = prompt,
        .negativePrompt = present(comment.value(u"uc").toString()),
        .model = present(texts.value(u"Source"_s)),
        .seed = seedIn(comment.value(u"seed")),
        .settings = settingsIn(comment, {u"steps"_s, u"scale"_s, u"sampler"_s})};
}

std::optional<ImportedProvenance> ImportMetadata::midjourney(const QString &description)
{
    const QString label = u"Job ID:"_s;
    const qsizetype job = description.indexOf(label);
    const QString prompt = description.left(job).trimmed();
    if (job < 0 || prompt.isEmpty())
        return std::nullopt;
    ImportedProvenance found{.tool = u"Midjourney"_s, .prompt = prompt};
    static const QRegularExpression version(u"--((?:v|niji) ?[0-9.]+)"_s);
    if (const auto match = version.match(prompt); match.hasMatch())
        found.model = u"Midjourney "_s + match.captured(1);
    if (const QString id = description.mid(job + label.size()).trimmed(); !id.isEmpty())
        found.settings.insert(u"Job ID"_s, id);
    return found;
}
