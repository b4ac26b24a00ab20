#pragma once

#include "base/json.h"
#include "base/settings.h"
#include "model/built_in_models.h"
#include "providers/fal_catalog.h"
#include "providers/fal_pricing.h"
#include "providers/fal_provider.h"
#include "support/queue_provider.h"
#include "support/waited.h"

// What a job keeps on disk between runs.
struct Kept {
    bool submitting = false;
    std::optional<RemoteHandle> handle;
    bool operator==(const Kept &) const = default;
};
template<>
inline constexpr auto describe<Kept> = table("Kept", field("submitting", &Kept::submitting), field("handle", &Kept::handle));

// Runs one job as the application does, in small: every update is on disk before the run goes on, and what the disk holds
// decides how the next run begins.
class Runner {
public:
    Runner(const ProviderHosts &hosts, const QString &workspace)
        : m_workspace(workspace, true)
        , m_settings(workspace + u"/settings"_s)
        , m_pricing(m_settings)
        , catalog(m_settings)
        , provider({&m_http, hosts}, catalog, m_pricing, std::chrono::milliseconds(1))
        , results(m_workspace, QUuid(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11))
    {
        // An added model that takes images, and one to end with.
        FalModel animate = builtIn().fluxSchnell;
        animate.id = u"somebody/animate"_s;
        animate.imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, true};
        animate.endImageField = u"end_image_url"_s;
        catalog.add(animate);
        if (m_workspace.exists(m_file))
            kept = decodeJson<Kept>(m_workspace.read(m_file));
    }

    QList<GeneratedOutput> run(const GenerationRequest &request, const QStringList &references, std::stop_token stop = {})
    {
        if (const auto waiting = results.load())
            return *waiting;
        if (kept.submitting && !kept.handle)
            throw SubmissionUnclear();
        GenerationRun run{
            .request = request, .key = QueueProvider::key(), .resume = kept.handle, .results = results, .stop = stop};
        run.update = [this](const ProviderUpdate &update) { return store(update); };
        for (const QString &reference : references)
            run.references.append({reference});
        try {
            return waited(provider.generateImage(run));
        } catch (const SubmissionUnclear &) {
            throw;
        } catch (...) {
            keep({false, kept.handle});
            throw;
        }
    }

    std::function<void(const ProviderUpdate &)> beforeStoring = [](const ProviderUpdate &) {};
    std::function<void()> afterStoring = [] {};
    QList<ProviderUpdate> updates;
    Kept kept;

private:
    QCoro::Task<> store(ProviderUpdate update)
    {
        updates.append(update);
        beforeStoring(update);
        Kept next = kept;
        next.submitting |= update.submitting;
        if (update.handle)
            next.handle = update.handle;
        keep(next);
        afterStoring();
        co_return;
    }

    void keep(const Kept &next)
    {
        if (next != kept)
            m_workspace.write(m_file, encodeJson(next));
        kept = next;
    }

    const QString m_file = u"job.json"_s;
    const Folder m_workspace;
    Settings m_settings;
    HttpSession m_http;
    FalPricing m_pricing;

public:
    FalCatalog catalog;
    FalProvider provider;
    const ResultRecovery results;
};
