#pragma once

#include "assistant/rewrite.h"
#include "composer/reference_names.h"
#include "model/saved_composer.h"
#include "picker/chosen_models.h"
#include "ui/choice.h"
#include "ui/view_model.h"

#include <QObject>

#include <chrono>
#include <functional>

enum class ComposerMode { generation, command };
template<>
inline constexpr auto rawValues<ComposerMode> = std::to_array<const char *>({"Generate", "Command"});

// What the prompt bar of the window holds: the text, the models that it goes to, the template of the next request, and the line
// that tells how the last one went. Other features fill the bar here. Nobody hears of a value that stays the same.
class ComposerState : public QObject {
    Q_OBJECT

public:
    explicit ComposerState(const FalCatalog &catalog);

    ChosenModels &models() { return m_models; }
    const ChosenModels &models() const { return m_models; }

    ComposerMode mode() const { return m_mode; }
    void setMode(ComposerMode mode);

    const QString &text() const { return m_text; }
    void setText(const QString &text);         // replaces the text, also in the prompt field
    void updateLiveDraft(const QString &text); // the prompt field tells what it holds now
    void beginPrompt(const QString &text);     // another prompt takes the place of this one and of its rewrites
    bool hasPrompt() const { return !QStringView(m_text).trimmed().isEmpty(); }

    // What the text was before each of its rewrites. They belong to the text and go with it.
    const QList<PromptImprovement> &improvements() const { return m_rewrites.list(); }
    void setImprovements(const QList<PromptImprovement> &improvements);
    void takeRewrite(const Rewrite &rewrite);
    std::optional<QString> beforeRewrite() const { return m_rewrites.before(m_text); } // while the text is the last rewrite

    // The template of the next request. References that come get their names here, and what belongs to references that have left
    // goes with them.
    const GenerationRequest &request() const { return m_request; }
    void setRequest(const GenerationRequest &request);
    template<class Change>
    void edit(Change change)
    {
        GenerationRequest request = m_request;
        change(request);
        setRequest(request);
    }

    // Images are on their way into the request, which isn't sent until they are there. Whoever brings them gives up when somebody
    // else ends that.
    bool importingReferences() const { return m_importingReferences; }
    void setImportingReferences(bool importing);

    // Leaves out the references that can't be used any more, with all that belongs to them. The status line says so until
    // something else is said, since the next request would be paid without them.
    void loseReferences(const std::function<bool(const QUuid &assetID)> &usable);
    static QString leftOut(qsizetype references); // what it says then

    const std::optional<QUuid> &markupAssetID() const { return m_markupAssetID; } // the image on which the marks were drawn
    // Areas of an image that the next request should change. A blank prompt is filled with their notes. Whether nothing else may
    // change, which the request says, is forgotten with the marks.
    void setMarkup(const QList<MarkupBox> &boxes, const QUuid &assetID);

    const std::optional<QUuid> &projectID() const { return m_projectID; } // where results go; none: to the Inbox
    void setProjectID(const std::optional<QUuid> &projectID);

    const QString &seedText() const { return m_seedText; } // as typed; read when the request is sent
    void setSeedText(const QString &text);

    // The start of a new prompt; project and mode stay.
    void reset();
    bool isUntouched() const;
    // Brings the template within what the chosen models accept. Needed only after setRequest(): choosing a model does it.
    void fitOutputSettings();

    // Names of references. A prompt's mentions follow every change of a name.
    void synchronizeReferenceNames();
    void renameReference(const QUuid &assetID, const QString &label, const std::optional<QString> &role); // throws PeloraError

    SavedComposer saved() const;
    // Takes up a prompt that was left unfinished, but for what has gone since. False, and nothing is changed, if it can't be
    // read.
    bool restore(const SavedComposer &form, const std::function<bool(const QUuid &assetID)> &usable,
        const std::function<bool(const QUuid &projectID)> &project);

    // The status line
    const std::optional<QString> &message() const { return m_message; }
    bool isError() const { return m_isError; }
    void report(const QString &text);      // goes by itself after a while
    void reportError(const QString &text); // stays until something else is said
    void reportErrorsOf(ViewModel &owner); // each of them stays until its owner takes it back
    void dismissMessage();
    const QList<Choice> &repairs() const { return m_repairs; }
    void offerRepairs(const QList<Choice> &repairs); // buttons beside the message, for as long as it stands
    std::chrono::milliseconds noteTime{5000};

    void focus() { Q_EMIT focusAsked(); } // gives the keyboard to the prompt field

Q_SIGNALS:
    void textChanged();  // by typing, too
    void textReplaced(); // by anyone but the prompt field
    void modeChanged();
    void requestChanged();
    void importingReferencesChanged();
    void projectChanged();
    void seedChanged();
    void improvementsChanged();
    void messageChanged();
    void repairsChanged();
    void focusAsked();

private:
    void say(const QString &text, bool isError);
    void storeText(const QString &text);
    void nameReferences();
    ReferenceNames referenceNames() const;
    void setReferenceNames(const ReferenceNames &names);

    ChosenModels m_models;
    ComposerMode m_mode = ComposerMode::generation;
    QString m_text;
    Rewrites m_rewrites;
    GenerationRequest m_request;
    bool m_importingReferences = false;
    std::optional<QUuid> m_markupAssetID;
    std::optional<QUuid> m_projectID;
    QString m_seedText;
    std::optional<QString> m_message;
    QList<Choice> m_repairs;
    bool m_isError = false;
};
