// Subtraction of images and of constants.
#include <kro/arithmetic.h>

#include "image/arithmetic/combine.h"

using namespace q6;
KRO_EXPORT_ARITHMETIC(kroiSub, withImage, Combine<Subtraction>)
KRO_EXPORT_ARITHMETIC(kroiSubC, withConstant, Combine<Subtraction>)
