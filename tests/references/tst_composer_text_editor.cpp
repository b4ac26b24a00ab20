#include "references/edited_text.h"
#include "references/mention_rows.h"
#include "ui/view_test.h"

#include <QFontMetricsF>

namespace {

// A field for the script of a film, say.
class ScriptField : public ViewTest {
protected:
    ScriptField()
        : ViewTest(&mentions)
    {
    }

    void showField()
    {
        show("ComposerTextEditor {\n"
             "  y: 200; width: 500; spoken: 'Script'; mentions: window.notes as Mentions; onTextChanged: window.title = text\n"
             "}",
            "import Pelora.References");
        hand().item(u"Script"_s).forceActiveFocus();
    }

    Mentions mentions;
};

} // namespace

TEST_F(ScriptField, MentionsReferencesOfItsOwn)
{
    mentions.references = [] { return QList<ReferenceBinding>{{.label = u"Hero"_s}, {.label = u"Logo 2"_s}}; };
    showField();
    hand().type(u"On a quay"_s);
    hand().key(Qt::Key_Return);
    hand().type(u"@"_s);
    hand().click(u"2 · @Logo2"_s);
    hand().type(u"shines"_s);
    EXPECT_EQ(window->title(), u"On a quay\n@Logo2 shines"_s);
}

TEST_F(ScriptField, ShowsHowATextBeginsThatNobodyWrites)
{
    showField();
    QQuickItem &area = hand().item(u"Script"_s);
    QQuickItem &view = *area.parentItem()->parentItem();
    const auto place = [&] { return view.property("contentY").toDouble(); };
    area.setFocus(false);
    view.parentItem()->setProperty("text", u"One line of many\n"_s.repeated(20));
    EXPECT_TRUE(hand().settles());
    EXPECT_EQ(place(), 0);
    area.forceActiveFocus();
    EXPECT_GT(place(), 100) << "the cursor is at its end";
}

TEST_F(ScriptField, OffersThousandsOfReferences)
{
    const auto title = [](int i) { return u"@Fox%1 — 1 image"_s.arg(i); };
    int pictures = 0;
    mentions.saved = [&] {
        QList<SavedReferenceSuggestion> saved;
        for (int i = 0; i < 2000; ++i) {
            saved.append(
                {.id = QUuid::createUuid(), .handle = u"Fox%1"_s.arg(i), .kind = u"Generic"_s, .count = 1, .thumbnail = [&] {
                     ++pictures;
                     return QUrl();
                 }});
        }
        return saved;
    };
    mentions.attachSaved = [&](const QUuid &) { return u"Fox"_s; };
    showField();
    hand().type(u"@"_s);
    hand().item(title(0));
    hand().click(u"Global references"_s);
    EXPECT_LT(pictures, 400) << "those of rows out of sight need the disk, too";
    for (int i = 1; i <= 60; ++i)
        hand().key(Qt::Key_Down);
    hand().item(title(60));
    for (int i = 1; i <= 59; ++i)
        hand().key(Qt::Key_Up);
    hand().click(title(2));
    EXPECT_EQ(window->title(), u"@Fox "_s);
}

TEST(EditedText, KnowsWhereAMentionBegins)
{
    EditedText text;
    for (const auto &[written, begins] : {std::pair("@", true), {"a @", true}, {"a\n@", true}, {"(@", true}, {"[@", true},
             {"{@", true}, {"a@", false}, {"1@", false}, {".@", false}, {"@@", false}, {"@a", false}, {"", false}}) {
        text.setText(QString::fromLatin1(written));
        EXPECT_EQ(text.beginsMention(int(text.text().size())), begins) << written;
    }
}

TEST(Mentions, AreGroupsAttachedAndSavedReferences)
{
    const auto titles = [](const Mentions &mentions) {
        QStringList titles;
        for (const Mention &row : mentions.offered())
            titles.append(row.heading ? u"# "_s + row.title : row.title);
        return titles;
    };
    const QString kit = u"BrandKit"_s, film = u"Film"_s, generic = u"Generic"_s;
    const QUuid hero = QUuid::createUuid();
    Mentions mentions;
    mentions.references = [&] {
        return QList<ReferenceBinding>{
            {.label = u"Hero"_s, .role = u"Character"_s, .group = kit}, {.label = u"Logo 2"_s, .group = kit}};
    };
    mentions.saved = [&] {
        return QList<SavedReferenceSuggestion>{
            {.id = hero, .handle = u"hero"_s, .kind = u"Character"_s, .count = 3, .project = film},
            {.handle = u"logo"_s, .kind = generic, .count = 1}, {.handle = u"b"_s, .kind = generic, .count = 2}};
    };
    EXPECT_EQ(titles(mentions),
        QStringList({u"@BrandKit — All group images"_s, u"1 · @Hero — Character"_s, u"2 · @Logo2"_s, u"# Global references"_s,
            u"@logo — 1 image"_s, u"@b — 2 images"_s, u"# Film"_s, u"@hero — Character · 3 images"_s}));

    const Mention last = mentions.offered().last();
    EXPECT_EQ(mentions.textFor(last), QString()) << "it can't be attached";
    mentions.attachSaved = [&](const QUuid &id) { return id == hero ? std::optional(u"hero_2"_s) : std::nullopt; };
    EXPECT_EQ(mentions.textFor(last), u"@hero_2 "_s);
}

TEST(MentionRows, AreAsWideAsTheWidest)
{
    const QFont font(u"Inter"_s, 12);
    const QFontMetricsF metrics(font);
    QList<ReferenceBinding> references;
    qreal widest = 0;
    for (int i = 0; i < 500; ++i) {
        const QString name = (i % 2 ? u"AVATAR"_s : u"WIMill"_s).repeated(i % 5) + QString::number(i * 7919);
        references.append({.label = name});
        widest = std::max(widest, metrics.horizontalAdvance(u"%1 · @%2"_s.arg(QString::number(i + 1), name)));
    }
    Mentions mentions;
    mentions.references = [&] { return references; };
    MentionRows rows;
    rows.offer(&mentions);
    EXPECT_EQ(rows.widest(font), widest);
}
