/*
 * Sets up what the inspector tests share: short ways to fill a library and to read the inspector's
 * lists back as text. Records go in through edits of the open library, and inspect() then makes
 * one of them the current item. What the inspector shows is compared as lines of text, which keeps
 * an expected list readable in one string.
 */
#pragma once

#include "audio/audio.h"
#include "composer/composer_test.h"
#include "inspector/inspector.h"
#include "markup/marking.h"
#include "video/video.h"

// The inspector with everything behind it, and an empty library.
class InspectorTest : public ComposerTest {
protected:
    template<class Record>
    const Record *insert(const Record &record)
    {
        return store.requireLibrary().edit([&](Edit &edit) { return edit.insert(record); });
    }
    // Value is deduced from the member alone, because type_identity_t takes the last parameter out
    // of deduction. A plain value can so convert to the member's type.
    template<class Record, class Value>
    void set(const Record *record, Value Record::*member, const std::type_identity_t<Value> &value)
    {
        store.requireLibrary().edit([&](Edit &edit) { edit.set(record, member, value); });
    }
    const Asset *add(const QString &name, MediaType type = MediaType::image)
    {
        return store.tables().assets.record(addItem(name, [&](Asset &asset) { asset.mediaType = rawText(type); }));
    }
    const Generation *made(const Asset *asset, const QString &model, const QString &parameters = u"{}"_s)
    {
        Generation generation;
        generation.id = QUuid::createUuid();
        generation.assetID = asset->id;
        generation.jobID = QUuid::createUuid();
        generation.provider = rawText(ProviderID::fal);
        generation.model = model;
        generation.parametersJSON = parameters;
        generation.createdAt = Date{1000};
        return insert(generation);
    }
    void link(const Asset *from, const Asset *to, RelationshipType type) { insert(AssetRelationship(from->id, to->id, type)); }
    void inspect(const Asset *asset) { services.state.inspect(*asset); }

    // What the rows of a list say, one a line.
    template<class Row>
    static std::string lines(QAbstractItemModel *rows, QString (*text)(const Row &))
    {
        // Rows come out of Qt::UserRole as a Row. A value of another type would give a default
        // Row, not an error.
        QStringList all;
        for (int row = 0; row < rows->rowCount(); ++row)
            all.append(text(rows->index(row, 0).data(Qt::UserRole).value<Row>()));
        return all.join(u'\n').toStdString();
    }
    static std::string facts(QAbstractItemModel *rows)
    {
        return lines<DetailLine>(rows, [](const DetailLine &line) { return line.id + u": "_s + line.value; });
    }
    static std::string links(QAbstractItemModel *rows)
    {
        return lines<LinkedItem>(rows, [](const LinkedItem &item) { return u"%1 %2"_s.arg(item.label, item.name).trimmed(); });
    }

    // The inspector takes marking and video, so it has to stay below them: members are built in
    // this order and destroyed in reverse.
    Audio audio{services.shell, studio.payment, assistant, gallery, studio.jobs};
    Video video{services.shell, studio.payment, assistant, gallery, studio.jobs};
    Marking marking{services.shell, studio.jobs, gallery.items()};
    Inspector inspector{services.shell, studio.payment.billing(), gallery, composer, studio.jobs, marking, video};
};
