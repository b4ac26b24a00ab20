/*
 * File addresses are collected from the places where model replies put them, and each gets an
 * extension. Images come before a video, and an empty place lets the next one speak. The extension
 * comes from a content type or an address ending that is known, or else from a default for the
 * medium. Addresses need https unless the caller names another scheme.
 */
#include "model/fal_model.h"

#include <gtest/gtest.h>

// Files and errors both come back as text, so that one table can expect either.
static std::string outputs(const char *reply)
{
    try {
        QStringList files;
        for (const FalModel::OutputFile &file : FalModel::outputs(decodeJson<QJsonObject>(reply)))
            files.append(file.url.toString() + u' ' + file.ext);
        return files.join(u", ").toStdString();
    } catch (const PeloraError &error) {
        return error.message().toStdString();
    }
}

TEST(ReplyOutputs, AreFoundWhereverAModelPutsThem)
{
    const char *none = "The provider returned no outputs.";
    const char *invalid = "Invalid output URL.";
    const std::pair<const char *, const char *> cases[] = {
        {R"({"images":[{"url":"https://a/1"},{"url":"https://a/2.webp"}],"video":{"url":"https://a/3"}})",
            "https://a/1 png, https://a/2.webp webp"},
        {R"({"images":[],"image":{"url":"https://a/1.JPG"}})", "https://a/1.JPG jpg"},
        {R"({"images":["https://a/1"],"image":null,"video":{"url":"https://a/1","content_type":"video/quicktime"}})",
            "https://a/1 mov"},
        {R"({"video":{"url":"https://a/1.webm","content_type":"application/octet-stream"}})", "https://a/1.webm webm"},
        {R"({"audio":{"url":"https://a/1"},"audio_file":{"url":"https://a/2"}})", "https://a/1 mp3"},
        {R"({"audio":"text","audio_file":{"url":"https://a/2.wav"}})", "https://a/2.wav wav"},
        {R"({"audio":[{"url":"https://a/1","content_type":"audio/x-wav"}]})", "https://a/1 wav"},
        {R"({"image":{"url":"https://a/1.desktop"}})", "https://a/1.desktop png"},
        {R"({"image":{"url":"https://a/1.avif","content_type":"text/html"}})", "https://a/1.avif avif"},
        {R"({"image":{"url":"https://a/1","content_type":"image/gif"}})", "https://a/1 gif"},
        {R"({})", none},
        {R"({"images":[],"audio":[]})", none},
        {R"({"images":[{"url":"https://a/1"},{"url":"http://a/2"}]})", "https://a/1 png,  png"},
        {R"({"images":[{"url":"data:image/png,AAAA"},{"url":"http://a/2"}]})", invalid},
        {R"({"image":{"url":7}})", invalid},
        {R"({"image":{"url":"file:///etc/passwd"}})", invalid},
    };
    for (const auto &[reply, expected] : cases)
        EXPECT_EQ(outputs(reply), expected) << reply;
}

TEST(ReplyOutputs, TakeNoPathForAnExtension)
{
    // The video default mp4 is expected throughout. %2F matters most: decoded, it would put
    // slashes into the extension. Dots in the host or the query do not count either.
    for (const char *url : {"https://a/x.mp4%2F..%2F..%2Fy", "https://a/x.m%20p", "https://a/x.averylongone", "https://a/.mp4",
             "https://a/x.", "https://a.mov/x", "https://a/x?f=.mov"}) {
        const auto files = FalModel::outputs({{"video", QJsonObject{{"url", url}}}});
        EXPECT_EQ(files[0].ext, "mp4") << url;
    }
}

TEST(ReplyOutputs, AreReadFromAStandInWithItsOwnScheme)
{
    const QJsonObject reply{{"video", QJsonObject{{"url", "http://127.0.0.1:80/x"}}}};
    EXPECT_EQ(FalModel::outputs(reply, "http").size(), 1);
    EXPECT_THROW(FalModel::outputs(reply), PeloraError);
}
