/*
 * Shows a single detail row in a narrow window and checks by its geometry that label and value
 * don't overlap.
 */
#include "inspector/detail_line.h"
#include "ui/view_test.h"

#include <QQmlPropertyMap>

namespace {

class DetailRows : public ViewTest {
protected:
    DetailRows()
        : ViewTest(&facts)
    {
    }
    // The window reads the facts and would outlive them if left to the base class, whose members
    // are destroyed later.
    ~DetailRows() override { window.reset(); }

    QQmlPropertyMap facts;
};

} // namespace

TEST_F(DetailRows, ALongLabelStaysBesideItsValue)
{
    facts.insert(u"fact"_s, QVariant::fromValue(DetailLine{u"Enable Prompt Expansion"_s, u"Yes"_s, {}}));
    show("DetailRow { width: 260; row: window.notes.fact }", "import Pelora.Inspector");
    const QQuickItem &label = hand().item(u"Enable Prompt Expansion"_s);
    const QQuickItem &value = hand().item(u"Yes"_s);
    EXPECT_LE(label.x() + label.property("contentWidth").toReal(), value.x());
}
