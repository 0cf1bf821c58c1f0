/* Types, status codes and enumerations that all functions share. */
#ifndef KRO_TYPES_H
#define KRO_TYPES_H

#include <stdint.h>

/* Every function returns a status: 0 means success, a negative value an error found before anything was written,
   a positive value a warning (the result is there). When several arguments are bad, the first failed check decides. */
typedef enum StatusCode {
    StatusBadTransformKind = -233,
    StatusSizeTooLarge = -232,
    StatusBadDirection = -231,
    StatusBadAlgType = -228,
    StatusNotEven = -227,
    StatusBadBorder = -225,
    StatusBadRoundMode = -213,
    StatusBadFraction = -212,
    StatusBadWeight = -211,
    StatusZeroDenominator = -210,
    StatusBadNoiseLevel = -125,
    StatusStepNotMultiple = -108,
    StatusTooFewHistogramLevels = -107,
    StatusTooFewLutLevels = -106,
    StatusBadChannelOrder = -60,
    StatusUnsupportedDataType = -59,
    StatusBadQuad = -58,
    StatusBadRect = -57,
    StatusBadCoefficients = -56,
    StatusUnsupportedChannels = -53,
    StatusZeroKernelDivisor = -51,
    StatusBadAlphaType = -50,
    StatusZeroParameter = -49,
    StatusBadChannel = -47,
    StatusStepTooSmall = -37,
    StatusNegativeEpsilon = -36,
    StatusBadAnchor = -34,
    StatusBadMaskSize = -33,
    StatusBadResizeFactor = -24,
    StatusBadInterpolation = -23,
    StatusBadAxis = -22,
    StatusZeroMoment = -21,
    StatusBadThresholds = -19,
    StatusBadNormFlag = -18,
    StatusBadOrder = -17,
    StatusBadStep = -16,
    StatusUnsupportedMode = -14,
    StatusRecordMismatch = -13,
    StatusBadScaleRange = -12,
    StatusOutOfRange = -11,
    StatusDivByZero = -10,
    StatusBadBuffer = -9,
    StatusNullPointer = -8,
    StatusBadInterval = -7,
    StatusBadSize = -6,
    StatusBadArgument = -5,
    StatusOk = 0,
    WarningNothingDone = 1,
    WarningDivByZero = 2,
    WarningSqrtNegative = 3,
    WarningLnZero = 7,
    WarningLnNegative = 8,
    WarningOverflow = 12,
    WarningUnderflow = 17,
    WarningSingularity = 18,
    WarningDomain = 19,
    WarningNotParallelogram = 28,
    WarningNoIntersection = 29,
    WarningNoOverlap = 30,
    WarningEvenWeight = 39,
    WarningRoiOutsideVolume = 40,
    WarningAntialiasingIgnored = 46,
    WarningRegionReduced = 48,
    WarningAccurateIgnored = 52
} StatusCode;

/* Sizes, points and regions. The names that end in L hold 64-bit values and belong to the _L functions. */
typedef struct Size2D { int32_t width, height; } Size2D;
typedef struct Size2DL { int64_t width, height; } Size2DL;
typedef struct Point2D { int32_t x, y; } Point2D;
typedef struct Point2DL { int64_t x, y; } Point2DL;
typedef struct Rect2D { int32_t x, y, width, height; } Rect2D;
typedef struct Rect2DL { int64_t x, y, width, height; } Rect2DL;
typedef struct Size3D { int32_t width, height, depth; } Size3D;
typedef struct Size3DL { int64_t width, height, depth; } Size3DL;
typedef struct Cuboid3D { int32_t x, y, z, width, height, depth; } Cuboid3D;

/* Complex elements: 16sc, 32sc and 32fc. */
typedef struct Complex16s { int16_t re, im; } Complex16s;
typedef struct Complex32s { int32_t re, im; } Complex32s;
typedef struct Complex32f { float re, im; } Complex32f;

typedef enum DataType {
    DataType8u = 1, DataType16u = 5, DataType16s = 7, DataType32s = 11, DataType32f = 13, DataType64f = 19
} DataType;

/* A border type is a kind plus the sides beyond which the source is readable memory. */
typedef enum BorderType {
    BorderReplicate = 1,       /* the nearest pixel */
    BorderMirror = 3,          /* reflection, the edge pixel not repeated */
    BorderMirrorRepeat = 4,    /* reflection, the edge pixel repeated */
    BorderConstant = 6,        /* the caller's value for each channel */
    BorderUntouched = 7,       /* destination pixels without a source are not written */
    BorderInMemTop = 0x10, BorderInMemBottom = 0x20, BorderInMemLeft = 0x40, BorderInMemRight = 0x80,
    BorderInMem = 0xF0         /* every side is readable memory */
} BorderType;

typedef enum RoundMode {
    RoundZero = 0,             /* toward zero */
    RoundNear = 1,             /* to nearest, halves to even */
    RoundFinancial = 2,        /* to nearest, halves away from zero */
    RoundAccurate = 16         /* a flag for the linear filter's initialiser */
} RoundMode;

typedef enum HintAlgorithm { HintNone = 0, HintFast = 1, HintAccurate = 2 } HintAlgorithm;
typedef enum CmpOp { CmpLess = 0, CmpLessEq = 1, CmpEq = 2, CmpGreaterEq = 3, CmpGreater = 4 } CmpOp;

#endif
