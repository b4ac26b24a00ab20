/*
 * Runs the panel in which angles and a model are picked for a shot set. Each change goes through
 * update(), which saves the draft, refreshes the angle boxes and prices the purchase. generate()
 * hands the same angles and model to ShotSets, and on success closes the panel and opens the
 * contact sheet of the new comparison. The draft must be read before the first update(), which
 * would overwrite it with the defaults.
 */
#include "actions/shot_set_view_model.h"

#include "actions/shot_sets.h"
#include "base/text.h"
#include "providers/fal_catalog.h"
#include "store/workspace_state.h"
#include "ui/edit_focus.h"

static const auto panel = u"shotSet"_s;

ShotSetViewModel::ShotSetViewModel(
    const Shell &shell, Payment &payment, ShotSets &sets, PanelDrafts &drafts, const QUuid &assetID)
    : m_shell(shell)
    , m_payment(payment)
    , m_sets(sets)
    , m_drafts(drafts)
    , m_assetID(assetID)
{
    const PanelDrafts::Draft draft = drafts.get(panel, assetID);
    // Tells a first opening, which keeps the four default angles, from one where all were
    // unticked: that draft has the key with an empty text, and gives an empty set.
    if (draft.contains(u"angles"_s)) {
        const QStringList labels = draft.value(u"angles"_s).split(u'\n', Qt::SkipEmptyParts);
        m_chosen = {labels.begin(), labels.end()};
    }
    m_modelKey = draft.value(u"model"_s);
    connect(&shell.catalog, &FalCatalog::changed, this, &ShotSetViewModel::update);
    connect(this, &ViewModel::busyChanged, this, &ShotSetViewModel::changed);
    connect(&m_price, &PayingWithViewModel::changed, this, &ShotSetViewModel::changed);
    update();
    // The camera model may arrive later; the catalog's signal then runs update() and the model
    // joins the choices.
    sets.fetchCameraModel();
}

ShotSetViewModel::~ShotSetViewModel() = default;

std::optional<ComparisonModel> ShotSetViewModel::model() const
{
    const QList<ComparisonModel> models = m_sets.shotSetModels();
    const auto chosen = std::ranges::find(models, m_modelKey, &ComparisonModel::id);
    // A key that is unknown or empty falls back to the first model. m_modelKey isn't changed by
    // that, so the picked model is used again once it is back in the list.
    if (chosen != models.end())
        return *chosen;
    return models.isEmpty() ? std::nullopt : std::optional(models.first());
}

static bool placesCamera(const ComparisonModel &model)
{
    return model.model.id == FalCatalog::cameraTool().id;
}

static QString titleOf(const ComparisonModel &model)
{
    return model.model.name + (placesCamera(model) ? u" · exact camera angles"_s : QString());
}

QString ShotSetViewModel::modelTitle() const
{
    const std::optional<ComparisonModel> chosen = model();
    return chosen ? chosen->model.name : QString();
}

QString ShotSetViewModel::note() const
{
    const std::optional<ComparisonModel> chosen = model();
    if (!chosen)
        return u"Add a model that edits images, such as one from the Edit tab of the model picker, to make a shot set."_s;
    return placesCamera(*chosen)
        ? u"Places the camera by degrees and distance. Built for this; fine lettering may soften."_s
        : u"An image editor told the angle in words. Holds detail well; may redraw things when the view changes a lot."_s;
}

QString ShotSetViewModel::summary() const
{
    return isEnough() ? u"%1 images"_s.arg(m_chosen.size()) : u"Choose at least two angles."_s;
}

QList<ShotAngle> ShotSetViewModel::ticked() const
{
    // Starts from the full list to get its fixed order, as a QSet has none. The shots are ordered
    // and numbered in this sequence.
    QList<ShotAngle> angles = ShotAngle::all();
    angles.removeIf([this](const ShotAngle &angle) { return !m_chosen.contains(angle.label); });
    return angles;
}

// The next opening starts from what is chosen now, whatever ends this one.
void ShotSetViewModel::update()
{
    QStringList labels = m_chosen.values();
    // The order of a QSet can vary, and the draft is compared as text. Sorted, the same angles
    // give the same draft, and PanelDrafts reports no false change.
    labels.sort();
    m_drafts.keep(panel, m_assetID, {{u"angles"_s, labels.join(u'\n')}, {u"model"_s, m_modelKey}});

    QList<AngleBox> boxes;
    for (const ShotAngle &angle : ShotAngle::all())
        boxes.append({angle.label, capitalized(angle.direction), m_chosen.contains(angle.label)});
    m_angles.set(boxes);

    Purchase purchase;
    // With fewer than two angles or no model the purchase stays empty. If the requests can't be
    // made, the model and the count are still passed on.
    if (const std::optional<ComparisonModel> chosen = model(); chosen && isEnough()) {
        purchase.model = chosen->model.id;
        purchase.count = m_chosen.size();
        try {
            purchase.requests = m_sets.requests(m_assetID, ticked(), *chosen);
        } catch (const PeloraError &) {
            // Why it can't be ordered is said when the user tries to.
        }
    }
    m_price.setPurchase(purchase);
}

void ShotSetViewModel::toggle(const QString &angle)
{
    // remove() returns false if the angle wasn't ticked, and then it is added.
    if (!m_chosen.remove(angle))
        m_chosen.insert(angle);
    update();
}

QList<Choice> ShotSetViewModel::models()
{
    const std::optional<ComparisonModel> chosen = model();
    QList<Choice> choices;
    for (const ComparisonModel &each : m_sets.shotSetModels()) {
        // Copies the key, because the list and the loop's reference are gone when the user picks
        // an entry.
        const auto choose = [this, key = each.id()] {
            m_modelKey = key;
            update();
        };
        choices.append({.title = titleOf(each), .action = choose, .selected = each == chosen});
    }
    return choices;
}

void ShotSetViewModel::generate()
{
    const std::optional<ComparisonModel> chosen = model();
    // Checked again here, since the state can change between showing the button and the call.
    if (isClosed() || !chosen || !isReady())
        return;
    // The callback gets the id shared by all shots of the set, which is what the contact sheet is
    // opened with.
    run(m_sets.enqueueShotSet(m_assetID, ticked(), *chosen), [this](const QUuid &comparisonID) {
        close();
        openLate([&] { m_shell.state.openContactSheet({ContactSheetSource::batch, {comparisonID}}); });
    });
}
