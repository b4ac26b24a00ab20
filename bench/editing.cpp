// Trimming a clip, joining clips with cross-fades and laying a sound under a clip, each beside the ffmpeg command with the same
// encoder settings. The times include starting the program that does the work, and probing the files.

#include "media/engine.h"
#include "support/own_folders.h"

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QProcess>

using namespace std::chrono_literals;

namespace {

// The spaces at both ends matter, because the commands are put together by plain concatenation and
// a file name follows directly. This constant must stay above the next one, which is initialised
// from it.
const QString soundCoding = u" -c:a aac -b:a 256k -movflags +faststart "_s;
const QString coding = u" -c:v libx264 -preset veryfast -crf 18 -pix_fmt yuv420p"_s + soundCoding;

void ffmpeg(const QString &arguments)
{
    // The command is split at spaces, so no single argument may contain one; the filter graph
    // below is written without any. All comparisons write to the same theirs.mp4, which -y lets
    // ffmpeg overwrite.
    const QString all = u"-nostdin -v error -y "_s + arguments;
    if (QProcess::execute(u"ffmpeg"_s, all.split(u' ', Qt::SkipEmptyParts)) != 0)
        qFatal("ffmpeg %s failed.", qPrintable(all));
}

MediaFacts factsOf(const QString &file)
{
    // result() blocks until the probe is done.
    return Engine::probe(file).result();
}

// The timeline comes as a function so that it is built, and the files are probed, while the clock
// runs. A ratio above 1 means that ffmpeg was faster: 3 s against 2 s prints 1.50.
void compare(const char *job, const std::function<Timeline()> &timeline, const QString &yardstick)
{
    QElapsedTimer time;
    time.start();
    Engine::renderClip(timeline(), u"ours.mp4"_s).waitForFinished();
    const double ours = double(time.restart()) / 1000;
    ffmpeg(yardstick + u"theirs.mp4"_s);
    const double theirs = double(time.elapsed()) / 1000;
    std::printf("%s: %.2f s, ffmpeg %.2f s: %.2f times\n", job, ours, theirs, ours / theirs);
}

} // namespace

int main(int argc, char **argv)
{
    const OwnFolders folders;
    const QCoreApplication application(argc, argv);
    const bool brief = application.arguments().contains(u"--brief"_s);
    const int seconds = brief ? 2 : 10;
    const QString size = brief ? u"160x90"_s : u"1920x1080"_s;
    const QString clip = u"clip.mp4"_s;
    const QString sound = u"sound.mp3"_s;
    QDir::setCurrent(folders.path());
    // The generated sources have no end of their own. As -t stands behind the inputs, it limits
    // the output, picture and tone alike.
    const QString tone = u"-f lavfi -i sine=r=48000:b=4 -ac 2 -t %1 "_s.arg(seconds);
    ffmpeg(u"-f lavfi -i testsrc2=s=%1:r=30 "_s.arg(size) + tone + u"-colorspace bt709"_s + coding + clip);
    ffmpeg(tone + sound);

    // Of a clip of 10 s this keeps 0.5 s to 9.5 s, the same nine seconds that -ss 0.5 -t 9 takes.
    compare(
        "trim", [&] { return timelineOf(clip, factsOf(clip), 500ms, std::chrono::seconds(seconds) - 500ms); },
        u"-ss 0.5 -t %1 -i clip.mp4"_s.arg(seconds - 1) + coding);

    const auto join = [&] {
        constexpr MediaTime fade = 500ms;
        const MediaFacts facts = factsOf(clip);
        Timeline timeline{.size = facts.size, .frameRate = 30};
        for (int i = 0; i < 3; ++i) {
            // Each clip starts one fade before the previous one ends: with 10 s clips at 0, 9.5
            // and 19 s, which makes 29 s in all.
            const MediaTime at = i * (facts.length - fade);
            timeline.pictures.append({clip, 0s, facts.length, at});
            // The outer ends stay without a fade: the first clip only fades out, the last only in.
            timeline.sounds.append({clip, 0s, facts.length, at, i > 0 ? fade : 0s, i < 2 ? fade : 0s});
            timeline.length = at + facts.length;
        }
        return timeline;
    };
    // The second offset counts in the joined result of the first two clips, which is 19.5 s long,
    // so the fade begins at 19 s, or 2 * 10 - 1.
    compare("join with cross-fades", join,
        u"-i clip.mp4 -i clip.mp4 -i clip.mp4 -filter_complex "
        "[0:v][1:v]xfade=duration=0.5:offset=%1[v];[v][2:v]xfade=duration=0.5:offset=%2;"
        "[0:a][1:a]acrossfade=d=0.5[a];[a][2:a]acrossfade=d=0.5"_s.arg(seconds - 0.5)
                .arg(2 * seconds - 1)
            + coding);

    const auto layUnder = [&] {
        Timeline timeline = timelineOf(clip, factsOf(clip));
        // Replaces the clip's own sound, as -map 1:a does, and cuts the new one where the picture
        // ends.
        timeline.sounds = {{sound, 0s, std::min(timeline.length, factsOf(sound).length)}};
        return timeline;
    };
    compare("sound under a clip", layUnder, u"-i clip.mp4 -i sound.mp3 -map 0:v -map 1:a -c:v copy"_s + soundCoding);
}
