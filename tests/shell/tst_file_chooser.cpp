#include "shell/file_chooser.h"
#include "support/keyring_test.h"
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

    QObject *openDialog(const char *type) const
    {
        const QObjectList parts = window->findChildren<QObject *>();
        const auto isOpen = [&](const QObject *part) { return part->inherits(type) && part->property("visible").toBool(); };
        const auto open = std::ranges::find_if(parts, isOpen);
        return open == parts.end() ? nullptr : *open;
    }

    FileChooser files;
};

// What the desktop's portal shows for us.
class PortalsDialog : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.Request")

public:
    bool open = true;

public Q_SLOTS:
    Q_SCRIPTABLE void Close() { open = false; }
};

} // namespace

// Where nothing ties a dialog to its window, a click on that hides the dialog, and the user asks once more.
TEST_F(FileChooserTest, OpensItsDialogAnewForWhoeverAsksAgain)
{
    QStringList chosen;
    int others = 0;
    files.chooseFolder({u"Import"_s}, [&](const QString &path) { chosen += path; });
    QObject *const open = openDialog("QQuickFolderDialog");
    ASSERT_TRUE(open);
    QObject &dialog = *open;

    QSignalSpy changes(&dialog, SIGNAL(visibleChanged()));
    const auto opensAgain = [&] {
        files.chooseFile({u"Open"_s}, [&](const QString &) { ++others; }); // the first time it is only a double click
        return changes.size() >= 2;
    };
    EXPECT_TRUE(soon(opensAgain)) << "closed and opened";
    EXPECT_TRUE(dialog.property("visible").toBool());
    EXPECT_EQ(files.asking(), FileChooser::ForFolder) << "its end was no answer";

    files.answer({QUrl::fromLocalFile(u"/tmp"_s)});
    EXPECT_FALSE(dialog.property("visible").toBool());
    EXPECT_EQ(chosen, QStringList(u"/tmp"_s));
    EXPECT_EQ(others, 0);
}

// Plasma's would propose the first name again, and ask where to save what is to be opened.
TEST_F(FileChooserTest, SavesEachFileInADialogOfItsOwn)
{
    QPointer<QObject> last;
    for (const QString &name : {u"first.csv"_s, u"second.csv"_s}) {
        files.chooseName({.title = u"Export"_s, .start = QUrl::fromLocalFile(u"/tmp/"_s + name)}, [](const QString &) {});
        QObject *const dialog = openDialog("QQuickFileDialog");
        ASSERT_TRUE(dialog);
        EXPECT_NE(dialog, last);
        EXPECT_EQ(dialog->property("selectedFile").toUrl().fileName(), name);
        last = dialog;
        files.answer({});
    }
    files.chooseFiles({u"Import"_s}, [](const QStringList &) {});
    ASSERT_TRUE(openDialog("QQuickFileDialog"));
    EXPECT_NE(openDialog("QQuickFileDialog"), last);
    files.answer({});
}

// Plasma's dialog belongs to the portal. Qt can't close it, and would only open another.
TEST_F(Keyring, ClosesTheDialogOfThePortalBeforeItOpensAgain)
{
    auto portal = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS"), u"portal"_s);
    const QString sender = QDBusConnection::sessionBus().baseService().mid(1).replace(u'.', u'_');
    PortalsDialog dialog;
    ASSERT_TRUE(portal.registerService(u"org.freedesktop.portal.Desktop"_s));
    ASSERT_TRUE(portal.registerObject(
        u"/org/freedesktop/portal/desktop/request/%1/qt1"_s.arg(sender), &dialog, QDBusConnection::ExportScriptableSlots));

    FileChooser files;
    files.chooseFolder({u"Import"_s}, [](const QString &) {});
    QSignalSpy changed(&files, &FileChooser::changed);
    const auto opensAgain = [&] {
        files.chooseFolder({u"Import"_s}, [](const QString &) {});
        return !changed.empty() && !dialog.open;
    };
    EXPECT_TRUE(soon(opensAgain));
    QDBusConnection::disconnectFromBus(u"portal"_s);
}

#include "tst_file_chooser.moc"
