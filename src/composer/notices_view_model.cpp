/*
 * Gathers the notices that the composer shows about lengths, references, payment and the like.
 * When the costs, the submission or the import of references changes, `update` asks one method per
 * subject, each of which answers with a notice or with nothing. The order of these calls is the
 * order of the notices. The new list replaces the old one only if it looks different, so views
 * aren't rebuilt for nothing. Repairs act on the settings, the billing or other view models.
 */
#include "composer/notices_view_model.h"

#include "base/text.h"
#include "billing/payment.h"
#include "picker/model_picker_view_model.h"
#include "shell/pages.h"

#include <QRegularExpression>

ComposerNotice ComposerNotice::aboutPayment(const QString &text, SettingsTabs &tabs)
{
    ComposerNotice notice{.text = text, .warning = true, .refuses = true};
    // The text itself tells where to lead: a tab is linked if its title follows “Settings → ”. If
    // both are mentioned, the account tab wins, being tried last. If neither is, the notice gets
    // no way from here.
    for (const QString &tab : {OwnKeyViewModel::title(), AccountViewModel::title()}) {
        // The title is copied, as the loop's variable doesn't last, but the tabs are borrowed and
        // must outlive the notice.
        if (text.contains(u"Settings → "_s + tab))
            notice.way = [&tabs, tab] { tabs.show(tab); };
    }
    return notice;
}

ComposerNotice ComposerNotice::about(const Shortfall &shortfall, SettingsTabs &tabs)
{
    return {.text = shortfall.text(),
        .symbol = u"c.circle.fill"_s,
        .warning = true,
        .repairs = {{.title = u"Buy Credits…"_s, .action = [&tabs] { tabs.show(AccountViewModel::title()); }}}};
}

NoticesViewModel::NoticesViewModel(ComposerState &state, const IntentPreview &preview, const OutputSettings &settings,
    const ComposerCosts &costs, LengthsViewModel &lengths, const SubmitViewModel &submit, Payment &payment, SettingsTabs &tabs,
    ModelPickerViewModel &picker)
    : m_state(state)
    , m_preview(preview)
    , m_settings(settings)
    , m_costs(costs)
    , m_lengths(lengths)
    , m_submit(submit)
    , m_billing(payment.billing())
    , m_tabs(tabs)
    , m_picker(picker)
{
    // The preview and the output settings aren't listened to here, so what they hold shows up with
    // the next of these signals.
    connect(&costs, &ComposerCosts::changed, this, &NoticesViewModel::update);
    connect(&submit, &SubmitViewModel::changed, this, &NoticesViewModel::update);
    connect(&state, &ComposerState::importingReferencesChanged, this, &NoticesViewModel::update);
}

// Compares what is listed here and nothing else. Notices that differ only in an action, a way or a
// flag count as equal, and the old one stays. So whatever changes what a repair does should also
// show in its title, or in the text or symbol.
static bool looksLike(const ComposerNotice &a, const ComposerNotice &b)
{
    const auto title = &Choice::title;
    return a.text == b.text && a.symbol == b.symbol && std::ranges::equal(a.repairs, b.repairs, {}, title, title);
}

void NoticesViewModel::update()
{
    QList<ComposerNotice> notices;
    const auto add = [&](const std::optional<ComposerNotice> &notice) {
        if (!notice)
            return;
        notices.append(*notice);
        // Until a submission is refused, the notice keeps its own symbol. The symbol is part of
        // the comparison below, so the refusal alone is enough to send `changed`.
        if (notice->refuses && m_submit.isRefused())
            notices.last().symbol = u"exclamationmark.circle"_s;
    };
    if (m_state.mode() == ComposerMode::generation) {
        add(lengths());
        add(mentionedLength());
        add(shape());
    }
    // Shown in either mode, unlike its neighbors, which concern prompts only.
    if (m_state.importingReferences())
        add(ComposerNotice{.text = u"Importing reference images…"_s});
    if (m_state.mode() == ComposerMode::generation)
        add(references());
    add(interpreter());
    add(payment());
    add(shortfall());
    add(interpretation());
    if (std::ranges::equal(notices, m_notices, looksLike))
        return;
    m_notices = notices;
    Q_EMIT changed();
}

static QString sameLength(const QString &value)
{
    if (!VideoLength::isFixed(value))
        return u"Every model will choose the length."_s;
    // Any number that begins with 8 takes “an”, so 8 and 80 do. 11 and 18 do so only if no digit
    // follows: 18 gives “an”, 180 gives “a”.
    static const QRegularExpression spokenWithVowel(u"^(8|1[18](?!\\d))"_s); // eight, eleven, eighteen
    const QString text =
        value.contains(spokenWithVowel) ? u"Every model will make an %1 clip."_s : u"Every model will make a %1 clip."_s;
    return text.arg(VideoLength::label(value));
}

std::optional<ComposerNotice> NoticesViewModel::lengths() const
{
    const QList<VideoLength::Choice> lengths = m_settings.lengths();
    // For a single model there is nothing to compare, and `mentionedLength` takes over. That one
    // keeps silent for several models, so the two never appear together.
    if (lengths.size() < 2)
        return std::nullopt;
    QStringList each;
    QSet<QString> different;
    for (const VideoLength::Choice &length : lengths) {
        each.append(length.name + u' ' + VideoLength::label(length.value));
        // The set keeps each value once, so a size of 1 means that all models agree.
        different.insert(length.value);
    }
    return ComposerNotice{.text = different.size() == 1 ? sameLength(lengths.first().value)
                                                        : u"Clips will differ in length: %1."_s.arg(each.join(u" · "_s)),
        .symbol = u"timer"_s,
        .lines = 2,
        .repairs = {{.title = u"Choose Lengths…"_s, .action = [this] { m_lengths.setOpen(true); }}}};
}

