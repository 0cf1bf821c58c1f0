// Addition of images and of constants.
#include <kro/arithmetic.h>

#include "image/arithmetic/combine.h"

using namespace q6;
KRO_EXPORT_ARITHMETIC(kroiAdd, withImage, Combine<Addition>)
KRO_EXPORT_ARITHMETIC(kroiAddC, withConstant, Combine<Addition>)
