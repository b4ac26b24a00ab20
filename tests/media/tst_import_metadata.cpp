/*
 * Builds small picture files byte by byte with generator texts inside and checks what the import
 * code reads back. The first test hands texts straight to the parsers. The others write a file
 * into a temporary folder and go through ImportMetadata::read. Either way the result is flattened
 * to one string by told, so one comparison covers all of its fields. The helpers nest: tag blocks
 * go into EXIF segments or PNG chunks, and these go into a plain picture that the support code
 * makes.
 */
#include "media/decoder/generator_parsers.h"
#include "media/import_metadata.h"
#include "support/media_files.h"

#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <QtEndian>

#include <gtest/gtest.h>

namespace {

// All that was found, in one line.
std::string told(const std::optional<ImportedProvenance> &found)
{
    // Absent fields leave no trace, but an empty prompt keeps its place: "Stable Diffusion
    // WebUI||Seed=1.5|Steps=6". The signs -, @ and # tell negative prompt, model and seed apart
    // when some are missing.
    if (!found)
        return "nothing";
    QStringList parts{found->tool, found->prompt};
    if (found->negativePrompt)
        parts << u'-' + *found->negativePrompt;
    if (found->model)
        parts << u'@' + *found->model;
    if (found->seed)
        parts << u'#' + QString::number(*found->seed);
    for (auto setting = found->settings.begin(); setting != found->settings.end(); ++setting)
        parts << setting.key() + u'=' + setting.value();
    return parts.join(u'|').toStdString();
}

template<class Number>
QByteArray big(Number number)
{
    // The width of the type decides how many bytes come out, so callers cast first: quint16(17)
    // gives the two bytes 00 11.
    const Number swapped = qToBigEndian(number);
    return {reinterpret_cast<const char *>(&swapped), sizeof swapped};
}

QByteArray contents(const QString &path)
{
    QFile file(path);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    return file.readAll();
}

QByteArray chunk(const QByteArray &type, const QByteArray &data)
{
    // The length counts the data alone, not the type or the ending. "-crc" only fills the four
    // bytes of the checksum and is no valid one, so these tests need a reader that doesn't verify
    // it.
    return big(quint32(data.size())) + type + data + "-crc";
}

QByteArray deflated(const QByteArray &text)
{
    // The header is the four-byte length that qCompress puts in front. What remains is a plain
    // zlib stream, as PNG text chunks hold it.
    return qCompress(text, 9).mid(4); // without Qt's own header
}

// The value is written as it stands, whatever the byte order of the block. Numbers inside it must
// be put in order by the caller.
struct Tag {
    quint16 number;
    QByteArray value;
};
// Tags as EXIF and TIFF have them, in either order of bytes. A value may point to further tags.
QByteArray tagged(const QList<Tag> &main, const QList<Tag> &further, bool bigEndian = true)
{
    const auto number = [&](auto value) {
        QByteArray bytes = big(value);
        if (!bigEndian)
            std::reverse(bytes.begin(), bytes.end());
        return bytes;
    };
    // The byte order mark is followed by the offset of the first directory, which is 8, right
    // behind this header.
    QByteArray block = bigEndian ? QByteArray::fromHex("4d4d002a") : QByteArray::fromHex("49492a00");
    block += number(quint32(8));
    const auto write = [&](const QList<Tag> &tags, bool leads) {
        // Worked out before the directory is written: two bytes of count, twelve for each entry,
        // four for the link to a next directory. One entry in a directory at 8 puts its values at
        // 8 + 2 + 12 + 4 = 26.
        const quint32 valuesAt = quint32(block.size() + 2 + (tags.size() + leads) * 12 + 4);
        QByteArray values;
        block += number(quint16(tags.size() + leads));
        for (const Tag &tag : tags) {
            block += number(tag.number) + number(quint16(7)) + number(quint32(tag.value.size()));
            // Up to four bytes stand in the entry itself, padded with zeros. Longer values go
            // behind the directory, and the entry holds their offset.
            block += tag.value.size() > 4 ? number(quint32(valuesAt + values.size())) : tag.value.leftJustified(4, '\0');
            if (tag.value.size() > 4)
                values += tag.value;
        }
        // The pointer aims just past the values of this directory. That is where the further tags
        // land, so they must be written directly after it.
        if (leads)
            block +=
                number(quint16(0x8769)) + number(quint16(4)) + number(quint32(1)) + number(quint32(valuesAt + values.size()));
        block += number(quint32(0)) + values;
    };
    write(main, !further.isEmpty());
    if (!further.isEmpty())
        write(further, false);
    return block;
}

QByteArray utf16(const QString &text, bool bigEndian = true)
{
    // The explicit length keeps the closing zero, which makes the character code eight bytes long.
    // No byte order mark follows it.
    QByteArray bytes("UNICODE\0", 8);
    for (const QChar c : text)
        bytes += bigEndian ? big(c.unicode()) : QByteArray(reinterpret_cast<const char *>(&c), 2);
    return bytes;
}

class ImportMetadataTest : public testing::Test {
protected:
    std::string found(const QString &name, const QByteArray &bytes) const
    {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
        // Closing flushes the bytes to disk before they are read back by name.
        file.close();
        return told(ImportMetadata::read(file.fileName()));
    }
    std::string foundInPng(const QByteArray &chunks) const
    {
        // 33 is the end of the header chunk: 8 bytes of signature, then 4 + 4 + 13 + 4. The added
        // chunks thus come before the picture data.
        return found(u"a.png"_s, contents(makePicture(folder.filePath(u"plain.png"_s))).insert(33, chunks));
    }
    QByteArray jpeg(const QByteArray &exif) const
    {
        const QByteArray block = "Exif" + QByteArray(2, '\0') + exif;
        // The segment goes right behind the two-byte start marker. Its length includes the two
        // bytes of the length itself, but not the marker ff e1.
        return contents(makePicture(folder.filePath(u"plain.jpg"_s)))
            .insert(2, "\xff\xe1" + big(quint16(block.size() + 2)) + block);
    }

