#pragma once

#include "assistant/assistant.h"
#include "billing/payment.h"
#include "shell/services.h"
#include "store/store_test.h"
#include "storyboards/story_plans.h"
#include "support/queue_provider.h"
#include "support/stand_in_gateway.h"
#include "support/stand_ins.h"

// An open workspace, and a language model that answers what a test has told it to.
struct Planning {
    Planning()
    {
        waited(payment.account().refresh());
        waited(store.openWorkspace(folder.filePath(u"Pelora"_s)));
    }

    void saveReference(
        const QString &name, int images, const std::optional<QUuid> &projectID = {}, const QString &kind = u"Generic"_s)
    {
        QList<QUuid> ids;
        for (int i = 0; i < images; ++i) {
            const QString file = u"Inbox/imported/%1.png"_s.arg(uuidText(QUuid::createUuid()));
            // One byte is enough for a file to exist; it is no picture that could be decoded.
            store.library()->workspace().write(file, "x");
            const Asset image(projectID, MediaType::image, file, name, {});
            ids.append(store.library()->edit([&](Edit &edit) { return edit.insert(image)->id; }));
        }
        services.savedReferences.saveReference(
            {.name = name, .kind = kind, .projectID = projectID, .assetIDs = ids, .subject = u"a woman in a green coat"_s});
    }
    // plannedShots(2) gives the title “The Pier” and the shots “Picture 1” with “Motion 1” and
    // “Picture 2” with “Motion 2”; 0 gives an empty list.
    static QString plannedShots(int count)
    {
        QStringList shots;
        for (int number = 1; number <= count; ++number)
            shots.append(uR"({"picture": "Picture %1", "motion": "Motion %1"})"_s.arg(number));
        return uR"({"title": "The Pier", "shots": [%1]})"_s.arg(shots.join(u", "_s));
    }

    // How often the model has worked, for either payer.
    qsizetype purchases() const { return provider.jobs().size() + gateway.operations().size(); }
    const QList<ExtraCharge> &charges() const { return store.extraCharges().entries; }

    QString answer;
    // Reads answer at each call, so a test can change it between plans. It captures this, so a
    // Planning must stay where it was built.
    QueueProvider::Model model = [this](const QString &, const QJsonObject &) { return QList{ModelOutput::answer(answer)}; };
    WorkspaceFolder folder;
    QueueProvider provider{model};
    StandInGateway gateway{model};
    Services services{folder.filePath(u"settings"_s)};
    LibraryStore &store = services.store;
    Payment payment{services.shell, standIns(provider.hosts(), gateway.address())};
    Assistant assistant{services.shell, payment};
    StoryPlans plans{services.shell, payment, assistant};
};

class StoryboardsTest : protected Planning, public testing::Test { };