std::optional<ComposerNotice> NoticesViewModel::mentionedLength() const
{
    const std::optional<qint64> seconds = m_preview.mentionedSeconds();
    if (!seconds || m_settings.lengths().size() > 1)
        return std::nullopt;
    const QString field = OutputSettings::lengthField();
    for (const OutputSettings::Offer &offer : m_settings.offers()) {
        // Passes over settings other than the length, those without a closest value, and a length
        // that is already the closest one on offer.
        const auto closest = offer.setting.field == field ? VideoLength::closest(*seconds, offer.setting.values) : std::nullopt;
        if (!closest || *closest == offer.value)
            continue;
        const QString label = SettingChip::labelOf(offer.setting, *closest);
        ComposerNotice notice{.text = u"Your prompt mentions %1 seconds, but Length is %2."_s.arg(*seconds).arg(
                                  SettingChip::labelOf(offer.setting, offer.value)),
            .symbol = u"timer"_s};
        // Say the text asks for 9 seconds and the model offers 5 and 10, with 5 set. The closest
        // is 10, which isn't 9, so this sentence is added. Had the text asked for 10, the repair
        // would be offered without it.
        if (VideoLength::leadingNumber(*closest) != double(*seconds))
            notice.text += u" This model's closest length is %1."_s.arg(label);
        // Sets the raw value, not the label that the user sees, as the setting's values are
        // compared in their raw form.
        const auto repair = [this, field, value = *closest] { m_settings.set(field, value); };
        notice.repairs = {{.title = u"Set Length to "_s + label, .action = repair}};
        return notice;
    }
    return std::nullopt;
}

std::optional<ComposerNotice> NoticesViewModel::shape() const
{
    const ImageFormat *format = ImageFormat::find(m_state.request().size);
    // A size that names no known format can't be checked against the models, so it brings no
    // notice.
    if (!format || m_settings.allow(*format))
        return std::nullopt;
    return ComposerNotice{.text = OutputSettings::display(*format)
            + u" isn’t supported by every selected model. Choose a compatible ratio below."_s,
        .warning = true,
        .refuses = true};
}

std::optional<ComposerNotice> NoticesViewModel::references() const
{
    // The models matter only once something is attached; a text-only model by itself is no reason
    // for a notice.
    if (m_state.request().referenceIDs.isEmpty() || m_state.models().takeReferences())
        return std::nullopt;
    return ComposerNotice{
        .text = u"References require models that accept images. Deselect text-only models in the model picker."_s,
        .warning = true,
        .refuses = true,
        .way = [this] { m_picker.openAt(u"image-to-image"_s); }}; // a new installation has no such model yet
}

std::optional<ComposerNotice> NoticesViewModel::interpreter() const
{
    if (!m_submit.needsInterpretation())
        return std::nullopt;
    return ComposerNotice{
        .text = u"AI interpretation · Pelora Credits · Text and project context sent to DeepSeek; review before execution."_s};
}

std::optional<ComposerNotice> NoticesViewModel::payment() const
{
    const QString &note = m_costs.paymentNote();
    return note.isEmpty() ? std::nullopt : std::optional(ComposerNotice::aboutPayment(note, m_tabs));
}

// Whether one of the notices explains why a submission was refused. It looks at the list from the
// last `update`, so it is only as recent as that.
bool NoticesViewModel::answers() const
{
    return m_submit.isRefused() && std::ranges::any_of(m_notices, &ComposerNotice::refuses);
}

std::optional<ComposerNotice> NoticesViewModel::shortfall() const
{
    const auto &shortfall = m_costs.shortfall();
    if (!shortfall)
        return std::nullopt;
    ComposerNotice notice = ComposerNotice::about(*shortfall, m_tabs);
    // A second way out, after buying credits, for those who may use a key of their own and have
    // already stored one.
    if (m_billing.ownKeyAllowed() && m_billing.hasFalKey()) {
        notice.repairs.append({.title = u"Pay with My fal.ai Key"_s, .action = [this] { m_billing.setPicked(Billing::ownKey); }});
    }
    return notice;
}

std::optional<ComposerNotice> NoticesViewModel::interpretation() const
{
    const auto *generation = std::get_if<Intent::GenerateMedia>(&m_preview.intent());
    // Commands, and prompts that neither give a number nor refer to the selection, leave nothing
    // to report.
    if (!generation || (!generation->count && !generation->usesSelection))
        return std::nullopt;
    // The number comes from the costs, not from the text, so it agrees with what is charged for.
    // With several models it is meant for each: “Interpreted: 4 images per model”.
    QString text = u"Interpreted: "_s + counted(m_costs.count(), u"image"_s);
    if (generation->usesSelection)
        text += u" using selected images"_s;
    if (m_state.models().selectedModels().size() > 1)
        text += u" per model"_s;
    return ComposerNotice{.text = text};
}
