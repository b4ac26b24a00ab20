#include "actions/cut_out_view_model.h"

static const auto panel = u"cutOut"_s;

CutOutViewModel::CutOutViewModel(Payment &payment, JobOrders &orders, PanelDrafts &drafts, const QUuid &itemID)
    : ToolPanel(payment, orders, FalCatalog::cutOutTools(), itemID)
    , m_drafts(drafts)
{
    const PanelDrafts::Draft draft = drafts.get(panel, itemID);
    m_keep = draft.value(u"keep"_s);
    m_automaticTool = draft.value(u"tool"_s, toolID());
    setToolID(draft.value(u"byDescription"_s) == u"true" ? FalCatalog::describedCutOut().id : m_automaticTool);
    update();
}

bool CutOutViewModel::readsText() const
{
    return toolID() == FalCatalog::describedCutOut().id;
}

QString CutOutViewModel::hint() const
{
    if (readsText())
        return hasText() ? u"Only what you describe is kept."_s : u"Say what to keep, and SAM 3 keeps only that."_s;
    return hasText()
        ? u"This tool decides for itself and does not read the description. Choose SAM 3 to use it."_s
        : u"Leave empty to let the tool decide. Automatic tools keep whatever stands out, which can include more than one "
          "subject."_s;
}

void CutOutViewModel::setKeep(const QString &keep)
{
    const bool had = hasText();
    m_keep = keep;
    if (hasText() != had)
        setToolID(had ? m_automaticTool : FalCatalog::describedCutOut().id);
    update();
}

void CutOutViewModel::choose(const QString &toolID)
{
    setToolID(toolID);
    if (!readsText())
        m_automaticTool = toolID;
    update();
    if (readsText())
        Q_EMIT textAsked();
}

void CutOutViewModel::runCutOut()
{
    order(RelationshipType::editedFrom, readsText() ? m_keep : QString(), {});
}

void CutOutViewModel::update()
{
    m_drafts.keep(panel, m_itemID,
        {{u"keep"_s, m_keep}, {u"tool"_s, m_automaticTool}, {u"byDescription"_s, readsText() ? u"true"_s : u"false"_s}});
    payingWith()->setPurchase({.model = toolID()});
}
