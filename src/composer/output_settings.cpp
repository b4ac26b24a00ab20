/*
 * Works out which settings the chosen models share and what each is set to, and writes a changed
 * value back into the composer's request. Nothing is kept here between calls: the request, the
 * models and whether credits pay are read anew each time, so an answer holds only until one of
 * them changes.
 */
#include "composer/output_settings.h"

#include "base/text.h"
#include "billing/payment.h"

OutputSettings::OutputSettings(ComposerState &state, Payment &payment)
    : m_state(state)
    , m_billing(payment.billing())
{
}

QList<OutputSettings::Offer> OutputSettings::offers() const
{
    return offers(m_state.models().catalogModels(), m_state.request(), m_billing.creditsChosen());
}

QList<OutputSettings::Offer> OutputSettings::offers(
    const QList<FalModel> &models, const GenerationRequest &request, bool creditsPay)
{
    const QMap<QString, QString> chosen = request.options.value_or(QMap<QString, QString>());
    QList<Offer> offers;
    for (const FalModel::Setting &setting : FalModel::sharedSettings(models)) {
        // The user's choice comes first, then the setting's default, then an empty string.
        Offer offer{setting, chosen.value(setting.field, setting.defaultValue.value_or(QString()))};
        // Credits pay only for a length that is known beforehand, so the request names one even if nobody chose it.
        if (setting.field == lengthField() && creditsPay) {
            const auto lengths = VideoLength::plan(request, models, true);
            // Without a planned length the offer keeps the values that the models share.
            if (!lengths.isEmpty()) {
                offer.setting.values = lengths.first().values;
                offer.value = lengths.first().value;
            }
        }
        offers.append(offer);
    }
    return offers;
}

void OutputSettings::set(const QString &field, const QString &value) const
{
    m_state.edit([&](GenerationRequest &request) {
        // A request may have no options yet, and the insertion below needs a map. Options already
        // set for other fields stay.
        request.options = request.options.value_or(QMap<QString, QString>());
        request.options->insert(field, value);
    });
}

QList<VideoLength::Choice> OutputSettings::lengths() const
{
    if (m_state.models().selectedModels().size() < 2)
        return {};
    return VideoLength::plan(m_state.request(), m_state.models().catalogModels(), m_billing.creditsChosen());
}

bool OutputSettings::allow(const ImageFormat &format) const
{
    // A model that lists no ratios restricts nothing, and with no chosen model every format is
    // allowed.
    return std::ranges::all_of(m_state.models().chosenModels(),
        [&](const ComparisonModel &each) { return !each.model.ratios || each.model.ratios->contains(format.ratio); });
}

QString OutputSettings::display(const ImageFormat &format)
{
    return format.name + u" · "_s + format.ratio;
}
