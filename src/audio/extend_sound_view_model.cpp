#include "audio/extend_sound_view_model.h"

#include "model/audio_length.h"
#include "model/built_in_models.h"
#include "shell/app_bus.h"
#include "shell/sheets.h"
#include "store/library_store.h"

#include <cmath>

// How long the whole sound may get, in seconds.
static qint64 longest(const FalModel &model)
{
    return model == builtIn().extendMirelo ? 60 : model == builtIn().extendSound ? 380 : 120;
}

// What suits the sound best, but for a sound that is too long for it already.
static std::optional<ExtendStart> startFor(const Tables &tables, const Asset &sound)
{
    std::optional<ExtendStart> start = extendStart(tables, sound);
    constexpr double least = 5;
    const double length = sound.duration.value_or(0) + least;
    if (start && length > double(longest(start->model))) {
        const bool isEffect = start->kind == ExtendKind::effect && length <= double(longest(builtIn().extendEffectsSmall));
        start = isEffect ? ExtendStart{ExtendKind::effect, builtIn().extendEffectsSmall, false}
                         : ExtendStart{ExtendKind::music, builtIn().extendSound, false};
    }
    return start;
}

ExtendSoundViewModel::ExtendSoundViewModel(
    const Shell &shell, Payment &payment, Assistant &assistant, SoundOrders &orders, const QUuid &soundID)
    : PaidToolSheet(shell, payment, assistant, orders, soundID)
    , m_start(startFor(shell.store.tables(), sound()))
    , m_longer(longerVersion(shell.store.tables(), sound(), shell.catalog))
    , m_sung(isSung(shell.store.requireLibrary(), sound()))
{
    if (!m_start)
        return;
    m_kind = m_start->kind;
    choose(m_start->model);
    askForPrices(builtIn().extendModels);
}

QString ExtendSoundViewModel::message() const
{
    if (isSpeech())
        return u"“%1” is speech, and no model carries speech on. To say more in the same voice, load its settings into the Audio "
               "composer and write what comes next."_s.arg(m_name);
    return u"Carries “%1” on. You get the whole sound, longer, as a new item; the original is left as it is."_s.arg(m_name);
}

QList<ChipChoice> ExtendSoundViewModel::kinds()
{
    return {{rawText(ExtendKind::music), u"Music"_s}, {rawText(ExtendKind::effect), u"Sound Effect"_s}};
}

void ExtendSoundViewModel::setKind(const QString &kind)
{
    m_kind = fromRawText<ExtendKind>(kind).value_or(m_kind);
    prepare();
}

const FalModel &ExtendSoundViewModel::model() const
{
    const QString id = m_chosen.value(m_kind, ::models(m_kind).first().id);
    return *std::ranges::find(builtIn().extendModels, id, &FalModel::id);
}

void ExtendSoundViewModel::choose(const FalModel &model)
{
    m_chosen[m_kind] = model.id;
    prepare();
}

// Another model adds other lengths, and some can't add anything before the start.
void ExtendSoundViewModel::prepare()
{
    const FalModel::Setting *seconds = extensionSetting(model(), false);
    m_adding = seconds ? seconds->defaultValue.value_or(m_adding) : m_adding;
    m_atStart = m_atStart && hasEnds();
    Q_EMIT changed();
}

QList<Choice> ExtendSoundViewModel::models()
{
    QList<Choice> choices;
    for (const FalModel &each : ::models(m_kind))
        choices.append({.title = titleOf(each), .action = [this, each] { choose(each); }, .selected = each == model()});
    return choices;
}

QString ExtendSoundViewModel::about() const
{
    const BuiltInModels &known = builtIn();
    const FalModel used = model();
    const QString text = used == known.extendSound
        ? u"Stable Audio 3 carries music or a sound on, keeping its key, tempo and space."_s
        : used == known.extendMusicSmall ? u"Stable Audio 3 Small Music: made for music, quicker and lower-cost."_s
        : used == known.extendMirelo
        ? u"Mirelo gives a sound effect a longer, natural tail. It takes a sound of 3 to 59 seconds, and a minute in all."_s
        : u"Stable Audio 3 Small SFX: made for sound effects, low-cost."_s;
    const bool isSuggested = m_start && m_start->kind == m_kind && m_start->model == used;
    return isSuggested && m_start->sameMaker ? text + u" From the same maker as the original."_s : text;
}

QString ExtendSoundViewModel::placeholder() const
{
    return model() == builtIn().extendMirelo ? u"Optional: how it carries on, such as “the rain eases and fades out”"_s
                                             : u"Such as “the melody returns, then fades out gently”"_s;
}