    QTemporaryDir folder;
};

} // namespace

// Seeds must be whole numbers that fit: 9223372036854775807 is reported, while 1.5 and
// 18446744073709551615 are not. A quoted WebUI value may hold commas and colons, and entries
// without a value are dropped.
TEST(GeneratorTexts, AreUnderstood)
{
    using namespace ImportMetadata;
    EXPECT_EQ(told(webUI(u"a cat,\r\non a mat\nNegative prompt: dog,\nrain\nSteps: 20, Seed: -1, Model: \"sd, 1.5: "
                         "x\", Empty: , odd\nVersion: v1"_s)),
        "Stable Diffusion WebUI|a cat,\non a mat|-dog,\nrain|@sd, 1.5: x|#-1|Model=sd, 1.5: x|Seed=-1|Steps=20|Version=v1");
    // The last line that starts with "Steps:" opens the settings, so the earlier one is the
    // prompt. An empty negative prompt counts as none.
    EXPECT_EQ(told(webUI(u"Steps: 5\nNegative prompt:\nSteps: 6"_s)), "Stable Diffusion WebUI|Steps: 5|Steps=6");
    EXPECT_EQ(told(webUI(u"Steps: 6, Seed: 1.5"_s)), "Stable Diffusion WebUI||Seed=1.5|Steps=6");
    EXPECT_EQ(told(webUI(u"a cat\n Steps: 20"_s)), "nothing");

    // Node 10 comes after 9; the sampler of node 9 leads through another node to its text.
    EXPECT_EQ(told(comfyUI(uR"({
        "10": {"inputs": {"positive": ["1", 0], "seed": 5}},
        "9": {"inputs": {"positive": [7, 0], "negative": ["8", 0], "noise_seed": 18446744073709551615, "steps": 20, "cfg": 7.5,
            "scheduler": ["2", 0]}},
        "7": {"inputs": {"conditioning": ["6", 0]}},
        "6": {"inputs": {"text": "a cat"}}, "8": {"inputs": {"text": "rain"}}, "1": {"inputs": {"text": "a dog"}},
        "4": {"inputs": {"ckpt_name": "XL\\sd 1.0.safetensors"}}})"_s)),
        "ComfyUI|a cat|-rain|@sd 1.0|cfg=7.5|steps=20");
    // The text of node 2 links to itself, which must end without a result. With nothing found from
    // the sampler, the longest text of the encoders is taken.
    EXPECT_EQ(told(comfyUI(uR"({
        "1": {"inputs": {"positive": ["2", 0]}}, "2": {"inputs": {"text": ["2", 0], "seed": "5"}},
        "3": {"class_type": "CLIPTextEncode", "inputs": {"text": "short"}},
        "4": {"class_type": "CLIPTextEncodeSDXL", "inputs": {"text": "much longer"}}})"_s)),
        "ComfyUI|much longer");
    EXPECT_EQ(told(comfyUI(u"[1, 2]"_s)), "nothing");

    EXPECT_EQ(told(invokeAI(uR"({"positive_prompt": "a cat", "negative_prompt": "", "seed": 9223372036854775807,
        "model": {"model_name": "sdxl"}, "width": 512, "steps": "30"})"_s)),
        "InvokeAI|a cat|@sdxl|#9223372036854775807|steps=30|width=512");
    EXPECT_EQ(told(invokeAI(uR"({"model": "sdxl"})"_s)), "nothing");

    // A comment that is no valid JSON costs only what it would have told. The other texts still
    // count.
    Texts novel{
        {u"Software"_s, u"NovelAI"_s}, {u"Description"_s, u"a cat"_s}, {u"Source"_s, u"Diffusion V3"_s}, {u"Comment"_s, u"{"_s}};
    EXPECT_EQ(told(fromText(novel)), "NovelAI|a cat|@Diffusion V3");
    novel[u"Comment"_s] = uR"({"uc": "rain", "seed": 7, "scale": 5.5})"_s;
    EXPECT_EQ(told(fromText(novel)), "NovelAI|a cat|-rain|@Diffusion V3|#7|scale=5.5");

    // The job id is cut from the prompt and trimmed, while the parameters stay in it. Without a
    // job id, as below, the text isn't taken for Midjourney's.
    EXPECT_EQ(told(midjourney(u"a cat --ar 3:2 --niji 6 Job ID: 12-ab "_s)),
        "Midjourney|a cat --ar 3:2 --niji 6|@Midjourney niji 6|Job ID=12-ab");
    EXPECT_EQ(told(midjourney(u"a cat"_s)), "nothing");
}

