#pragma once

#include "jobs/studio.h"
#include "store/saved_sequences.h"
#include "support/media_files.h"
#include "support/model_outputs.h"

#include <QBuffer>
#include <QTemporaryDir>

#include <atomic>

// A film of two shots, with models for it: a painter that knows only text, its counterpart for references, another painter, and a
// camera.

// What they make: each picture has a colour of its own.
inline QList<ModelOutput> picturesAndClips(const QString &model, const QJsonObject &)
{
    if (!model.endsWith(u"camera")) {
        // Atomic, so that calls from several threads still get different numbers. The first
        // picture is 0xff050709 and the second 0xff0a0e12.
        static std::atomic<int> made = 0;
        QImage picture(64, 48, QImage::Format_RGB32);
        picture.fill(0xff000000 + ++made * 0x050709);
        QBuffer png;
        picture.save(&png, "PNG");
        return {{png.data(), "image/png"}};
    }
    // Made at the first call and then kept in memory, so all clips have the same contents and the
    // temporary folder can go.
    static const QByteArray clip = [] {
        const QTemporaryDir folder;
        makeClip(folder.filePath(u"clip.mp4"_s));
        return Folder(folder.path()).read(u"clip.mp4"_s);
    }();
    return {{clip, "video/mp4"}};
}

inline QUuid addFilm(Services &services, Payment &payment)
{
    FalCatalog &catalog = services.catalog;
    FalModel painter{.id = u"my/painter"_s, .name = u"Painter"_s, .category = u"text-to-image"_s, .hasPrompt = true};
    painter.sizing = {FalModel::Sizing::Kind::aspect, u"aspect_ratio"_s, {"1:1", "9:16"}};
    catalog.add(painter);
    // Copied while the painter still takes only text. Below, the same object becomes the model for
    // references, and a later copy would ask for pictures too.
    FalModel brush = painter;
    brush.id = u"my/brush"_s;
    brush.name = u"Brush"_s;
    catalog.add(brush);
    painter.id = u"my/painter/edit"_s;
    painter.name = u"Painter Edit"_s;
    painter.category = u"image-to-image"_s;
    painter.imageInput = {FalModel::ImageInput::Kind::list, u"image_urls"_s, true};
    catalog.add(painter);
    FalModel camera{.id = u"my/camera"_s,
        .name = u"Camera"_s,
        .category = u"image-to-video"_s,
        .output = MediaType::video,
        .hasPrompt = true};
    camera.settings = {{.field = u"duration"_s, .label = u"Length"_s, .values = {"auto", "5", "10"}, .defaultValue = u"auto"_s}};
    camera.imageInput = {FalModel::ImageInput::Kind::single, u"image_url"_s, true};
    catalog.add(camera);
    waited(payment.billing().refresh({u"my/painter"_s, u"my/painter/edit"_s, u"my/brush"_s, u"my/camera"_s}));

    // A store that already has a film, as after a second call, keeps it and gets no other. The
    // catalog and the prices above are filled in either case.
    if (const auto &films = services.store.tables().sequences.rows(); !films.isEmpty())
        return films.first()->id;
    Storyboard plan{.style = u" Noir "_s, .imageModel = u"my/painter"_s, .videoModel = u"my/camera"_s, .shape = u"9:16"_s};
    plan.shots = {{.id = QUuid::createUuid(), .picture = u"A quay\n"_s, .motion = u"Rain"_s},
        {.id = QUuid::createUuid(), .picture = u"The sea"_s, .motion = u"Waves"_s}};
    ClipSequence film({}, u"Film"_s);
    film.storyboardData = encodeJson(plan);
    return services.store.library()->edit([&](Edit &edit) { return edit.insert(film)->id; });
}
