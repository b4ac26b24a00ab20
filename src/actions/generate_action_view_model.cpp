#include "actions/generate_action_view_model.h"

#include "assistant/assistant.h"
#include "assistant/rewrite_texts.h"
#include "base/settings.h"
#include "base/text.h"
#include "composer/composer.h"
#include "shell/alerts.h"
#include "shell/media_item.h"
#include "store/generation_lookups.h"

// Fills the draft with what the panel starts with where the user has left nothing.
static QUuid begun(const GenerateTools &tools, GenerateKind kind, const QUuid &assetID)
{
    const QString panel = rawText(kind);
    const Generation *generation = tools.shell.store.tables().generationIndex.first(assetID);
    GenerateChoices choices(tools.drafts.get(panel, assetID));
    if (choices.model.isEmpty())
        choices.model = tools.shell.settings.get<QString>(modelKey(kind)).value_or(QString());
    if (kind == GenerateKind::variation && choices.text.isEmpty() && generation)
        choices.text = GenerateChoices::descriptionOf(generation->prompt, detailsOf(tools.shell.store, generation));
    if (kind == GenerateKind::edit)
        choices.followNotes(tools.marking.boxes(assetID));
    tools.drafts.keep(panel, assetID, choices.draft());
    return assetID;
}

GenerateActionViewModel::GenerateActionViewModel(const GenerateTools &tools, GenerateKind kind, const QUuid &assetID)
    : m_tools(tools)
    , m_draft(tools.drafts, kind, begun(tools, kind, assetID))
{
    m_rewrites.begin(m_draft.choices().improvements);
    connect(&m_draft, &GenerateDraft::textChanged, this, &GenerateActionViewModel::changed);
    connect(&m_model, &GenerateModelViewModel::changed, this, &GenerateActionViewModel::update); // it follows the draft
    connect(&m_price, &PayingWithViewModel::changed, this, &GenerateActionViewModel::changed);
    connect(&tools.marking, &Marking::changed, this, &GenerateActionViewModel::update);
    connect(&tools.assistant.falAssistant(), &FalAssistant::progressChanged, this, &GenerateActionViewModel::changed);
    connect(&tools.orders, &GenerateOrders::waitingChanged, this, &GenerateActionViewModel::changed);
    connect(&tools.orders, &GenerateOrders::placed, this, [this](const GenerateOrder &order) {
        if (order.kind == m_draft.kind && order.itemID == m_draft.itemID && order.text == text())
            close();
    });
    connect(this, &ViewModel::errorChanged, this, &GenerateActionViewModel::changed);
    connect(this, &ViewModel::busyChanged, this, [this] {
        m_improving = m_improving && busy();
        Q_EMIT changed();
    });
    update();
}

std::optional<GenerationRequest> GenerateActionViewModel::request() const
{
    const Asset *asset = this->asset();
    if (!asset || !m_model.model())
        return std::nullopt;
    return m_draft.choices().request(
        m_draft.kind, *asset, *m_model.model(), m_tools.marking.boxes(asset->id), m_tools.payment.billing().creditsChosen());
}

void GenerateActionViewModel::update()
{
    Purchase purchase;
    if (auto request = this->request()) {
        try { // of a marked image a piece may be sent
            request->markupPiece = request->pieceFor(*m_model.model(), QSize(int(asset()->width), int(asset()->height)));
        } catch (const PeloraError &) {
            // Why it can't be ordered is said when the user tries to.
        }
        purchase = {.model = request->model, .count = request->count, .requests = {*request}};
    }
    m_price.setPurchase(purchase);
    if (!m_model.isReading() && std::exchange(m_leaving, false) && m_model.model())
        openInComposer();
}

void GenerateActionViewModel::type(const QString &text)
{
    if (text != this->text())
        write(text);
}

void GenerateActionViewModel::write(const QString &text)
{
    m_rewrites.follow(text);
    m_draft.change([&](GenerateChoices &choices) {
        choices.text = text;
        choices.improvements = m_rewrites.list();
    });
}

QString GenerateActionViewModel::improveTitle() const
{
    return m_improving ? m_tools.assistant.workingTitle() : u"Improve with AI"_s;
}

QString GenerateActionViewModel::improveTip() const
{
    const QString kept = continues() ? u"clip"_s : u"image"_s;
    const QString price = m_tools.assistant.falAssistant().priceText(1);
    return (u"Rewrites what you typed into a fuller direction, keeping to this %1. "_s.arg(kept) + price).trimmed();
}