TEST_F(ImportMetadataTest, ReadsTheTextsOfPngFiles)
{
    // A byte array of its own, because a literal "\0" joined to the others would end at its zero
    // and add nothing.
    const QByteArray zero(1, '\0');
    const QByteArray text = "caf\xc3\xa9\nSteps: 1";
    const std::string known = "Stable Diffusion WebUI|café|Steps=1";
    EXPECT_EQ(foundInPng(chunk("tEXt", "parameters" + zero + text)), known);
    // A lone e9 is not valid UTF-8, so this text has to be read as Latin-1 to give the same é.
    EXPECT_EQ(foundInPng(chunk("tEXt", "parameters" + zero + "caf\xe9\nSteps: 1")), known);
    EXPECT_EQ(foundInPng(chunk("zTXt", "parameters" + zero + zero + deflated(text))), known);
    // After the keyword come the compression flag, the method, the language and the translated
    // keyword, here empty. The last two each end with a zero, and without those zeros, as two
    // lines below, there is no text to find.
    EXPECT_EQ(foundInPng(chunk("iTXt", "parameters" + zero + zero + zero + "en" + zero + zero + text)), known);
    EXPECT_EQ(foundInPng(chunk("iTXt", "parameters" + zero + "\1" + zero + zero + zero + deflated(text))), known);
    EXPECT_EQ(foundInPng(chunk("iTXt", "parameters" + zero + zero + zero + "en" + text)), "nothing");
    // The first text under a keyword counts, whatever it says; another generator may still have written the picture.
    EXPECT_EQ(foundInPng(chunk("tEXt", "parameters" + zero + "none") + chunk("tEXt", "parameters" + zero + text)
                  + chunk("tEXt", "invokeai_metadata" + zero + R"({"positive_prompt": "a cat"})")),
        "InvokeAI|a cat");
    EXPECT_EQ(foundInPng(chunk("eXIf", tagged({{0x10e, "a cat Job ID: 5"}}, {}))), "Midjourney|a cat|Job ID=5");
}

TEST_F(ImportMetadataTest, ReadsTheCommentsOfOtherPictures)
{
    const QString text = u"a cat\nSteps: 1"_s;
    const std::string known = "Stable Diffusion WebUI|a cat|Steps=1";
    for (const bool header : {true, false}) {
        // The comment may differ in byte order from the tags around it, so the order of one can't
        // be taken for the other.
        for (const bool comment : {true, false})
            EXPECT_EQ(found(u"a.jpg"_s, jpeg(tagged({}, {{0x9286, utf16(text, comment)}}, header))), known) << header << comment;
    }
    EXPECT_EQ(found(u"a.jpg"_s, jpeg(tagged({}, {{0x9286, QByteArray("ASCII\0\0\0", 8) + text.toLatin1()}}))), known);

    for (const char *name : {"a.webp", "a.heic", "a.avif"}) {
        const QString file = folder.filePath(QLatin1String(name));
        // Converts the a.jpg left by the check above, so the order matters. It needs the vips
        // program. A failure ends the test, as there would be no file to read.
        ASSERT_EQ(QProcess::execute(u"vips"_s, {u"copy"_s, folder.filePath(u"a.jpg"_s), file}), 0);
        EXPECT_EQ(told(ImportMetadata::read(file)), known) << name;
    }
}

