#include "audio/audio_draft.h"

#include <algorithm>

AudioDraft::AudioDraft()
{
    m_pause.setSingleShot(true);
    m_pause.setInterval(180);
    connect(&m_pause, &QTimer::timeout, this, &AudioDraft::changed);
    chooseModel();
}

void AudioDraft::setKind(AudioKind kind)
{
    if (std::exchange(m_kind, kind) != kind)
        chooseModel();
}

void AudioDraft::setModel(const FalModel &model)
{
    m_chosen.insert(m_kind, model.id);
    chooseModel();
}

void AudioDraft::chooseModel()
{
    const QList<FalModel> offered = models(m_kind);
    const auto chosen = std::ranges::find(offered, m_chosen.value(m_kind), &FalModel::id);
    const FalModel &model = chosen == offered.end() ? offered.first() : *chosen;
    if (model.id == m_model.id)
        return;
    m_model = model;
    Q_EMIT modelChanged();
    publish();
}

void AudioDraft::publish()
{
    m_pause.stop();
    Q_EMIT changed();
}

void AudioDraft::replaced()
{
    Q_EMIT textReplaced();
    publish();
}

// Whether there is a text at all decides what can be pressed, so that is told at once.
void AudioDraft::type(QString &text, const QString &typed)
{
    const bool wasBlank = QStringView(text).trimmed().isEmpty();
    text = typed;
    if (wasBlank != QStringView(typed).trimmed().isEmpty())
        publish();
    else
        m_pause.start();
}

void AudioDraft::setText(const QString &text)
{
    m_liveText = text;
    replaced();
}

void AudioDraft::updateLiveDraft(const QString &text)
{
    if (text != m_liveText)
        type(m_liveText, text);
}

QString AudioDraft::value(const FalModel &model, const QString &key) const
{
    const auto values = m_values.constFind(model.id);
    if (values != m_values.cend() && values->contains(key))
        return values->value(key);
    const FalModel::Setting *setting = model.setting(key);
    return setting ? setting->defaultValue.value_or(QString()) : QString();
}

void AudioDraft::set(const QString &key, const QString &value)
{
    m_values[m_model.id].insert(key, value);
    replaced();
}

void AudioDraft::updateLiveValue(const QString &key, const QString &text)
{
    if (text != value(key))
        type(m_values[m_model.id][key], text);
}

QMap<QString, QString> AudioDraft::options() const
{
    QStringList keys;
    for (const FalModel::Setting &setting : m_model.settingList())
        keys.append(setting.field);
    for (const FalModel::TextInput &text : m_model.textList())
        keys.append(text.field);
    QMap<QString, QString> options;
    for (const QString &key : keys) {
        if (const QString text = value(key); !text.isEmpty())
            options.insert(key, text);
    }
    return options;
}

GenerationRequest AudioDraft::request() const
{
    return {.provider = ProviderID::credits,
        .model = m_model.id,
        .prompt = m_liveText.trimmed(),
        .relationship = RelationshipType::generatedFrom,
        .options = options(),
        .plainPrompt = true};
}

const FalModel::TextInput *AudioDraft::missing() const
{
    for (const FalModel::TextInput &text : m_model.textList()) {
        if (text.required && value(text.field).trimmed().isEmpty())
            return &text;
    }
    return nullptr;
}

bool AudioDraft::isUntouched() const
{
    const QMap<QString, QString> values = m_values.value(m_model.id);
    const auto touches = [&](const QString &key) {
        const FalModel::Setting *setting = m_model.setting(key);
        return !values.value(key).isEmpty() && (!setting || setting->defaultValue != values.value(key));
    };
    return m_liveText.isEmpty() && std::ranges::none_of(values.keys(), touches);
}

void AudioDraft::clear()
{
    m_values.remove(m_model.id);
    setText({});
    Q_EMIT cleared();
}

void AudioDraft::load(const GenerationRequest &request)
{
    const std::optional<AudioKind> kind = audioKindOf(request.model);
    if (!kind)
        return;
    m_chosen.insert(*kind, request.model);
    m_kind = *kind;
    chooseModel();
    m_values[request.model].insert(request.options.value_or(QMap<QString, QString>()));
    setText(request.prompt);
}

void AudioDraft::reset()
{
    m_chosen.clear();
    m_values.clear();
    m_kind = AudioKind::voice;
    chooseModel();
    clear();
}
