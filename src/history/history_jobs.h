#pragma once

#include "gallery/gallery_rows.h"
#include "library/library.h"
#include "model/request.h"

class FalCatalog;

// What History needs of a job's request.
struct JobFacts {
    std::optional<ProviderID> provider; // none when the request can't be read
    QString model;
    QString prompt;
};

// All jobs of a library, newest first, and the texts in which a search looks for them. No request is read twice, and few are
// read at all: the records of a job's outputs tell the same.
class HistoryJobs {
public:
    explicit HistoryJobs(std::shared_ptr<Library> library);

    const std::shared_ptr<Library> &library() const { return m_library; }
    JobFacts facts(const GenerationJob &job);

    // Reads the texts of some more jobs, for a few milliseconds. Returns whether all are ready to be searched.
    bool prepare();
    void follow(const Changes &changes);

    bool isEmpty() const { return m_jobs.empty(); }
    // The jobs in whose texts all words of the query occur, in any order and place.
    std::vector<QUuid> find(const QString &query, const FalCatalog &catalog) const;
    bool finds(const QUuid &id, const QString &query, const FalCatalog &catalog) const; // whether this job is among them

private:
    struct Job {
        QUuid id;
        int number = -1; // of its texts; below 0 until they are read
        int model = 0;
        int outcome = 0; // below 0 while it changes
        bool paidWithCredits = false;
    };
    // A word that is searched for, and where it occurs besides the texts of the jobs.
    struct Word {
        QByteArray text;
        std::vector<bool> models;
        std::vector<bool> outcomes;
        bool credits = false;
        bool ownKey = false;

        bool suits(const Job &job) const { return models[job.model] || (job.paidWithCredits ? credits : ownKey); }
    };
    std::vector<Word> words(const QString &query, const FalCatalog &catalog) const;
    bool hasOutcome(const Job &job, const Word &word) const;
    void readRequest(Job &job);
    void readOutcome(Job &job, const GenerationJob &row);

    const std::shared_ptr<Library> m_library;
    std::vector<Job> m_jobs;
    std::size_t m_next = 0; // the texts of the jobs before it are read
    int m_numbers = 0;
    GalleryTexts m_prompts;
    NumberedTexts m_outcomes; // status, error and detail
    NumberedTexts m_models;
    QHash<QUuid, JobFacts> m_read;
};