TEST_F(ImportMetadataTest, ReadsTheDescriptionsOfTiffFilesAndPhotos)
{
    // Record 2, field 120, then a two-byte length: "a cat Job ID: 123" has 17 characters.
    const QByteArray caption = "\x1c\x02\x78" + big(quint16(17)) + "a cat Job ID: 123";
    const std::string known = "Midjourney|a cat|Job ID=123";
    for (const bool order : {true, false}) {
        EXPECT_EQ(found(u"a.tif"_s, tagged({{0x010e, "a cat Job ID: 123"}, {0x83bb, "no caption"}}, {}, order)), known);
        EXPECT_EQ(found(u"a.tif"_s, tagged({{0x83bb, caption}}, {}, order)), known);
    }
    // The two zeros are an empty resource name. The caption takes 5 + 17 = 22 bytes, an even
    // number, so no padding follows.
    const QByteArray block =
        "Photoshop 3.0" + QByteArray(1, '\0') + "8BIM\x04\x04" + QByteArray(2, '\0') + big(quint32(caption.size())) + caption;
    EXPECT_EQ(found(u"a.jpg"_s,
                  contents(makePicture(folder.filePath(u"plain.jpg"_s)))
                      .insert(2, "\xff\xed" + big(quint16(block.size() + 2)) + block)),
        known);
}

TEST_F(ImportMetadataTest, EndsSoonWithFilesThatWereMadeToDoHarm)
{
    const QByteArray zero(1, '\0');
    const QByteArray text = "a cat\nSteps: 1";
    // Forty mebibytes of spaces shrink to a small chunk. The text is given up as a whole, though
    // its beginning alone would be understood.
    EXPECT_EQ(foundInPng(chunk("zTXt", "parameters" + zero + zero + deflated(text + QByteArray(40 << 20, ' ')))), "nothing");

    // From each node, a hundred thousand ways of the allowed length lead on.
    QByteArray graph = "{";
    constexpr int nodes = 5000;
    for (int i = 0; i < nodes; ++i) {
        graph += '"' + QByteArray::number(i) + R"(":{"inputs":{)";
        // The graph grows with each link, which spreads the targets over the nodes. No input holds
        // a text of its own, so a search that follows every way finds nothing and would hardly
        // end.
        for (const char *input : {"text", "conditioning", "positive", "conditioning_1", "prompt", "string"})
            graph += '"' + QByteArray(input) + R"(":[")" + QByteArray::number((i * 7 + graph.size()) % nodes) + R"(",0],)";
        // Overwrites the comma after the last link. The last comma of the graph is replaced the
        // same way below.
        graph.back() = '}';
        graph += "},";
    }
    graph.back() = '}';
    EXPECT_EQ(foundInPng(chunk("tEXt", "prompt" + zero + graph)), "nothing");

    // What comes before the fault counts.
    const QByteArray good = chunk("tEXt", "parameters" + zero + text);
    // The length claims 4294967295 bytes, far more than the file has. Reading stops there, so in
    // the next check the good chunk behind it is not reached.
    EXPECT_EQ(foundInPng(good + big(quint32(-1)) + "tEXt"), "Stable Diffusion WebUI|a cat|Steps=1");
    EXPECT_EQ(foundInPng(big(quint32(-1)) + "tEXt" + good), "nothing");

    QByteArray tags = tagged({}, {{0x9286, utf16(u"a cat\nSteps: 1"_s)}});
    // Both directories end at byte 44, so the damage passes over each offset, count and type and
    // into the comment. The results aren't compared: each read only has to return, for the damaged
    // block and for the one cut short.
    for (qsizetype place = 4; place < 50; ++place) {
        QByteArray damaged = tags;
        damaged.replace(place, 4, QByteArray(4, '\xff'));
        found(u"a.tif"_s, damaged);
        found(u"a.tif"_s, tags.first(place));
    }
}
