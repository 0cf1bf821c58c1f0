// Lanes<T, N>: N elements of type T in as many 16-byte registers as they need, used like one value.
//
//     Lanes<int16_t, 16> sum = widen<int16_t>(a) + widen<int16_t>(b);
//     return saturate<uint8_t>(sum >> 1);
//
// Operators work element by element; a single value stands for N equal ones. Comparisons give masks of all-one or zero
// elements for select(). Arithmetic of integers wraps unless the name says otherwise, and that of floats follows the
// caller's rounding mode.
#pragma once

#include <nmmintrin.h>

#include <cstdint>
#include <limits>
#include <type_traits>

// KRO_INLINE_LAMBDA stands behind a lambda's parameters. Instrumented code that is all inlined compiles for minutes.
#ifdef __SANITIZE_ADDRESS__
#define KRO_INLINE inline
#define KRO_INLINE_LAMBDA
#else
#define KRO_INLINE [[gnu::always_inline]] inline
#define KRO_INLINE_LAMBDA __attribute__((always_inline))
#endif

namespace q6 {

template <int bytes> struct IntegersOf;
template <> struct IntegersOf<1> {
    using Signed = int8_t;
    using Unsigned = uint8_t;
};
template <> struct IntegersOf<2> {
    using Signed = int16_t;
    using Unsigned = uint16_t;
};
template <> struct IntegersOf<4> {
    using Signed = int32_t;
    using Unsigned = uint32_t;
};
template <> struct IntegersOf<8> {
    using Signed = int64_t;
    using Unsigned = uint64_t;
};
template <class T> using SignedLike = typename IntegersOf<sizeof(T)>::Signed;  // the integers as wide as T
template <class T> using UnsignedLike = typename IntegersOf<sizeof(T)>::Unsigned;

template <class T, int N> struct Lanes {
    static_assert(N * sizeof(T) % 16 == 0, "lanes fill whole registers");
    using Element = T;
    typedef T Register __attribute__((vector_size(16)));
    // The same, with elements whose sums and products wrap.
    typedef std::conditional_t<std::is_floating_point_v<T>, T, UnsignedLike<T>> Wrapping
        __attribute__((vector_size(16)));
    static constexpr int size = N;
    static constexpr int perRegister = 16 / sizeof(T);
    static constexpr int registers = N / perRegister;

    Register r[registers];

    Lanes() = default;
    KRO_INLINE Lanes(T value) {
        Register all;
        if constexpr (std::is_same_v<T, float>) all = (Register)_mm_set1_ps(value);
        else if constexpr (std::is_same_v<T, double>) all = (Register)_mm_set1_pd(value);
        else if constexpr (sizeof(T) == 1) all = (Register)_mm_set1_epi8((char)value);
        else if constexpr (sizeof(T) == 2) all = (Register)_mm_set1_epi16((short)value);
        else if constexpr (sizeof(T) == 4) all = (Register)_mm_set1_epi32((int)value);
        else all = (Register)_mm_set1_epi64x((long long)value);
#pragma GCC unroll 32
        for (int i = 0; i < registers; ++i) r[i] = all;
    }

    KRO_INLINE static Lanes load(const void* p) {  // any address
        Lanes lanes;
#pragma GCC unroll 32
        for (int i = 0; i < registers; ++i) lanes.r[i] = (Register)_mm_loadu_si128((const __m128i*)p + i);
        return lanes;
    }
    KRO_INLINE void store(void* p) const {
#pragma GCC unroll 32
        for (int i = 0; i < registers; ++i) _mm_storeu_si128((__m128i*)p + i, (__m128i)r[i]);
    }

    T get(int i) const { return r[i / perRegister][i % perRegister]; }  // for the odd element: slow
    void set(int i, T value) { r[i / perRegister][i % perRegister] = value; }
};

// One element or lanes of them, for code that serves both.
template <class Value, class T> KRO_INLINE Value loadAs(const T* p) {
    if constexpr (std::is_same_v<Value, T>) {
        Value value;
        __builtin_memcpy(&value, p, sizeof value);
        return value;
    } else {
        return Value::load(p);
    }
}

// Builds lanes register by register: make(i) gives register i.
template <class Result, class Make> KRO_INLINE Result eachRegister(Make make) {
    Result result;
#pragma GCC unroll 32
    for (int i = 0; i < Result::registers; ++i) result.r[i] = (typename Result::Register)make(i);
    return result;
}

// The bits of one register as elements of type T.
template <class T, class Register> KRO_INLINE Lanes<T, 16 / sizeof(T)> asLanes(Register bits) {
    return eachRegister<Lanes<T, 16 / sizeof(T)>>([&](int) KRO_INLINE_LAMBDA { return bits; });
}

// The same lanes, which the compiler then copies where an instruction overwrites them; g++ loads them again otherwise.
template <class T, int N> KRO_INLINE Lanes<T, N> keptInRegisters(Lanes<T, N> a) {
#pragma GCC unroll 32
    for (int i = 0; i < Lanes<T, N>::registers; ++i) asm("" : "+x"(a.r[i]));
    return a;
}

// The same bits, read as elements of another type.
template <class To, class T, int N> KRO_INLINE auto bitsAs(Lanes<T, N> a) {
    return eachRegister<Lanes<To, N* int(sizeof(T)) / int(sizeof(To))>>([&](int i)
                                                                            KRO_INLINE_LAMBDA { return a.r[i]; });
}

// ---- Operators. Both sides may be lanes, or one of them a single value.

template <class T> using Same = std::type_identity_t<T>;
template <class T, int N> using Mask = Lanes<SignedLike<T>, N>;

#define KRO_LANES_OPERATOR(op, Result, Operand)                                                             \
    template <class T, int N> KRO_INLINE Result<T, N> operator op(Lanes<T, N> a, Lanes<T, N> b) {           \
        using R = typename Lanes<T, N>::Operand;                                                            \
        return eachRegister<Result<T, N>>([&](int i) KRO_INLINE_LAMBDA { return (R)a.r[i] op(R) b.r[i]; }); \
    }                                                                                                       \
    template <class T, int N> KRO_INLINE Result<T, N> operator op(Lanes<T, N> a, Same<T> b) {               \
        return a op Lanes<T, N>(b);                                                                         \
    }                                                                                                       \
    template <class T, int N> KRO_INLINE Result<T, N> operator op(Same<T> a, Lanes<T, N> b) {               \
        return Lanes<T, N>(a) op b;                                                                         \
    }
KRO_LANES_OPERATOR(+, Lanes, Wrapping)
KRO_LANES_OPERATOR(-, Lanes, Wrapping)
KRO_LANES_OPERATOR(*, Lanes, Wrapping)
KRO_LANES_OPERATOR(/, Lanes, Register)
KRO_LANES_OPERATOR(==, Mask, Register)
KRO_LANES_OPERATOR(!=, Mask, Register)
KRO_LANES_OPERATOR(<, Mask, Register)
KRO_LANES_OPERATOR(<=, Mask, Register)
KRO_LANES_OPERATOR(>, Mask, Register)
KRO_LANES_OPERATOR(>=, Mask, Register)
#undef KRO_LANES_OPERATOR

#define KRO_LANES_BIT_OPERATOR(op)                                                                                     \
    template <class T, int N> KRO_INLINE Lanes<T, N> operator op(Lanes<T, N> a, Lanes<T, N> b) {                       \
        return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA { return (__m128i)a.r[i] op(__m128i) b.r[i]; }); \
    }                                                                                                                  \
    template <class T, int N> KRO_INLINE Lanes<T, N> operator op(Lanes<T, N> a, Same<T> b) {                           \
        return a op Lanes<T, N>(b);                                                                                    \
    }
