/*
 * Times one level of a wavelet transform, either splitting an image into four subbands or joining
 * them again. Both directions use the same regions of the same two images and only swap source and
 * destination. The record has to be initialised for the direction and channels that are then run.
 */
#include <kro/wavelets.h>

#include "support/relative.h"

using namespace bench;

// Filters of 9 and 7 taps. The subbands are the quarters of one image, and the regions leave room for the margins.
void wavelets(benchmark::State& state, bool isForward, int channels) {
    const float taps[] = {0.03f, -0.02f, -0.08f, 0.27f, 0.6f, 0.27f, -0.08f, -0.02f, 0.03f};
    Image<float> image(channels), quarters(channels);
    // At 1280 x 720 a subband is 636 x 356, so the whole region of 1272 x 712 keeps 4 pixels free
    // on every side, and a subband keeps 2 within its quarter of 640 x 360.
    const Size2D half = {size.width / 2 - 4, size.height / 2 - 4};
    float *const whole = image.at(4, 4), *bands[4];
    // Evaluated from left to right, so i = 3 gives x = 2 + 1280 / 2 and y = 2 + 720 / 2.
    for (int i = 0; i < 4; ++i) bands[i] = quarters.at(2 + i % 2 * size.width / 2, 2 + i / 2 * size.height / 2);
    std::vector<uint8_t> spec(1 << 12), buffer(1 << 14);
    const auto forward = (WtFwdSpec*)spec.data();
    const auto inverse = (WtInvSpec*)spec.data();
    if (isForward) (channels == 1 ? kroiWTFwdInit_32f_C1R : kroiWTFwdInit_32f_C3R)(forward, taps, 9, 4, taps, 7, 4);
    else (channels == 1 ? kroiWTInvInit_32f_C1R : kroiWTInvInit_32f_C3R)(inverse, taps, 7, 3, taps, 9, 4);
    const auto analyse = channels == 1 ? kroiWTFwd_32f_C1R : kroiWTFwd_32f_C3R;
    const auto synthesise = channels == 1 ? kroiWTInv_32f_C1R : kroiWTInv_32f_C3R;
    const int step = image.step;
    relativeToCopy(state, image.bytes, [&] {
        if (isForward)
            analyse(whole, step, bands[0], step, bands[1], step, bands[2], step, bands[3], step, half, forward,
                    buffer.data());
        else
            synthesise(bands[0], step, bands[1], step, bands[2], step, bands[3], step, half, whole, step, inverse,
                       buffer.data());
    });
}
BENCHMARK_CAPTURE(wavelets, forward_C1, true, 1);
BENCHMARK_CAPTURE(wavelets, inverse_C1, false, 1);
BENCHMARK_CAPTURE(wavelets, forward_C3, true, 3);
BENCHMARK_CAPTURE(wavelets, inverse_C3, false, 3);
