/*
 * Presents the saved review of one image and starts a new one on request. It keeps no copy of the
 * review: the getters read the store's analyses and the state of ImageReviews each time, and a
 * change in either is passed on as changed(). The two ways to act on a review close the panel and
 * send a signal over the bus.
 */
#include "assistant/analyze_view_model.h"

#include "assistant/image_reviews.h"
#include "shell/app_bus.h"
#include "store/library_store.h"

AnalyzeViewModel::AnalyzeViewModel(const Shell &shell, ImageReviews &reviews, const QUuid &assetID)
    : m_shell(shell)
    , m_reviews(reviews)
    , m_assetID(assetID)
{
    connect(&reviews, &ImageReviews::changed, this, &AnalyzeViewModel::changed);
    connect(&shell.store.analyses(), &SideFileOwner::changed, this, &AnalyzeViewModel::changed);
}

bool AnalyzeViewModel::isReviewed() const
{
    return m_shell.store.analyses().entries.contains(m_assetID);
}

bool AnalyzeViewModel::isRunning() const
{
    return m_reviews.isRunning(m_assetID);
}

Critique AnalyzeViewModel::critique() const
{
    // Without a saved review this is an empty Critique, so the getters built on it need no check
    // of their own.
    return m_shell.store.analyses().entries.value(m_assetID).critique;
}

QString AnalyzeViewModel::status() const
{
    // Comes before the saved review, so a repeat that has to wait says so. Once it is running, the
    // date of the old review shows until the new one replaces it.
    if (m_reviews.waits(m_assetID))
        return u"Waiting for earlier requests…"_s;
    if (!isReviewed())
        return isRunning() ? u"Looking…"_s : QString();
    const SavedAnalysis saved = m_shell.store.analyses().entries.value(m_assetID);
    QString text = u"Analyzed "_s + dateText(saved.date, u"yMMMdjm"_s);
    if (saved.critique.costText)
        text += u" · cost "_s + *saved.critique.costText;
    return text;
}

QString AnalyzeViewModel::introduction() const
{
    const auto text =
        u"A language model looks at this image beside its prompt, lists what is wrong, and proposes a targeted edit "
        "or a better prompt. "_s;
    return (text + m_reviews.priceText()).trimmed();
}

QString AnalyzeViewModel::disclosure() const
{
    const Generation *generation = m_shell.store.tables().generationIndex.first(m_assetID);
    // An image without a generation record, or with an empty prompt, is sent alone, and the text
    // says just that.
    const bool hasPrompt = generation && !generation->prompt.isEmpty();
    return u"Sends this image%1 to a language model."_s.arg(hasPrompt ? u" and its prompt"_s : QString());
}

QString AnalyzeViewModel::againTip() const
{
    return (u"Runs a new analysis, which replaces this one. "_s + m_reviews.priceText()).trimmed();
}

void AnalyzeViewModel::analyze()
{
    run(m_reviews.review(m_assetID));
}

void AnalyzeViewModel::fix()
{
    // Read before close(), so that nothing afterwards depends on the panel's review.
    const QString instruction = editInstruction();
    close();
    Q_EMIT m_shell.bus.editAsked(m_assetID, instruction);
}

void AnalyzeViewModel::regenerate()
{
    const QString prompt = improvedPrompt();
    close();
    Q_EMIT m_shell.bus.reuseAsked(m_assetID, prompt);
}
