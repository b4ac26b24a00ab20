#include "providers/generation_provider.h"

#include "base/text.h"

FalModel::Inputs inputsOf(const GenerationRequest &request, const QStringList &addresses)
{
    FalModel::Inputs inputs{.prompt = request.submittedPrompt(),
        .size = request.sentSize(),
        .count = request.count,
        .seed = request.seed,
        .keepImageShape = request.shapeChosen != true,
        .options = request.options.value_or(QMap<QString, QString>())};
    const QList<ReferenceBinding> references = request.orderedReferences();
    for (qsizetype i = 0; i < addresses.size(); ++i) {
        if (i < references.size() && references[i].role == QLatin1String("End frame"))
            inputs.endImageURL = addresses[i];
        else
            inputs.imageURLs.append(addresses[i]);
    }
    return inputs;
}

SubmissionUnclear::SubmissionUnclear(const QString &reason)
    : PeloraError(u"fal.ai may charge you for it: the request may have been accepted. Check the requests in your fal.ai "
                  "account before you retry, because that sends it again. "_s
        + (reason.endsWith(u'.') ? reason : reason + u'.'))
{
}

QCoro::Task<AfterCancel> GenerationProvider::afterCancel(RemoteHandle, QString)
{
    throw PeloraError(u"This provider does not tell how its jobs are doing."_s);
    co_return {};
}

QCoro::Task<QString> GenerationProvider::fetchJobStatus(RemoteHandle, QString, std::stop_token)
{
    throw PeloraError(u"This provider does not tell how its jobs are doing."_s);
    co_return {};
}

QCoro::Task<QList<GeneratedOutput>> RetiredProvider::generateImage(GenerationRun)
{
    // Whatever was asked for, this is why it is refused.
    GenerationRequest request;
    request.provider = ProviderID::openAI;
    request.validateResumed();
    co_return {};
}

QCoro::Task<CancelOutcome> RetiredProvider::cancelJob(RemoteHandle, QString)
{
    throw PeloraError(u"This provider does not support remote cancellation."_s);
    co_return {};
}

ProviderRegistry::ProviderRegistry()
{
    add(ProviderID::openAI, std::make_unique<RetiredProvider>());
}

void ProviderRegistry::add(ProviderID id, std::unique_ptr<GenerationProvider> provider)
{
    m_providers[id] = std::move(provider);
}

GenerationProvider &ProviderRegistry::provider(ProviderID id) const
{
    const auto found = m_providers.find(id);
    if (found == m_providers.end())
        throw PeloraError(rawText(id) + u" isn’t available."_s);
    return *found->second;
}
