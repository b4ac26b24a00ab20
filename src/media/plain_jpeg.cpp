/*
 * Decodes small baseline JPEGs with libjpeg in the calling thread. readPlainJpeg() loads the whole
 * file, lets Decoder::open() judge the header, and scales what decode() returns to the exact size.
 * Whatever is too large, unusual or damaged gives a null picture, so that the caller can turn to
 * another decoder.
 */
#include "media/plain_jpeg.h"

#include "media/foreign_file.h"

#include <jpeglib.h>

#include <csetjmp>
#include <cstdio>

namespace {

constexpr qint64 mostBytes = 1 << 20;
constexpr JDIMENSION longestSide = 2048;

// The library reports errors by jumping out of the call. No function that it leaves so owns anything.
class Decoder : jpeg_error_mgr {
public:
    Decoder()
    {
        // The library keeps a pointer to this base class, which is how the handlers below find
        // their way back to the Decoder.
        m_jpeg.err = jpeg_std_error(this);
        error_exit = [](j_common_ptr jpeg) { std::longjmp(static_cast<Decoder *>(jpeg->err)->m_failure, 1); };
        emit_message = [](j_common_ptr jpeg, int level) {
            // Below 0 stands for damaged data, which the library would otherwise patch up and go
            // on. Here it ends the decoding like an error.
            if (level < 0) // damaged
                jpeg->err->error_exit(jpeg);
        };
    }
    // Works without a preceding open() too, because the zeroed struct tells the library that there
    // is nothing to free.
    ~Decoder() { jpeg_destroy_decompress(&m_jpeg); }

    bool open(const QByteArray &bytes)
    {
        // open() and decode() each set the jump target anew, since a jump into a function that has
        // returned is undefined.
        if (setjmp(m_failure))
            return false;
        jpeg_create_decompress(&m_jpeg);
        jpeg_mem_src(&m_jpeg, reinterpret_cast<const uchar *>(bytes.constData()), ulong(bytes.size()));
        // One byte of each is enough: it's their presence in marker_list that counts.
        for (const int marker : {JPEG_APP0 + 1, JPEG_APP0 + 2}) // orientation and profile
            jpeg_save_markers(&m_jpeg, marker, 1);
        jpeg_read_header(&m_jpeg, TRUE);
        return !m_jpeg.marker_list && !m_jpeg.progressive_mode && m_jpeg.jpeg_color_space == JCS_YCbCr
            && std::max(m_jpeg.image_width, m_jpeg.image_height) <= longestSide;
    }
    QSize size() const { return {int(m_jpeg.image_width), int(m_jpeg.image_height)}; }

    // No smaller than needed, but smaller than stored where that spares work.
    bool decode(QSize needed, QImage &picture)
    {
        // Tries 1/8, 1/4, 1/2 and then the full size. From 1600x1200, a need of 200x150 is met by
        // 1/8; 300x225 isn't, since 200x150 is too small, and takes 1/4.
        m_jpeg.scale_denom = 8;
        while (m_jpeg.scale_denom > 1 && (size() / m_jpeg.scale_denom).boundedTo(needed) != needed)
            m_jpeg.scale_denom /= 2;
        // The byte order in which QImage keeps a 32-bit pixel on this machine, so rows are decoded
        // straight into the picture.
        m_jpeg.out_color_space = Q_BYTE_ORDER == Q_LITTLE_ENDIAN ? JCS_EXT_BGRA : JCS_EXT_ARGB;
        if (setjmp(m_failure))
            return false;
        jpeg_start_decompress(&m_jpeg);
        picture = QImage(int(m_jpeg.output_width), int(m_jpeg.output_height), QImage::Format_RGB32);
        while (!picture.isNull() && m_jpeg.output_scanline < m_jpeg.output_height) {
            JSAMPROW row = picture.scanLine(int(m_jpeg.output_scanline));
            jpeg_read_scanlines(&m_jpeg, &row, 1);
        }
        return true;
    }

private:
    jpeg_decompress_struct m_jpeg{};
    std::jmp_buf m_failure;
};

} // namespace

QImage readPlainJpeg(const QString &path, const std::function<QSize(QSize)> &sizeFor)
{
    const ForeignFile file(path);
    if (file.size() > mostBytes)
        return {};
    // Declared before the decoder, and so destroyed after it: the library reads from these bytes
    // without copying them.
    QByteArray bytes(file.size(), Qt::Uninitialized);
    Decoder decoder;
    if (file.read(bytes.data(), bytes.size()) != bytes.size() || !decoder.open(bytes))
        return {};
    const QSize size = sizeFor(decoder.size());
    QImage picture;
    return decoder.decode(size, picture) ? picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation) : QImage();
}
