#include "references/edited_text.h"
#include "references/mentions.h"
#include "ui/view_test.h"

namespace {

// A field for the script of a film, say.
class ScriptField : public ViewTest {
protected:
    ScriptField()
        : ViewTest(&mentions)
    {
    }

    Mentions mentions;
};

} // namespace

TEST_F(ScriptField, MentionsReferencesOfItsOwn)
{
    mentions.references = [] { return QList<ReferenceBinding>{{.label = u"Hero"_s}, {.label = u"Logo 2"_s}}; };
    show("ComposerTextEditor {\n"
         "  y: 200; width: 500; spoken: 'Script'; mentions: window.notes as Mentions; onTextChanged: window.title = text\n"
         "}",
        "import Pelora.References");
    hand().item(u"Script"_s).forceActiveFocus();
    hand().type(u"On a quay"_s);
    hand().key(Qt::Key_Return);
    hand().type(u"@"_s);
    hand().click(u"2 · @Logo2"_s);
    hand().type(u"shines"_s);
    EXPECT_EQ(window->title(), u"On a quay\n@Logo2 shines"_s);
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