KRO_LANES_BIT_OPERATOR(&)
KRO_LANES_BIT_OPERATOR(|)
KRO_LANES_BIT_OPERATOR(^)
#undef KRO_LANES_BIT_OPERATOR

template <class T, int N> KRO_INLINE Lanes<T, N> operator~(Lanes<T, N> a) {
    return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA { return ~(__m128i)a.r[i]; });
}
template <class T, int N> KRO_INLINE Lanes<T, N> operator-(Lanes<T, N> a) {
    return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA { return -(typename Lanes<T, N>::Wrapping)a.r[i]; });
}

// Shifts by one count for all elements; a right shift keeps the sign of signed elements. Counts as large as the
// element or larger shift everything out. Elements of 2, 4 and 8 bytes, except signed right shifts of 8.
template <class T, int N> KRO_INLINE Lanes<T, N> operator<<(Lanes<T, N> a, int count) {
    static_assert(sizeof(T) > 1);
    const __m128i by = _mm_cvtsi32_si128(count);
    return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA {
        if constexpr (sizeof(T) == 2) return _mm_sll_epi16((__m128i)a.r[i], by);
        else if constexpr (sizeof(T) == 4) return _mm_sll_epi32((__m128i)a.r[i], by);
        else return _mm_sll_epi64((__m128i)a.r[i], by);
    });
}
template <class T, int N> KRO_INLINE Lanes<T, N> operator>>(Lanes<T, N> a, int count) {
    static_assert(sizeof(T) > 1 && (sizeof(T) < 8 || std::is_unsigned_v<T>));
    const __m128i by = _mm_cvtsi32_si128(count);
    return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA {
        const __m128i x = (__m128i)a.r[i];
        if constexpr (sizeof(T) == 2) return std::is_signed_v<T> ? _mm_sra_epi16(x, by) : _mm_srl_epi16(x, by);
        else if constexpr (sizeof(T) == 4) return std::is_signed_v<T> ? _mm_sra_epi32(x, by) : _mm_srl_epi32(x, by);
        else return _mm_srl_epi64(x, by);
    });
}

