#include "app/window_test.h"

namespace {

class Filters : public WindowTest {
protected:
    QStringList active() const
    {
        QStringList titles;
        for (const Choice &filter : view.active())
            titles.append(filter.title);
        return titles;
    }

    WorkspaceState &state = services.state;
    FilterViewModel &view = *session.root().gallery()->filters();
};

} // namespace

TEST_F(Filters, AreListedAndTakenBackOneByOne)
{
    state.chooseSort(GallerySort::name);
    EXPECT_EQ(active(), QStringList());
    GalleryFilter filter = state.filter();
    filter.search = u" "_s;
    filter.type = u"visual"_s;
    filter.model = u"fal-ai/flux"_s;
    filter.provider = u"fal.ai"_s;
    filter.favoritesOnly = true;
    filter.status = u"shortlist"_s;
    filter.minimumRating = 1;
    filter.orientation = u"portrait"_s;
    filter.days = 1;
    const Date midnight = Date::from(QDate(2025, 3, 7).startOfDay());
    filter.generatedInterval = DateInterval{midnight, midnight + 86'400};
    const QString day = dateText(midnight, u"yMMMd"_s);
    state.setFilter(filter);
    const QStringList all{u"Search:  "_s, u"Type: Images & Videos"_s, u"Model: fal-ai/flux"_s, u"Provider: fal.ai"_s,
        u"Favorites"_s, u"Status: Shortlist"_s, u"Rating: 1+ ★"_s, u"Portrait"_s, u"Created: last 1 days"_s,
        u"Generated: %1 – %1"_s.arg(day)};
    EXPECT_EQ(active(), all);

    for (qsizetype left = all.size(); left > 0; --left) {
        view.active().first().choose();
        EXPECT_EQ(active(), all.last(left - 1));
    }
    EXPECT_EQ(state.filter(), (GalleryFilter{.location = Place::inbox, .sort = GallerySort::name}));
}

TEST_F(Filters, AreChosenInTheirPanel)
{
    hand().click("Filters");
    hand().click("Media: Videos");
    hand().click("Min. rating: 4★+");
    hand().click("Favorites");
    EXPECT_EQ(state.filter().type, u"video"_s);
    EXPECT_EQ(state.filter().minimumRating, 4);
    EXPECT_TRUE(state.filter().favoritesOnly);
    hand().click("Min. rating: Any");
    hand().item("Filters 2");
    hand().click("Reset");
    EXPECT_EQ(active(), QStringList());
    hand().click("Close filters");
    EXPECT_TRUE(vanishes("Media: Videos"));

    // The bar drops them, too.
    view.choose(0, u"audio"_s);
    view.choose(2, u"final"_s);
    hand().click("Remove Type: Audio filter");
    EXPECT_EQ(active(), QStringList{"Status: Final"});
    hand().click("Clear All");
    EXPECT_EQ(active(), QStringList());
    EXPECT_FALSE(hand().shows("Active:"));
}

TEST_F(Filters, GiveTheKeyboardBackAsTheirPageGoes)
{
    hand().click("Filters");
    hand().item("Media: Videos");
    hand().click("Contact Sheets");
    EXPECT_TRUE(vanishes("Media: Videos"));
    EXPECT_TRUE(soon([&] { return hand().keyboardFault().isEmpty(); })) << hand().keyboardFault().toStdString();
}

TEST_F(Filters, SortTheGallery)
{
    hand().click("Sort, Newest First");
    hand().click("Name");
    hand().item("Sort, Name");
    EXPECT_EQ(state.filter().sort, GallerySort::name);
    EXPECT_EQ(keptSort(services.settings, services.store.workspacePath()), GallerySort::name);
}

TEST_F(Filters, SearchBeginsWithTheKeyboardInItsField)
{
    const auto mode = [&] { return state.mode().kind; };
    state.setMode({.kind = WorkspaceMode::asset, .id = addItem()});
    hand().click("Search media");
    EXPECT_EQ(mode(), WorkspaceMode::searchResults);
    hand().type("fox");
    EXPECT_EQ(state.filter().search, u"fox"_s);
    hand().click("Clear search");
    EXPECT_EQ(state.filter().search, QString());
    EXPECT_EQ(mode(), WorkspaceMode::gallery);

    // A menu takes the keyboard and gives it back.
    hand().click("Sort, Newest First");
    hand().click("Name");
    hand().item("Sort, Name");
    hand().settles();
    EXPECT_EQ(mode(), WorkspaceMode::gallery);

    hand().click("Inbox");
    hand().key(Qt::Key_F, Qt::ControlModifier);
    hand().type("tram");
    EXPECT_EQ(state.filter().search, u"tram"_s);
    EXPECT_EQ(mode(), WorkspaceMode::searchResults);
}
