#include "media/decoder/high_range.h"

#include <QRgb>
#include <QtConcurrentMap>

#include <cmath>
#include <numeric>

// The figures are those of the recommendations ITU-R BT.2100, BT.2087 and BT.2408. Light is counted in units of ordinary white.

namespace {

constexpr double white = 203;    // cd/m²
constexpr double hlgPeak = 1000; // cd/m²

// A function from 0 to 1 as a table.
template<class Value, int steps>
class Curve {
public:
    explicit Curve(double (*function)(double))
    {
        for (int i = 0; i < steps; ++i)
            m_values[i] = Value(function(double(i) / (steps - 1)));
    }
    Value operator()(float x) const { return m_values[int(x * (steps - 1) + 0.5F)]; }
    Value ofCode(quint16 code) const { return m_values[code / (65'536 / steps)]; }

private:
    Value m_values[steps];
};

double lightOfPq(double code)
{
    const double power = std::pow(code, 1 / 78.84375);
    return std::pow(std::max(power - 0.8359375, 0.0) / (18.8515625 - 18.6875 * power), 1 / 0.1593017578125) * 10'000 / white;
}

// HLG codes the light of the scene, from 0 to 1. A screen shows it with a gain that depends on its brightness.
double sceneOfHlg(double code)
{
    return std::min(1.0, code <= 0.5 ? code * code / 3 : (std::exp((code - 0.55991073) / 0.17883277) + 0.28466892) / 12);
}

double gainOfHlg(double brightness)
{
    return std::pow(brightness, 0.2) * hlgPeak / white;
}

double codeOfLight(double light)
{
    return std::round(255 * std::pow(light, 1 / 2.4));
}

struct Curves {
    Curve<float, 4096> pq{lightOfPq};
    Curve<float, 4096> hlg{sceneOfHlg};
    Curve<float, 16'384> hlgGain{gainOfHlg};
    Curve<quint8, 65'536> code{codeOfLight};
};

void toneRow(const Curves &curves, bool isHlg, bool isWide, const quint16 *from, QRgb *to, int width)
{
    const auto &light = isHlg ? curves.hlg : curves.pq;
    for (int x = 0; x < width; ++x, from += 3) {
        float r = light.ofCode(from[0]);
        float g = light.ofCode(from[1]);
        float b = light.ofCode(from[2]);
        float gain = isHlg ? curves.hlgGain(0.2627F * r + 0.6780F * g + 0.0593F * b) : 1;
        if (isWide) {
            std::tie(r, g, b) = std::tuple(std::max(0.F, 1.6605F * r - 0.5876F * g - 0.0728F * b),
                std::max(0.F, -0.1246F * r + 1.1329F * g - 0.0083F * b), std::max(0.F, -0.0182F * r - 0.1006F * g + 1.1187F * b));
        }
        // Above the knee the strongest colour nears 1 without reaching it; the others follow, which keeps the hue.
        constexpr float knee = 0.6F;
        const float strongest = std::max({r, g, b});
        if (const float above = strongest * gain - knee; above > 0)
            gain = (knee + (1 - knee) * above / (above + 1 - knee)) / strongest;
        to[x] = qRgb(curves.code(r * gain), curves.code(g * gain), curves.code(b * gain));
    }
}

} // namespace

bool isHighRange(const AVFrame *frame)
{
    return frame->color_trc == AVCOL_TRC_SMPTE2084 || frame->color_trc == AVCOL_TRC_ARIB_STD_B67;
}

void toneDown(const AVFrame *original, const AVFrame *pixels, AVFrame *result)
{
    static const Curves curves;
    std::vector<int> rows(std::size_t(result->height));
    std::iota(rows.begin(), rows.end(), 0);
    QtConcurrent::blockingMap(rows, [&](int y) {
        toneRow(curves, original->color_trc == AVCOL_TRC_ARIB_STD_B67, original->color_primaries != AVCOL_PRI_BT709,
            reinterpret_cast<const quint16 *>(pixels->data[0] + ptrdiff_t(y) * pixels->linesize[0]),
            reinterpret_cast<QRgb *>(result->data[0] + ptrdiff_t(y) * result->linesize[0]), result->width);
    });
}
