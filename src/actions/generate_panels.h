#pragma once

#include "actions/generate_orders.h"

class Assistant;
class Composer;
class Payment;

// The panels in which one item is edited, animated, varied or continued, for the inspector and the item's menu.
class GeneratePanels : public QObject {
    Q_OBJECT

public:
    GeneratePanels(const Shell &shell, Payment &payment, Assistant &assistant, Composer &composer, Jobs &jobs, Marking &marking,
        PanelDrafts &drafts, const GenerateOrders::LastFrame &lastFrame);

private:
    GenerateOrders m_orders;
};
