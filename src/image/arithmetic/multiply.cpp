// Multiplication of images and by constants.
#include <kro/arithmetic.h>

#include "image/arithmetic/combine.h"

using namespace q6;
KRO_EXPORT_ARITHMETIC(kroiMul, withImage, Combine<Multiplication>)
KRO_EXPORT_ARITHMETIC(kroiMulC, withConstant, Combine<Multiplication>)
