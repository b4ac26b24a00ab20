#include "shell/file_chooser.h"
#include "ui/view_test.h"

#include <QSignalSpy>

namespace {

class FileChooserTest : public ViewTest {
protected:
    FileChooserTest()
        : ViewTest(&files)
    {
        show("FileChooserView { chooser: window.notes as FileChooser }", "import Pelora.Shell");
    }
    ~FileChooserTest() override { window.reset(); }

    FileChooser files;
};

} // namespace

// Where nothing ties a dialog to its window, a click on that hides the dialog, and the user asks once more.
TEST_F(FileChooserTest, OpensItsDialogAnewForWhoeverAsksAgain)
{
    QStringList chosen;
    int others = 0;
    files.chooseFolder({u"Import"_s}, [&](const QString &path) { chosen += path; });
    const QObjectList parts = window->findChildren<QObject *>();
    const auto open = std::ranges::find_if(parts, [](const QObject *part) { return part->inherits("QQuickFolderDialog"); });
    ASSERT_NE(open, parts.end());
    QObject &dialog = **open;
    EXPECT_TRUE(dialog.property("visible").toBool());

    QSignalSpy changes(&dialog, SIGNAL(visibleChanged()));
    files.chooseFile({u"Open"_s}, [&](const QString &) { ++others; });
    EXPECT_EQ(changes.size(), 2) << "closed and opened";
    EXPECT_TRUE(dialog.property("visible").toBool());
    EXPECT_EQ(files.asking(), FileChooser::ForFolder) << "its end was no answer";

    files.answer({QUrl::fromLocalFile(u"/tmp"_s)});
    EXPECT_FALSE(dialog.property("visible").toBool());
    EXPECT_EQ(chosen, QStringList(u"/tmp"_s));
    EXPECT_EQ(others, 0);
}