static PromptSource::Kind sourceOf(GenerateKind kind)
{
    if (kind == GenerateKind::animate)
        return PromptSource::animate;
    return kind == GenerateKind::extend ? PromptSource::extend : PromptSource::edit;
}

void GenerateActionViewModel::improve()
{
    const Asset *asset = this->asset();
    if (!isImprovable() || !asset)
        return;
    const Generation *generation = m_tools.shell.store.tables().generationIndex.first(asset->id);
    const QString rules = varies()
        ? rulesForNew(false)
        : PromptSource{sourceOf(m_draft.kind), generation ? std::optional(generation->prompt) : std::nullopt}.rules();
    m_improving = true;
    run(m_tools.assistant.rewrite(text().trimmed(), rules, {}, asset->projectID),
        [this](const Rewrite &rewrite) { accept(rewrite); });
}

void GenerateActionViewModel::accept(const Rewrite &rewrite)
{
    if (text().trimmed() != rewrite.improvement.from)
        return; // what was typed meanwhile counts
    rewrite.requireNames();
    m_rewrites.add(rewrite);
    write(rewrite.text);
}

void GenerateActionViewModel::undoImprove()
{
    if (const std::optional<QString> before = m_rewrites.before(text()))
        write(*before);
}

QUrl GenerateActionViewModel::picture() const
{
    const MediaItem item = MediaItem::of(m_tools.shell, m_draft.itemID);
    return item.thumbnail.isEmpty() ? item.url : item.thumbnail;
}

double GenerateActionViewModel::aspect() const
{
    const QSizeF pixels = MediaItem::of(m_tools.shell, m_draft.itemID).pixels;
    return pixels.isEmpty() ? 0 : pixels.width() / pixels.height();
}

QString GenerateActionViewModel::marked() const
{
    const qsizetype count = boxes().size();
    return count == 0 ? u"Change one part only?"_s : counted(count, u"area"_s) + u" marked"_s;
}

void GenerateActionViewModel::setConfined(bool confined)
{
    m_draft.change([&](GenerateChoices &choices) { choices.confine = confined; });
}

void GenerateActionViewModel::markAreas()
{
    close();
    m_tools.marking.begin(m_draft.itemID);
}

bool GenerateActionViewModel::isReady() const
{
    const bool hasPrompt = varies() || m_draft.choices().hasText(); // how different a variation should be is one
    return m_model.model() && !isRunning() && (hasPrompt || !m_model.model()->option().needsPrompt) && m_price.canPay();
}

void GenerateActionViewModel::generate()
{
    const std::optional<GenerationRequest> request = this->request();
    if (isClosed() || !isReady() || !request || m_tools.shell.alerts.asking())
        return;
    const GenerateOrder order{m_draft.kind, m_draft.itemID, *request, m_tools.orders.terms(*request), text()};
    const Spending &spending = m_tools.payment.spending();
    spending.confirm(this, spending.cost({*request}), {.answer = button()}, [=, this] { run(m_tools.orders.place(order)); });
}

// The prompt bar goes on with all that is chosen here.
void GenerateActionViewModel::openInComposer()
{
    m_leaving = m_model.isReading(); // goes on once the prompt bar can have that model
    if (m_leaving)
        return;
    const std::optional<GenerationRequest> request = this->request();
    const QList<MarkupBox> boxes = this->boxes();
    const GenerateChoices choices = m_draft.choices();
    ComposerState &composer = m_tools.composer.state();
    if (request)
        composer.models().chooseOnly({.model = m_model.model()->option()});
    const bool edits = m_draft.kind == GenerateKind::edit;
    m_tools.composer.workFromItem().compose(
        m_draft.itemID, edits ? RelationshipType::editedFrom : info().relationship, choices.text.trimmed());
    if (request) {
        composer.setImprovements(choices.improvements);
        composer.edit([&](GenerationRequest &next) {
            next.options = request->options;
            next.size = request->size;
            next.shapeChosen = request->shapeChosen;
            next.count = request->count;
            next.confineToMarks = request->confineToMarks;
        });
        composer.fitOutputSettings();
    }
    if (edits) {
        composer.setMarkup(boxes, m_draft.itemID);
        m_tools.marking.setBoxes(m_draft.itemID, {});
    }
    close();
}
