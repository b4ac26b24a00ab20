#include "actions/tool_panel.h"

#include "jobs/job_orders.h"

ToolPanel::ToolPanel(Payment &payment, JobOrders &orders, const QList<FalListing> &tools, const QUuid &itemID)
    : m_itemID(itemID)
    , m_orders(orders)
    , m_tools(tools)
    , m_toolID(tools.first().id)
    , m_payingWith(payment)
{
    connect(&m_payingWith, &PayingWithViewModel::changed, this, &ToolPanel::changed);
}

QList<Choice> ToolPanel::tools()
{
    QList<Choice> choices;
    for (const FalListing &tool : m_tools)
        choices.append({.title = tool.name, .action = [this, id = tool.id] { choose(id); }, .detail = tool.summary});
    return choices;
}

int ToolPanel::chosen() const
{
    return int(std::ranges::find(m_tools, m_toolID, &FalListing::id) - m_tools.begin());
}

void ToolPanel::setToolID(const QString &id)
{
    if (std::ranges::find(m_tools, id, &FalListing::id) != m_tools.end())
        m_toolID = id;
}

void ToolPanel::order(RelationshipType relationship, const QString &prompt, const QMap<QString, QString> &options)
{
    if (isClosed() || !isReady())
        return;
    m_orders.runTool(tool(), m_itemID, relationship, prompt, options);
    close();
}
