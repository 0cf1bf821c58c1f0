/* Everything. Each area has a header of its own, which is also its manual. */
#ifndef KRO_KRO_H
#define KRO_KRO_H

#include <kro/adaptive_threshold.h>
#include <kro/arithmetic.h>
#include <kro/bilateral.h>
#include <kro/bilinear_warp.h>
#include <kro/block_dct.h>
#include <kro/borders.h>
#include <kro/coefficients.h>
#include <kro/compare.h>
#include <kro/composition.h>
#include <kro/convert.h>
#include <kro/convolution.h>
#include <kro/copy.h>
#include <kro/extrema_filters.h>
#include <kro/filters.h>
#include <kro/fixed_filters.h>
#include <kro/histograms.h>
#include <kro/generate.h>
#include <kro/logic.h>
#include <kro/median.h>
#include <kro/lookup.h>
#include <kro/memory.h>
#include <kro/mirror.h>
#include <kro/moments.h>
#include <kro/norms.h>
#include <kro/smoothing.h>
#include <kro/perspective.h>
#include <kro/spectra.h>
#include <kro/statistics.h>
#include <kro/norms.h>
#include <kro/remap.h>
#include <kro/resize.h>
#include <kro/spectra.h>
#include <kro/statistics.h>
#include <kro/threshold.h>
#include <kro/transforms.h>
#include <kro/types.h>
#include <kro/version.h>
#include <kro/warp.h>
#include <kro/window.h>
#include <kro/window_sums.h>

#endif
