#include "composer/composer.h"
#include "jobs/studio.h"
#include "shell/app_bus.h"
#include "store/store_test.h"
#include "ui/view_test.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QSignalSpy>

namespace {

const QString field = u"Ask Pelora or describe what you want to create"_s;

class PromptFieldTest : public ViewTest {
protected:
    PromptFieldTest()
        : ViewTest(&composer)
    {
        show("PromptField { id: field; y: 200; width: 500; composer: window.notes as Composer; focus: true }\n"
             "PeloraButton { text: 'Elsewhere'; focusPolicy: Qt.StrongFocus }",
            "import Pelora.Composer");
        text = &hand().item(field);
        text->forceActiveFocus();
    }
    ~PromptFieldTest() override { window.reset(); }

    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) const { hand().key(key, modifiers); }
    void type(const char *typed) const { hand().type(QString::fromLatin1(typed)); }
    // As an input method does.
    void compose(const QString &preedit, const QString &commit = {}) const
    {
        QInputMethodEvent event(preedit, {});
        event.setCommitString(commit);
        QCoreApplication::sendEvent(text, &event);
    }
    QQuickItem *editor() const
    {
        QQuickItem *item = text;
        while (item->metaObject()->indexOfSignal("submitted()") < 0)
            item = item->parentItem();
        return item;
    }
    std::string written() const { return state.text().toStdString(); }

    const WorkspaceFolder folder;
    Studio studio{folder.path(), {}, {}};
    Gallery gallery{studio.services.shell, studio.payment.billing(), studio.jobs};
    Assistant assistant{studio.services.shell, studio.payment};
    Composer composer{studio.services.shell, studio.payment, assistant, gallery, studio.jobs};
    ComposerState &state = composer.state();
    QQuickItem *text = nullptr;
};

} // namespace

TEST_F(PromptFieldTest, ReturnSubmitsOnceWhateverIsHeldDown)
{
    const QSignalSpy submitted(editor(), SIGNAL(submitted()));
    type("A fox");
    key(Qt::Key_Return, Qt::ShiftModifier);
    type("asleep");
    EXPECT_EQ(written(), "A fox\nasleep");
    EXPECT_EQ(submitted.count(), 0);

    compose(u"か"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(submitted.count(), 0) << "Return is the input method's";
    compose({}, u"下"_s);
    QInputMethodEvent cursor({}, {{QInputMethodEvent::Cursor, 0, 1}}); // of nothing, as mozc leaves it
    QCoreApplication::sendEvent(text, &cursor);
    const std::string whole = written();
    EXPECT_TRUE(whole.ends_with("下")) << whole;

    for (const bool repeated : {false, true, true}) {
        QKeyEvent press(QEvent::KeyPress, Qt::Key_Return, {}, u"\r"_s, repeated);
        QCoreApplication::sendEvent(window.get(), &press);
    }
    EXPECT_EQ(submitted.count(), 1);
    EXPECT_EQ(written(), whole);
}

// Elsewhere the next prompt would lose its first accent, or what an input method makes of its first letters.
TEST_F(PromptFieldTest, KeepsTheKeyboardAfterAnOrder)
{
    QQuickItem &page = hand().item(u"Elsewhere"_s);
    QObject::connect(&studio.services.shell.bus, &AppBus::promptLeft, &page, [&page] { page.forceActiveFocus(); });
    const auto order = [this] {
        state.setText({});
        Q_EMIT composer.submit()->carriedOut();
        EXPECT_TRUE(text->hasActiveFocus());
    };
    order();
    key(Qt::Key_Return); // pressed twice by habit
    compose({}, u"é"_s); // by a dead key, which shows nothing before
    key(Qt::Key_Space);
    key(Qt::Key_Left);
    type("t");
    EXPECT_EQ(written(), "ét ");
    order();
    compose(u"글"_s);
    key(Qt::Key_Space);
    EXPECT_TRUE(text->hasActiveFocus()) << "the key is the input method's";
    compose({}, u"글"_s);

    for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Space, Qt::Key_Delete}) {
        order();
        this->key(key);
        EXPECT_TRUE(page.hasActiveFocus()) << key;
        EXPECT_EQ(written(), "");
        text->forceActiveFocus();
        this->key(key);
        EXPECT_TRUE(text->hasActiveFocus()) << "who comes back there means the text: " << key;
    }
}

TEST_F(PromptFieldTest, AClickBesideTheTextThatSlipsSelectsNothing)
{
    type("iiiiiiiiiiiiiiiiiiii");
    const QPoint above = text->mapToScene({0, -3}).toPoint();
    const auto drag = [&](int from, int to) {
        QTest::mousePress(window.get(), Qt::LeftButton, {}, above + QPoint(from, 0));
        QTest::mouseMove(window.get(), above + QPoint(to, 0));
        QTest::mouseRelease(window.get(), Qt::LeftButton, {}, above + QPoint(to, 0));
        return text->property("selectedText").toString().size();
    };
    for (int x = 5; x < 15; ++x)
        EXPECT_EQ(drag(x, x + 2), 0) << x;
    EXPECT_GT(drag(5, 40), 3);
}