// a where the mask is all ones, b where it is zero.
template <class M, class T, int N> KRO_INLINE Lanes<T, N> select(Lanes<M, N> mask, Lanes<T, N> a, Lanes<T, N> b) {
    static_assert(sizeof(M) == sizeof(T));
    return eachRegister<Lanes<T, N>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_blendv_epi8((__m128i)b.r[i], (__m128i)a.r[i], (__m128i)mask.r[i]); });
}

// The opposite of a <= b, in one instruction: true also where one of them is NaN.
template <int N> KRO_INLINE Lanes<int32_t, N> isGreaterOrNaN(Lanes<float, N> a, Lanes<float, N> b) {
    return eachRegister<Lanes<int32_t, N>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_cmpnle_ps((__m128)a.r[i], (__m128)b.r[i]); });
}

// True when the mask of a comparison is set somewhere.
template <class M, int N> KRO_INLINE bool any(Lanes<M, N> mask) {
    __m128i all = (__m128i)mask.r[0];
#pragma GCC unroll 32
    for (int i = 1; i < mask.registers; ++i) all |= (__m128i)mask.r[i];
    return !_mm_testz_si128(all, all);
}

// Bit i is the sign of element i, for elements of 4 and 8 bytes: the mask of a comparison as an integer.
template <class T, int N> KRO_INLINE uint32_t signBits(Lanes<T, N> a) {
    static_assert(N <= 32 && sizeof(T) >= 4);
    uint32_t bits = 0;
#pragma GCC unroll 32
    for (int i = 0; i < a.registers; ++i) {
        bits |= uint32_t(sizeof(T) == 4 ? _mm_movemask_ps((__m128)a.r[i]) : _mm_movemask_pd((__m128d)a.r[i]))
                << (i * a.perRegister);
    }
    return bits;
}

// ---- Element-wise functions that are one instruction each. The table says which for which type.

