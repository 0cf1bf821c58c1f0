/* Everything. Each area has a header of its own, which is also its manual. */
#ifndef KRO_KRO_H
#define KRO_KRO_H

#include <kro/arithmetic.h>
#include <kro/filters.h>
#include <kro/types.h>

#endif
