#pragma once

#include "history/history_jobs.h"
#include "jobs/job_offers.h"

#include <QUrl>
#include <QtQml/qqmlregistration.h>

class BillingState;
class LibraryStore;

// An output of a job.
struct HistoryOutput {
    Q_GADGET
    QML_VALUE_TYPE(historyOutput)
    Q_PROPERTY(QVariant id READ variantID) // QML knows no UUID
    Q_PROPERTY(QString tip MEMBER tip)
    Q_PROPERTY(QString type MEMBER type)
    Q_PROPERTY(QUrl thumbnail MEMBER thumbnail)

public:
    QUuid id;
    QString tip;
    QString type; // "image", "video" or "audio"
    QUrl thumbnail;
    QVariant variantID() const { return id; }
    bool operator==(const HistoryOutput &) const = default;
};

// A job as History tells it.
struct HistoryEntry {
    Q_GADGET
    QML_VALUE_TYPE(historyEntry)
    Q_PROPERTY(QVariant id READ variantID)
    Q_PROPERTY(QString spoken MEMBER spoken)
    Q_PROPERTY(QString date MEMBER date)
    Q_PROPERTY(QString status MEMBER status)
    Q_PROPERTY(bool active MEMBER active)
    Q_PROPERTY(bool failed MEMBER failed)
    Q_PROPERTY(QString model MEMBER model)
    Q_PROPERTY(QString modelID MEMBER modelID)
    Q_PROPERTY(QString prompt MEMBER prompt)
    Q_PROPERTY(bool hasPrompt MEMBER hasPrompt)
    Q_PROPERTY(QString outcomeTitle MEMBER outcomeTitle)
    Q_PROPERTY(QString outcome MEMBER outcome)
    Q_PROPERTY(bool hasError MEMBER hasError)
    Q_PROPERTY(QString cost MEMBER cost)
    Q_PROPERTY(QString paidWith MEMBER paidWith)
    Q_PROPERTY(QList<HistoryOutput> outputs MEMBER outputs)
    Q_PROPERTY(QString moreOutputs MEMBER moreOutputs)
    Q_PROPERTY(bool compared MEMBER compared)
    Q_PROPERTY(QString retryTitle READ retryTitle)
    Q_PROPERTY(bool kept READ isKept)
    Q_PROPERTY(bool copied MEMBER copied)
    Q_PROPERTY(bool open MEMBER open)
    Q_PROPERTY(QString details MEMBER details)

public:
    QUuid id;
    QString spoken; // to introduce it to those who hear it
    QString date;
    QString status;
    bool active = false;
    bool failed = false;
    QString model;
    QString modelID;
    QString prompt; // or why there is none
    bool hasPrompt = false;
    QString outcomeTitle;
    QString outcome; // the error, or else the latest progress or the result
    bool hasError = false;
    QString cost;
    QString paidWith;
    QList<HistoryOutput> outputs; // the first four
    QString moreOutputs;          // "+2"
    bool compared = false;        // it belongs to a comparison that can be opened
    JobOffer offer = JobOffer::none;
    bool copied = false; // its prompt has just been copied
    bool open = false;   // its request is shown in full
    QString details;     // that request

    // Tells all that the library knows; the last three belong to the view.
    HistoryEntry() = default;
    HistoryEntry(const LibraryStore &store, const GenerationJob &job, const JobFacts &facts, JobOffer offer,
        const FalCatalog &catalog, bool ownKeyAllowed);

    QVariant variantID() const { return id; }
    QString retryTitle() const { return titleOf(offer); }
    bool isKept() const { return offer == JobOffer::save; }
};