namespace instruction {
#define KRO_INSTRUCTION(name, T, intrinsic, V) \
    KRO_INLINE V name(T, V a, V b) { return intrinsic(a, b); }
// From 15 on, g++ turns the intrinsics for floats into comparisons. In loops it often fails to turn them back, which
// made filters take half as long again, and long sorts compiled for a minute.
#if __GNUC__ >= 15 && !defined __AVX__  // among AVX instructions, this one can be slow
#define KRO_FLOAT_INSTRUCTION(name, T, code, type, V)  \
    KRO_INLINE V name(T, V a, V b) {                   \
        asm(#code #type " %1, %0" : "+x"(a) : "x"(b)); \
        return a;                                      \
    }
#else
#define KRO_FLOAT_INSTRUCTION(name, T, code, type, V) KRO_INSTRUCTION(name, T, _mm_##code##_##type, V)
#endif
KRO_INSTRUCTION(minimum, uint8_t, _mm_min_epu8, __m128i)
KRO_INSTRUCTION(minimum, int8_t, _mm_min_epi8, __m128i)
KRO_INSTRUCTION(minimum, uint16_t, _mm_min_epu16, __m128i)
KRO_INSTRUCTION(minimum, int16_t, _mm_min_epi16, __m128i)
KRO_INSTRUCTION(minimum, uint32_t, _mm_min_epu32, __m128i)
KRO_INSTRUCTION(minimum, int32_t, _mm_min_epi32, __m128i)
KRO_FLOAT_INSTRUCTION(minimum, float, min, ps, __m128)
KRO_FLOAT_INSTRUCTION(minimum, double, min, pd, __m128d)
KRO_INSTRUCTION(maximum, uint8_t, _mm_max_epu8, __m128i)
KRO_INSTRUCTION(maximum, int8_t, _mm_max_epi8, __m128i)
KRO_INSTRUCTION(maximum, uint16_t, _mm_max_epu16, __m128i)
KRO_INSTRUCTION(maximum, int16_t, _mm_max_epi16, __m128i)
KRO_INSTRUCTION(maximum, uint32_t, _mm_max_epu32, __m128i)
KRO_INSTRUCTION(maximum, int32_t, _mm_max_epi32, __m128i)
KRO_FLOAT_INSTRUCTION(maximum, float, max, ps, __m128)
KRO_FLOAT_INSTRUCTION(maximum, double, max, pd, __m128d)
KRO_INSTRUCTION(addSaturated, uint8_t, _mm_adds_epu8, __m128i)
KRO_INSTRUCTION(addSaturated, int8_t, _mm_adds_epi8, __m128i)
KRO_INSTRUCTION(addSaturated, uint16_t, _mm_adds_epu16, __m128i)
KRO_INSTRUCTION(addSaturated, int16_t, _mm_adds_epi16, __m128i)
KRO_INSTRUCTION(subtractSaturated, uint8_t, _mm_subs_epu8, __m128i)
KRO_INSTRUCTION(subtractSaturated, int8_t, _mm_subs_epi8, __m128i)
KRO_INSTRUCTION(subtractSaturated, uint16_t, _mm_subs_epu16, __m128i)
KRO_INSTRUCTION(subtractSaturated, int16_t, _mm_subs_epi16, __m128i)
KRO_INSTRUCTION(averageUp, uint8_t, _mm_avg_epu8, __m128i)
KRO_INSTRUCTION(averageUp, uint16_t, _mm_avg_epu16, __m128i)
KRO_INSTRUCTION(multiplyHigh, uint16_t, _mm_mulhi_epu16, __m128i)
KRO_INSTRUCTION(multiplyHigh, int16_t, _mm_mulhi_epi16, __m128i)
KRO_INSTRUCTION(multiplyHighRounded, int16_t, _mm_mulhrs_epi16, __m128i)
#undef KRO_FLOAT_INSTRUCTION
#undef KRO_INSTRUCTION
}  // namespace instruction

#define KRO_LANES_FUNCTION(name)                                                                                   \
    template <class T, int N> KRO_INLINE Lanes<T, N> name(Lanes<T, N> a, Lanes<T, N> b) {                          \
        return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA {                                            \
            if constexpr (std::is_same_v<T, float>) return instruction::name(T(), (__m128)a.r[i], (__m128)b.r[i]); \
            else if constexpr (std::is_same_v<T, double>)                                                          \
                return instruction::name(T(), (__m128d)a.r[i], (__m128d)b.r[i]);                                   \
            else return instruction::name(T(), (__m128i)a.r[i], (__m128i)b.r[i]);                                  \
        });                                                                                                        \
    }
KRO_LANES_FUNCTION(minimum)  // of floats: b where one is NaN or both are zero
KRO_LANES_FUNCTION(maximum)  // likewise
KRO_LANES_FUNCTION(addSaturated)
KRO_LANES_FUNCTION(subtractSaturated)
KRO_LANES_FUNCTION(averageUp)            // (a + b + 1) / 2 of unsigned elements
KRO_LANES_FUNCTION(multiplyHigh)         // the upper 16 bits of 32-bit products
KRO_LANES_FUNCTION(multiplyHighRounded)  // products over 2^15, halves rounded up
#undef KRO_LANES_FUNCTION

