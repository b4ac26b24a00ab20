/*
 * Gives tests an open workspace with one empty sequence in it, shown by the page and followed by
 * an OpenSequence. Tests add clips as bare records, change the sequence through the store and read
 * the result back as a string of names or as the last undo step.
 */
#pragma once

#include "sequences/open_sequence.h"
#include "shell/services.h"
#include "store/saved_sequences.h"
#include "store/store_test.h"

// An open sequence of clips and sounds that have no files.
class SequenceTest : public testing::Test {
protected:
    SequenceTest()
    {
        waited(store.openWorkspace(folder.filePath(u"Pelora"_s)));
        id = sequences.createSequence({}, {});
        services.pages.openSequence(row());
    }

    QUuid add(const QString &name, std::optional<double> seconds, MediaType type = MediaType::video)
    {
        Asset asset({}, type, u"Inbox/"_s + name, name, {});
        asset.duration = seconds;
        return store.requireLibrary().edit([&](Edit &edit) { return edit.insert(asset)->id; });
    }
    // Clips of five seconds with these names.
    void addClips(const QString &names)
    {
        // Adds one clip for each letter, so "ABCD" makes four that clips() reads back as "ABCD".
        for (const QChar name : names)
            sequences.addToSequence(id, {add(name, 5)});
    }
    // Looked up on each call, so it shows the latest state. The sequence must still exist.
    const ClipSequence &row() const { return *store.tables().sequences.record(id); }
    const Asset &asset(const QUuid &assetID) const { return *store.tables().assets.record(assetID); }
    // The names of all its clips, also of those that don't show.
    std::string clips() const
    {
        QString names;
        for (const SequenceClip &clip : row().clips())
            names += asset(clip.assetID).filename();
        return names.toStdString();
    }
    std::string lastStep() const { return store.library()->history().undo().back().name.toStdString(); }

    // The order of these members matters: services needs the folder, and the references and the
    // open sequence need services.
    const WorkspaceFolder folder;
    Services services{folder.filePath(u"settings"_s)};
    LibraryStore &store = services.store;
    SavedSequences &sequences = services.savedSequences;
    OpenSequence open{services.shell};
    QUuid id;
};
