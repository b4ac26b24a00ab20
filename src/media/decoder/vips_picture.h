#pragma once

#include "base/error.h"

#include <QByteArray>

#include <vips/vips.h>

#include <memory>
#include <optional>

class ForeignFile;

// Picture files of any origin as libvips opens them. It decodes them row by row, while somebody reads them: so the file and the
// source must stay until then.
namespace Vips {

struct Unref {
    void operator()(void *object) const { g_object_unref(object); }
};
template<class T>
using Owned = std::unique_ptr<T, Unref>;

class Unreadable : public PeloraError {
public:
    Unreadable();
};

// The result of one of the library's operations on a picture. Throws Unreadable.
template<class Operation, class... Arguments>
Owned<VipsImage> made(Operation operation, VipsImage *image, Arguments... arguments)
{
    VipsImage *result = nullptr;
    if (operation(image, &result, arguments..., nullptr) != 0)
        throw Unreadable();
    return Owned<VipsImage>(result);
}

Owned<VipsSource> sourceOf(const ForeignFile &file);
Owned<VipsImage> load(VipsSource *source, const QByteArray &options = {});

struct Header {
    Owned<VipsImage> image;
    bool held = false;    // whole in memory while it is decoded
    bool shrinks = false; // can be decoded at a half, a quarter or an eighth of its size

    bool isTooLarge() const; // for the time and memory that should be spent on it
};
// None when the file is no picture of a known format. If that ends too soon, what is missing stays blank, unless the picture has
// to be whole: then reading it fails. JPEG files aren't held to that, since many whole ones lack their last bytes.
std::optional<Header> headerOf(VipsSource *source, bool hasToBeWhole = false);

QByteArray blockOf(VipsImage *image, const char *name);

// 8 bits for each of red, green, blue and, where there is one, alpha.
Owned<VipsImage> plain(Owned<VipsImage> image);

} // namespace Vips