// Products of neighbours, added in pairs: a[0] * b[0] + a[1] * b[1] and so on. Only four times -32768 does not fit.
template <int N> KRO_INLINE Lanes<int32_t, N / 2> multiplyAddPairs(Lanes<int16_t, N> a, Lanes<int16_t, N> b) {
    return eachRegister<Lanes<int32_t, N / 2>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_madd_epi16((__m128i)a.r[i], (__m128i)b.r[i]); });
}
// The same with bytes; sums that 16 bits do not hold are saturated.
template <int N> KRO_INLINE Lanes<int16_t, N / 2> multiplyAddPairs(Lanes<uint8_t, N> a, Lanes<int8_t, N> b) {
    return eachRegister<Lanes<int16_t, N / 2>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_maddubs_epi16((__m128i)a.r[i], (__m128i)b.r[i]); });
}

// The magnitude; the lowest integer stays as it is, read as unsigned its magnitude. Floats lose their sign bit.
template <class T, int N> KRO_INLINE Lanes<T, N> absolute(Lanes<T, N> a) {
    if constexpr (std::is_floating_point_v<T>)
        return a & bitsAs<T>(Lanes<SignedLike<T>, N>(std::numeric_limits<SignedLike<T>>::max()));
    else
        return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA {
            if constexpr (sizeof(T) == 1) return _mm_abs_epi8((__m128i)a.r[i]);
            else if constexpr (sizeof(T) == 2) return _mm_abs_epi16((__m128i)a.r[i]);
            else return _mm_abs_epi32((__m128i)a.r[i]);
        });
}

template <int N> KRO_INLINE Lanes<float, N> squareRoot(Lanes<float, N> a) {
    return eachRegister<Lanes<float, N>>([&](int i) KRO_INLINE_LAMBDA { return _mm_sqrt_ps((__m128)a.r[i]); });
}
template <int N> KRO_INLINE Lanes<double, N> squareRoot(Lanes<double, N> a) {
    return eachRegister<Lanes<double, N>>([&](int i) KRO_INLINE_LAMBDA { return _mm_sqrt_pd((__m128d)a.r[i]); });
}

// Whole numbers as floats; mode is one of _MM_FROUND_TO_NEAREST_INT, _TO_NEG_INF, _TO_POS_INF, _TO_ZERO,
// _CUR_DIRECTION.
template <int mode, class T, int N> KRO_INLINE Lanes<T, N> roundWhole(Lanes<T, N> a) {
    return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA {
        if constexpr (std::is_same_v<T, float>) return _mm_round_ps((__m128)a.r[i], mode | _MM_FROUND_NO_EXC);
        else return _mm_round_pd((__m128d)a.r[i], mode | _MM_FROUND_NO_EXC);
    });
}