TEST_F(PromptFieldTest, KeepsEveryCharacter)
{
    QString large;
    for (int i = 0; large.size() < 100'000; ++i)
        large += u"Line %1 of a\u00a0script, “naïve” 🦊\t@x\n"_s.arg(i);
    QGuiApplication::clipboard()->setText(large);
    key(Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(state.text(), large);
    type("end");
    EXPECT_EQ(state.text(), large + u"end"_s);
    EXPECT_EQ(text->property("cursorPosition").toInt(), state.text().size());
    key(Qt::Key_Z, Qt::ControlModifier);
    key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(written(), "");
}

TEST_F(PromptFieldTest, UndoTakesBackWhatOthersHaveWritten)
{
    type("put @Reference1 in a forest");
    key(Qt::Key_Left);
    state.setText(u"put @Castle in a forest"_s);
    type("-");
    EXPECT_EQ(written(), "put @Castle in a fores-t") << "the cursor stays where it was";
    key(Qt::Key_Z, Qt::ControlModifier);
    key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(written(), "put @Reference1 in a forest");
    key(Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(written(), "put @Castle in a forest");

    waited(studio.store.openWorkspace(folder.filePath(u"Pelora"_s)));
    EXPECT_EQ(written(), "");
    key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(written(), "") << "another workspace gets nothing of it";
}

TEST_F(PromptFieldTest, TheMenuOfReferencesLeavesTheKeyboardToTheText)
{
    const QString first = u"1 · @Hero — Character"_s, second = u"2 · @Logo2"_s;
    const QUuid hero = QUuid::createUuid(), logo = QUuid::createUuid();
    state.edit([&](GenerationRequest &request) {
        request.referenceIDs = {hero, logo};
        request.referenceBindings = {
            {.assetID = hero, .label = u"Hero"_s, .role = u"Character"_s}, {.assetID = logo, .label = u"Logo 2"_s}};
    });
    const QSignalSpy submitted(editor(), SIGNAL(submitted()));
    type("put @");
    hand().item(first);
    type("me on it, @");
    EXPECT_EQ(written(), "put @me on it, @");
    key(Qt::Key_Down);
    key(Qt::Key_Down); // there is no further one
    key(Qt::Key_Return);
    EXPECT_EQ(written(), "put @me on it, @Logo2 ");
    EXPECT_FALSE(hand().shows(second));
    EXPECT_TRUE(text->hasActiveFocus());

    key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(written(), "put @me on it, @");
    hand().click(first);
    EXPECT_EQ(written(), "put @me on it, @Hero ");
    EXPECT_TRUE(text->hasActiveFocus());

    type("@");
    hand().item(first);
    key(Qt::Key_Escape);
    EXPECT_FALSE(hand().shows(first));
    key(Qt::Key_Left);
    key(Qt::Key_Right);
    EXPECT_FALSE(hand().shows(first));
    EXPECT_EQ(written(), "put @me on it, @Hero @");
    EXPECT_EQ(submitted.count(), 0);

    key(Qt::Key_Backspace);
    type("@");
    hand().click(u"Elsewhere"_s);
    EXPECT_FALSE(hand().shows(first));

    // References mean nothing to a command.
    state.setMode(ComposerMode::command);
    text->forceActiveFocus();
    type(" @");
    hand().item(u"No references yet. Attach an image with the Reference button, or save one to reuse it here."_s);
}

TEST_F(PromptFieldTest, AMentionIsNoTyping)
{
    composer.prompt()->offerSaved([] { return QList<SavedReferenceSuggestion>{{.handle = u"Anna"_s, .count = 1}}; },
        [this](const QUuid &) {
            state.report(u"Attached"_s);
            return u"Anna"_s;
        });
    state.noteTime = std::chrono::hours(1);
    type("put @");
    key(Qt::Key_Return);
    EXPECT_EQ(written(), "put @Anna ");
    EXPECT_EQ(state.message(), u"Attached"_s);
    type("here");
    EXPECT_FALSE(state.message());
    key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(written(), "put @Anna ");
    key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(written(), "put @");
}

TEST_F(PromptFieldTest, TabLeavesIt)
{
    type("A fox");
    key(Qt::Key_Tab);
    EXPECT_FALSE(text->hasActiveFocus());
    EXPECT_EQ(written(), "A fox");
    studio.services.commands.press(u"Ctrl+L"_s);
    EXPECT_FALSE(text->hasActiveFocus()) << "there is no workspace";
    state.focus();
    EXPECT_TRUE(text->hasActiveFocus());
}

TEST_F(PromptFieldTest, WritingOnClearsTheMessage)
{
    state.reportError(u"It failed."_s);
    state.setText({});
    EXPECT_TRUE(state.message());
    type(" ");
    EXPECT_FALSE(state.message());
}