void ExtendSoundViewModel::setExtra(const QString &text)
{
    if (text == extra())
        return;
    m_extras[extraInput().field] = text;
    Q_EMIT changed();
}

QString ExtendSoundViewModel::addingText() const
{
    return audioLength({}, m_adding);
}

QList<Choice> ExtendSoundViewModel::lengths()
{
    const FalModel used = model();
    QList<Choice> choices;
    for (const QString &value : extensionSetting(used, false)->values) {
        if (!choices.isEmpty() && length() + value.toDouble() > double(longest(used)))
            continue;
        const auto choose = [this, value] {
            m_adding = value;
            Q_EMIT changed();
        };
        choices.append({.title = audioLength({}, value), .action = choose, .selected = value == m_adding});
    }
    return choices;
}

QList<ChipChoice> ExtendSoundViewModel::ends()
{
    return {{u"start"_s, u"Before the start"_s}, {u"end"_s, u"After the end"_s}};
}

void ExtendSoundViewModel::setEnd(const QString &end)
{
    m_atStart = end == u"start" && hasEnds();
    Q_EMIT changed();
}

QMap<QString, QString> ExtendSoundViewModel::options() const
{
    const FalModel used = model();
    QMap<QString, QString> options;
    for (const bool atStart : {true, false}) {
        if (const FalModel::Setting *setting = extensionSetting(used, atStart))
            options.insert(setting->field, atStart == m_atStart ? m_adding : u"0"_s);
    }
    for (const FalModel::TextInput &input : used.textList()) {
        if (const QString text = m_extras.value(input.field).trimmed(); !text.isEmpty())
            options.insert(input.field, text);
    }
    return options;
}

// The language model reads there how many seconds are added, wherever that is.
QMap<QString, QString> ExtendSoundViewModel::knownOptions() const
{
    QMap<QString, QString> known = options();
    if (const FalModel::Setting *setting = extensionSetting(model(), false))
        known.insert(setting->field, m_adding);
    return known;
}

QMap<QString, QString> ExtendSoundViewModel::extras() const
{
    QMap<QString, QString> extras;
    for (const FalModel::TextInput &input : model().textList())
        extras.insert(input.field, m_extras.value(input.field));
    return extras;
}

void ExtendSoundViewModel::setExtras(const QMap<QString, QString> &extras)
{
    m_extras.insert(extras);
    Q_EMIT changed();
}

QString ExtendSoundViewModel::refusal() const
{
    constexpr double tolerance = 0.5;
    constexpr double shortest = 3;
    const FalModel used = model();
    if (length() > 0 && length() < shortest && used == builtIn().extendMirelo)
        return used.name + u" extends a sound of 3 seconds or more; this one is shorter."_s;
    if (length() > 0 && length() + adding() > double(longest(used)) + tolerance)
        return u"Too long for %1: with what is added it can be at most %2."_s.arg(
            used.name, audioLength({}, QString::number(longest(used))));
    return PaidToolSheet::refusal();
}

qint64 ExtendSoundViewModel::billedSeconds() const
{
    return qint64(std::ceil(length() + adding()));
}

QString ExtendSoundViewModel::orderedText() const
{
    return u"Extend: %1 is working on “%2”. The longer sound arrives in the gallery."_s.arg(model().name, m_name);
}

QString ExtendSoundViewModel::songNote() const
{
    return m_sung && m_longer
        ? u"This song has singing, and no model carries singing on in the same voice. To hear more of the song, make it again "
          "longer with %1, its settings and all its lyrics. Extend below adds music without singing, such as an instrumental "
          "opening or ending."_s.arg(m_longer->name)
        : QString();
}

QString ExtendSoundViewModel::longerNote() const
{
    return !m_sung && m_longer
        ? u"Or make it again, longer, with %1 and the same settings: a new take rather than a continuation."_s.arg(m_longer->name)
        : QString();
}

void ExtendSoundViewModel::reuse(const Asset &made)
{
    const QUuid id = made.id;
    m_shell.sheets.setClipTool(std::nullopt);
    Q_EMIT m_shell.bus.reuseAsked(id);
}

void ExtendSoundViewModel::makeLonger()
{
    if (isOpen()) // or else the sound may be gone
        reuse(originalSound(m_shell.store.tables(), sound()));
}

// A piece that was cut out doesn't know how it was made.
void ExtendSoundViewModel::sayMore()
{
    if (isOpen())
        reuse(untrimmed(m_shell.store.tables(), sound()));
}