// The elements of a and b by turns: a[0], b[0], a[1], b[1] and so on.
template <class T, int N> KRO_INLINE Lanes<T, 2 * N> interleave(Lanes<T, N> a, Lanes<T, N> b) {
    return eachRegister<Lanes<T, 2 * N>>([&](int i) KRO_INLINE_LAMBDA {
        const __m128i x = (__m128i)a.r[i / 2], y = (__m128i)b.r[i / 2];
        if constexpr (sizeof(T) == 1) return i % 2 ? _mm_unpackhi_epi8(x, y) : _mm_unpacklo_epi8(x, y);
        else if constexpr (sizeof(T) == 2) return i % 2 ? _mm_unpackhi_epi16(x, y) : _mm_unpacklo_epi16(x, y);
        else if constexpr (sizeof(T) == 4) return i % 2 ? _mm_unpackhi_epi32(x, y) : _mm_unpacklo_epi32(x, y);
        else return i % 2 ? _mm_unpackhi_epi64(x, y) : _mm_unpacklo_epi64(x, y);
    });
}
// The first half of the elements by turns with the second half.
template <class T, int N> KRO_INLINE Lanes<T, N> interleaveHalves(Lanes<T, N> a) {
    if constexpr (a.registers == 1) {
        Lanes<T, N> upper, result;
        upper.r[0] = (typename Lanes<T, N>::Register)_mm_srli_si128((__m128i)a.r[0], 8);
        result.r[0] = interleave(a, upper).r[0];
        return result;
    } else {
        const auto half = [&](int first) KRO_INLINE_LAMBDA {
            return eachRegister<Lanes<T, N / 2>>([&](int i) KRO_INLINE_LAMBDA { return a.r[first + i]; });
        };
        return interleave(half(0), half(a.registers / 2));
    }
}
// The undoing of interleave(): every other element, from the first or from the second on. Elements of 4 bytes.
template <class T, int N> KRO_INLINE Lanes<T, N / 2> evenElements(Lanes<T, N> a) {
    static_assert(sizeof(T) == 4);
    return eachRegister<Lanes<T, N / 2>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_shuffle_ps((__m128)a.r[2 * i], (__m128)a.r[2 * i + 1], 0x88); });
}
template <class T, int N> KRO_INLINE Lanes<T, N / 2> oddElements(Lanes<T, N> a) {
    static_assert(sizeof(T) == 4);
    return eachRegister<Lanes<T, N / 2>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_shuffle_ps((__m128)a.r[2 * i], (__m128)a.r[2 * i + 1], 0xDD); });
}

inline constexpr uint8_t nowhere = 0x80;  // as a place for tableAt()

// Places in a table of sixteen bytes become what stands there, and 0 where their highest bit is set.
template <int N> KRO_INLINE Lanes<uint8_t, N> tableAt(Lanes<uint8_t, 16> table, Lanes<uint8_t, N> places) {
    return eachRegister<Lanes<uint8_t, N>>(
        [&](int i) KRO_INLINE_LAMBDA { return _mm_shuffle_epi8((__m128i)table.r[0], (__m128i)places.r[i]); });
}

// ---- Neighbours

// Every element `places` further up, with zeros in the first places.
template <int places, class T, int N> KRO_INLINE Lanes<T, N> movedUp(Lanes<T, N> a) {
    constexpr int whole = places / Lanes<T, N>::perRegister, bytes = places % Lanes<T, N>::perRegister * int(sizeof(T));
    return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA {
        const __m128i none = _mm_setzero_si128();
        const __m128i upper = i < whole ? none : (__m128i)a.r[i - whole];
        if constexpr (bytes == 0) return upper;
        else return _mm_alignr_epi8(upper, i <= whole ? none : (__m128i)a.r[i - whole - 1], (16 - bytes) % 16);
    });
}

// Every element plus all those before it that stand a multiple of `places` away.
template <int places, class T, int N> KRO_INLINE Lanes<T, N> runningSums(Lanes<T, N> a) {
    if constexpr (places < N) return runningSums<2 * places>(a + movedUp<places>(a));
    else return a;
}

// N elements that repeat the last `count` ones, which stand in one register.
template <int count, int N, class T, int M> KRO_INLINE Lanes<T, N> repeatedLast(Lanes<T, M> a) {
    constexpr int perRegister = a.perRegister;
    static_assert(count <= perRegister && N % count == 0);
    return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA {
        typedef char Bytes __attribute__((vector_size(16)));
        Bytes from = {};
#pragma GCC unroll 16
        for (int b = 0; b < 16; ++b) {
            const int element = perRegister - count + (i * perRegister + b / int(sizeof(T))) % count;
            from[b] = char(element * int(sizeof(T)) + b % int(sizeof(T)));
        }
        return _mm_shuffle_epi8((__m128i)a.r[a.registers - 1], (__m128i)from);
    });
}

// ---- Conversions

// 32-bit integers from floats: in the current rounding mode or toward zero; what does not fit gives the lowest integer.
template <int N> KRO_INLINE Lanes<int32_t, N> roundToInt(Lanes<float, N> a) {
    return eachRegister<Lanes<int32_t, N>>([&](int i) KRO_INLINE_LAMBDA { return _mm_cvtps_epi32((__m128)a.r[i]); });
}
template <int N> KRO_INLINE Lanes<int32_t, N> truncateToInt(Lanes<float, N> a) {
    return eachRegister<Lanes<int32_t, N>>([&](int i) KRO_INLINE_LAMBDA { return _mm_cvttps_epi32((__m128)a.r[i]); });
}
template <int N> KRO_INLINE Lanes<int32_t, N> roundToInt(Lanes<double, N> a) {
    return eachRegister<Lanes<int32_t, N>>([&](int i) KRO_INLINE_LAMBDA {
        return _mm_unpacklo_epi64(_mm_cvtpd_epi32((__m128d)a.r[2 * i]), _mm_cvtpd_epi32((__m128d)a.r[2 * i + 1]));
    });
}
template <int N> KRO_INLINE Lanes<int32_t, N> truncateToInt(Lanes<double, N> a) {
    return eachRegister<Lanes<int32_t, N>>([&](int i) KRO_INLINE_LAMBDA {
        return _mm_unpacklo_epi64(_mm_cvttpd_epi32((__m128d)a.r[2 * i]), _mm_cvttpd_epi32((__m128d)a.r[2 * i + 1]));
    });
}

// Single precision, rounded in the current mode.
template <int N> KRO_INLINE Lanes<float, N> toFloat(Lanes<float, N> a) { return a; }
template <int N> KRO_INLINE Lanes<float, N> toFloat(Lanes<int32_t, N> a) {
    return eachRegister<Lanes<float, N>>([&](int i) KRO_INLINE_LAMBDA { return _mm_cvtepi32_ps((__m128i)a.r[i]); });
}
template <int N> KRO_INLINE Lanes<float, N> toFloat(Lanes<double, N> a) {
    return eachRegister<Lanes<float, N>>([&](int i) KRO_INLINE_LAMBDA {
        return _mm_movelh_ps(_mm_cvtpd_ps((__m128d)a.r[2 * i]), _mm_cvtpd_ps((__m128d)a.r[2 * i + 1]));
    });
}

// The same values in a wider type that holds them all: integers in wider integers or floats, floats in doubles.
template <class To, class T, int N> KRO_INLINE Lanes<To, N> widen(Lanes<T, N> a) {
    if constexpr (std::is_same_v<To, T>) {
        return a;
    } else if constexpr (std::is_same_v<To, double> && (std::is_same_v<T, float> || std::is_same_v<T, int32_t>)) {
        return eachRegister<Lanes<To, N>>([&](int i) KRO_INLINE_LAMBDA {
            const __m128i both = (__m128i)a.r[i / 2], half = i % 2 ? _mm_unpackhi_epi64(both, both) : both;
            if constexpr (std::is_same_v<T, float>) return _mm_cvtps_pd((__m128)half);
            else return _mm_cvtepi32_pd(half);
        });
    } else if constexpr (std::is_same_v<To, double> && std::is_same_v<T, uint32_t>) {
        return absolute(widen<double>(bitsAs<int32_t>(a ^ 0x80000000u)) + 0x1p31);  // rounding down would give -0.0
    } else if constexpr (std::is_floating_point_v<To>) {
        static_assert(sizeof(T) < 4, "not every value fits");
        if constexpr (std::is_same_v<To, float>) return toFloat(widen<int32_t>(a));
        else return widen<double>(widen<int32_t>(a));
    } else if constexpr (sizeof(To) == 2 * sizeof(T)) {
        static_assert(std::is_signed_v<To> || std::is_unsigned_v<T>, "negative values do not fit");
        return eachRegister<Lanes<To, N>>([&](int i) KRO_INLINE_LAMBDA {
            const __m128i x = (__m128i)a.r[i / 2], none = _mm_setzero_si128();
            if constexpr (std::is_unsigned_v<T>) {
                if constexpr (sizeof(T) == 1) return i % 2 ? _mm_unpackhi_epi8(x, none) : _mm_cvtepu8_epi16(x);
                else if constexpr (sizeof(T) == 2) return i % 2 ? _mm_unpackhi_epi16(x, none) : _mm_cvtepu16_epi32(x);
                else return i % 2 ? _mm_unpackhi_epi32(x, none) : _mm_cvtepu32_epi64(x);
            } else {
                const __m128i half = i % 2 ? _mm_unpackhi_epi64(x, x) : x;
                if constexpr (sizeof(T) == 1) return _mm_cvtepi8_epi16(half);
                else if constexpr (sizeof(T) == 2) return _mm_cvtepi16_epi32(half);
                else return _mm_cvtepi32_epi64(half);
            }
        });
    } else if constexpr (std::is_same_v<T, uint8_t> && sizeof(To) == 4) {  // in one shuffle instead of two
        return eachRegister<Lanes<To, N>>([&](int i) KRO_INLINE_LAMBDA {
            const int first = int(0x80808000) + i % 4 * 4;
            return _mm_shuffle_epi8((__m128i)a.r[i / 4], _mm_setr_epi32(first, first + 1, first + 2, first + 3));
        });
    } else {
        static_assert(sizeof(To) > 2 * sizeof(T));
        using Between = std::conditional_t<std::is_signed_v<T>, typename IntegersOf<2 * sizeof(T)>::Signed,
                                           typename IntegersOf<2 * sizeof(T)>::Unsigned>;
        return widen<To>(widen<Between>(a));
    }
}

template <int N> KRO_INLINE Lanes<float, N> toFloat(Lanes<uint32_t, N> a) {  // only the sum is rounded
    return toFloat(bitsAs<int32_t>(a >> 16)) * 0x1p16f + toFloat(bitsAs<int32_t>(a & 0xFFFFu));
}
template <class T, int N> KRO_INLINE Lanes<float, N> toFloat(Lanes<T, N> a) { return widen<float>(a); }

// Unsigned elements twice as wide, from their lower and their upper halves.
template <class T, int N> KRO_INLINE auto join(Lanes<T, N> low, Lanes<T, N> high) {
    return bitsAs<typename IntegersOf<2 * sizeof(T)>::Unsigned>(interleave(low, high));
}

// Exact products of 8- or 16-bit integers, in elements twice as wide.
template <class T, int N> KRO_INLINE auto multiplyExact(Lanes<T, N> a, Lanes<T, N> b) {
    using Wide = std::conditional_t<std::is_signed_v<T>, typename IntegersOf<2 * sizeof(T)>::Signed,
                                    typename IntegersOf<2 * sizeof(T)>::Unsigned>;
    if constexpr (sizeof(T) == 1) {
        return widen<Wide>(a) * widen<Wide>(b);
    } else {
        return bitsAs<Wide>(join(a * b, multiplyHigh(a, b)));
    }
}

// Integers in an integer type that may not hold them all: the nearest value that it has. Sources up to 32 bits.
template <class To, class T, int N> KRO_INLINE Lanes<To, N> saturate(Lanes<T, N> a) {
    using Limits = std::numeric_limits<To>;
    if constexpr (std::is_same_v<To, T>) {
        return a;
    } else if constexpr (sizeof(To) > sizeof(T)) {
        if constexpr (std::is_signed_v<T> && std::is_unsigned_v<To>) return widen<To>(saturate<UnsignedLike<T>>(a));
        else return widen<To>(a);
    } else if constexpr (std::is_unsigned_v<T>) {
        const auto limited = bitsAs<SignedLike<T>>(minimum(a, Lanes<T, N>(T(Limits::max()))));
        if constexpr (sizeof(To) == sizeof(T)) return bitsAs<To>(limited);
        else return saturate<To>(limited);
    } else if constexpr (sizeof(To) == sizeof(T)) {
        return bitsAs<To>(maximum(a, Lanes<T, N>(T(0))));
    } else if constexpr (2 * sizeof(To) == sizeof(T)) {
        return eachRegister<Lanes<To, N>>([&](int i) KRO_INLINE_LAMBDA {
            const __m128i low = (__m128i)a.r[2 * i], high = (__m128i)a.r[2 * i + 1];
            if constexpr (std::is_same_v<To, uint8_t>) return _mm_packus_epi16(low, high);
            else if constexpr (std::is_same_v<To, int8_t>) return _mm_packs_epi16(low, high);
            else if constexpr (std::is_same_v<To, uint16_t>) return _mm_packus_epi32(low, high);
            else return _mm_packs_epi32(low, high);
        });
    } else {
        return saturate<To>(saturate<typename IntegersOf<sizeof(T) / 2>::Signed>(a));
    }
}

}  // namespace q6
