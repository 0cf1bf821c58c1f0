// The floating-point environment, the processor, the core library and the version record.
#include <gtest/gtest.h>
#include <kro/version.h>

#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>
#include <map>
#include <utility>

#include "core/caches.h"
#include "core/core.h"
#include "frame/float_environment.h"
#include "frame/processor.h"
#include "frame/rounding.h"

using namespace q6;

namespace {

class FloatEnvironment : public testing::Test {  // leaves the environment as it found it
    const uint32_t ssx = ps_get_ssx(), fpu = ps_get_cw_fpu();
    void TearDown() override {
        ps_clear_fpu();
        kro_set_cw_fpu(fpu);
        kro_set_cw_ssx(ssx);
    }
};

// A processor whose answers the test writes down.
class OtherProcessor : public testing::Test {
protected:
    static inline std::map<uint32_t, CpuidRegisters> leaves;
    static inline uint32_t saved;
    static constexpr uint32_t osxsave = 1u << 27, avx = 1u << 28;

    static CpuidRegisters answer(uint32_t leaf) { return leaves[leaf]; }
    static uint32_t savedRegisters() {
        EXPECT_TRUE(leaves[1].ecx & osxsave) << "the instruction would fault";
        return saved;
    }
    const Processor other = {answer, savedRegisters};

    void SetUp() override { leaves.clear(); }
};

}  // namespace

TEST_F(FloatEnvironment, ssxBitsChangeUnderTheirMasks) {
    EXPECT_EQ(1, kro_tst_daz_ssx());
    kro_set_cw_ssx(0x1F80 | denormalsAreZero | underflowFlag);
    EXPECT_EQ(0x1FD0u, ps_set_ssx(0xFFFF, 0));
    EXPECT_EQ(0x1FD0u, ps_set_ssx(0x8800, 0x8800));
    EXPECT_EQ(0x9FD0u, ps_get_ssx());
    EXPECT_EQ(0x9FD0u, kro_set_rc_ssx(0x6000));
    EXPECT_EQ(0xFFD0u, kro_set_rc_ssx(0x2000));
    EXPECT_EQ(0xBFD0u, kro_clear_ssx());
    EXPECT_EQ(0x1F80u, ps_get_ssx());
}

TEST_F(FloatEnvironment, roundingScopeRestoresEveryControlBit) {
    kro_set_cw_ssx(0x1F80 | denormalsAreZero | flushToZero | 0x4000);
    {
        RoundingScope scope(_MM_ROUND_TOWARD_ZERO);
        EXPECT_EQ(0x6000u, ps_get_ssx() & roundingControl);
    }
    EXPECT_EQ(0x1F80u | denormalsAreZero | flushToZero | 0x4000, ps_get_ssx());
}

static uint32_t defined(uint32_t word) { return word & 0x1F3F; }  // without the reserved bits

TEST_F(FloatEnvironment, x87WordsInBothLayouts) {
    for (const uint32_t precision : {0x000u, 0x200u, 0x300u}) {
        kro_set_cw_fpu(0x3F | precision);
        const uint32_t portable = kro_control87(0, 0);
        EXPECT_EQ(0x8001Fu | (precision == 0 ? 0x20000 : precision == 0x200 ? 0x10000 : 0), portable);
        EXPECT_EQ(0x3F | precision, defined(ps_get_cw_fpu()));
    }
    kro_set_cw_fpu(0x13F);  // the reserved precision reads as the full one
    EXPECT_EQ(0x8001Fu, kro_control87(0, 0));
    EXPECT_EQ(0x33Fu, defined(ps_get_cw_fpu()));
    EXPECT_EQ(0x8031Fu, kro_control87(0x300, 0x300));
    EXPECT_EQ(0xF3Fu, defined(ps_get_cw_fpu()));
    EXPECT_EQ(0xF3Fu, defined(kro_set_rcpc_fpu(0x400, 0xC00)));
    EXPECT_EQ(0x73Fu, defined(ps_set_cw_fpu(0, 0xC00)));

    volatile long double zero = 0, one = 1;
    ps_clear_fpu();
    volatile long double infinite = one / zero;
    (void)infinite;
    EXPECT_EQ(0x8u, kro_status87());
    EXPECT_EQ(0x8u, kro_clear87());
    EXPECT_EQ(0u, kro_status87());
}

TEST_F(FloatEnvironment, operationsByNumber) {
    for (const int op : {0, 8, -1}) EXPECT_EQ(0u, kroFpuSsx4TS(op, 0xFFFF, 0xFFFF));
    const uint32_t before = ps_get_ssx();
    EXPECT_EQ(before, kroFpuSsx4TS(5, 0x2000, 0x6000));
    EXPECT_EQ(0x2000u, kroFpuSsx4TS(6, 0, 0) & 0x6000);
    EXPECT_EQ(0u, kroFpuSsx4TS(7, 1, 1));
}

TEST_F(FloatEnvironment, x87OperationsByNumber) {
    kro_set_cw_fpu(0x33F);
    EXPECT_EQ(0x33Fu, defined(kroFpuSsx4TS(1, 0xFFFF, 0x400)));
    EXPECT_EQ(0x73Fu, defined(kroFpuSsx4TS(2, 0, 0)));
    ps_clear_fpu();
    volatile long double zero = 0, infinite = 1 / zero;
    (void)infinite;
    constexpr uint32_t divideByZero = 4;
    EXPECT_EQ(divideByZero, kroFpuSsx4TS(3, 0, 0) & exceptionFlags);
    EXPECT_EQ(divideByZero, kroFpuSsx4TS(4, 0, 0) & exceptionFlags);
    EXPECT_EQ(0u, kroFpuSsx4TS(3, 0, 0) & exceptionFlags);
}

TEST(Floats, classes) {
    const double infinity = std::numeric_limits<double>::infinity(), most = std::numeric_limits<double>::max();
    for (const double value : {std::nan(""), -std::nan(""), std::numeric_limits<double>::signaling_NaN()}) {
        EXPECT_EQ(1, kro_isnan(value));
        EXPECT_EQ(0, kro_finite(value));
    }
    for (const double value : {infinity, -infinity}) EXPECT_TRUE(!kro_isnan(value) && !kro_finite(value));
    for (const double value : {0.0, -0.0, most, -most, 5e-324}) EXPECT_TRUE(!kro_isnan(value) && kro_finite(value));
}

TEST(Processor, tellsWhatItIs) {
    EXPECT_TRUE(kro_has_cpuid() && kro_has_rdtsc() && kro_is_sse42_extension() && kro_is_zr64w_extension());
    EXPECT_GE(kro_get_cores_on_die(), 1);
    EXPECT_EQ(0, kro_is_GenuineOrkam());
    ProcessorIdent ident = {};
    ident.reserved = 77;
    kro_get_quorin_ident(&ident);
    EXPECT_TRUE(ident.sse42 && ident.mode64 && ident.reserved == 77);
    EXPECT_EQ(23 * 4u, sizeof ident);
    const uint64_t start = kroStartTsc();
    EXPECT_TRUE(start < kroStopTsc());
    if (cpuid(0x80000001).edx >> 27 & 1) {  // the processor has the instruction
        const uint64_t startp = kroStartTscp();
        EXPECT_TRUE(startp < kroStopTscp());
    }
}

TEST(Processor, knowsTheFeaturesThatTheCompilerFinds) {
    const struct {
        int32_t (*query)();
        bool isThere;
        uint64_t feature;  // for the core library, if it knows it
    } cases[] = {{kro_is_mmx_extension, __builtin_cpu_supports("mmx") != 0, 0},
                 {kro_is_ssx_extension, __builtin_cpu_supports("sse") != 0, 0x2},
                 {kro_is_tqc_extension, __builtin_cpu_supports("sse2") != 0, 0x4},
                 {kro_is_tqa_extension, __builtin_cpu_supports("sse3") != 0, 0x8},
                 {kro_is_tqb_extension, __builtin_cpu_supports("ssse3") != 0, 0x10},
                 {kro_is_sse41_extension, __builtin_cpu_supports("sse4.1") != 0, 0x40},
                 {kro_is_sse42_extension, __builtin_cpu_supports("sse4.2") != 0, 0x80},
                 {[] { return kro_is_avx_extension(); }, __builtin_cpu_supports("avx") != 0, 0},
                 {[] { return kro_is_avx512_extension(); }, __builtin_cpu_supports("avx512f") != 0, 0}};
    for (const auto& [query, isThere, feature] : cases) {
        EXPECT_EQ(isThere, query());
        EXPECT_EQ(isThere && feature, ownGetFeature(feature));
    }
    EXPECT_EQ(0, ownGetFeature(0x8000000));
    ProcessorIdent ident = {};
    kro_get_quorin_ident(&ident);
    EXPECT_EQ(int32_t(ident.movbe), kro_is_movbe());
    EXPECT_LE(kro_is_tqd_extension(), int32_t(ident.features >> 28 & 1));
}

TEST_F(OtherProcessor, hasWideRegistersOnlyWhereTheSystemKeepsThem) {
    const struct {
        uint32_t features, saved;
        int32_t has256, has512;
    } cases[] = {{avx, 0xE7, 0, 0},
                 {osxsave, 0xE7, 0, 1},
                 {osxsave | avx, 0x03, 0, 0},
                 {osxsave | avx, 0x67, 1, 0},
                 {osxsave | avx, 0xE7, 1, 1}};
    for (const auto& each : cases) {
        leaves[1].ecx = each.features;
        saved = each.saved;
        EXPECT_EQ(each.has256, kro_is_avx_extension(other));
        EXPECT_EQ(each.has512, kro_is_avx512_extension(other));
    }
}

TEST_F(OtherProcessor, fillsRegistersOfEveryWidthWithoutAFlag) {
    leaves[1].ecx = osxsave | avx;
    for (const uint32_t kept : {0x03, 0x07, 0xE7}) {
        saved = kept;
        if (kro_is_avx_extension(other) > kro_is_avx_extension()) continue;  // the instructions must exist here
        if (kro_is_avx512_extension(other) > kro_is_avx512_extension()) continue;
        alignas(16) uint64_t registers[4] = {0x7F8000017F800001};  // signalling NaNs
        const Processor* argument = &other;
        kro_clear_ssx();
        asm volatile("movaps (%1), %%xmm15\ncall *%2\nmovaps %%xmm0, (%1)\nmovaps %%xmm15, 16(%1)"
                     : "+D"(argument)
                     : "b"(registers), "r"(&ps_destroy_ssx)
                     : "memory", "rax", "rcx", "rdx", "rsi", "r8", "r9", "r10", "r11", "xmm0", "xmm1", "xmm2", "xmm3",
                       "xmm4", "xmm5", "xmm6", "xmm7", "xmm8", "xmm9", "xmm10", "xmm11", "xmm12", "xmm13", "xmm14",
                       "xmm15");
        EXPECT_EQ(exceptionMasks, ps_get_ssx());
        for (const uint64_t half : registers) EXPECT_EQ(~uint64_t(0), half);
    }
}

TEST_F(OtherProcessor, isAskedOnlyForTheLeavesThatItHas) {
    leaves[4].eax = 5u << 26;
    leaves[0x80000001].edx = 1u << 29;
    for (const bool hasThem : {false, true}) {
        leaves[0].eax = hasThem ? 4 : 3;
        leaves[0x80000000].eax = hasThem ? 0x80000001 : 0x80000000;
        EXPECT_EQ(hasThem ? 6 : 1, kro_get_cores_on_die(other));
        EXPECT_EQ(hasThem, kro_is_zr64w_extension(other));
    }
}

TEST_F(OtherProcessor, tellsWhatItIs) {
    leaves[0] = {2, 0x756E6547, 0x6D616B72, 0x4F656E69};
    EXPECT_EQ(1, kro_is_GenuineOrkam(other));
    leaves[1] = {0x0AB52673, 2 << 16, avx | 1 << 20 | 1 << 9, 1 << 28 | 1 << 26 | 1 << 23};
    leaves[2] = {21, 22, 23, 24};
    ProcessorIdent ident = {};
    kro_get_quorin_ident(&ident, other);
    const std::array<uint32_t, 23> fields = {6, 3, 7, 2, leaves[1].edx, 21, 24, 1, 0, 0, 1, 1, 0, 0,
                                             1, 1, 0, 1, 0xAB,          5,  0,  1, 0};
    EXPECT_EQ(fields, (std::bit_cast<std::array<uint32_t, 23>>(ident)));
    leaves[1].ebx = 1 << 16;  // one logical processor
    EXPECT_EQ(0, kro_is_tqd_extension(other));
}

TEST(Processor, countsOnAcrossAFence) {
    const uint64_t start = kro_get_quorin_counter();
    int streamed = 0;
    _mm_stream_si32(&streamed, 7);
    ownsfen();
    EXPECT_EQ(7, streamed);
    EXPECT_TRUE(start < kro_get_quorin_counter());
}

TEST(Processor, findsCacheDescriptors) {
    const CacheSize table[] = {{0x101, 1}, {0x44, 2}, {0x7D, 3}, {0x2C, 4}, {0, 5}};
    EXPECT_EQ(3, ownGetCacheSize(table, {0x2C01, 0, 0, 0x7D000000}));  // the earlier entry; the count is no code
    EXPECT_EQ(4, ownGetCacheSize(table, {0x2C01, 0x80000044, 0, 0}));  // a register that is not valid
    EXPECT_EQ(-1, ownGetCacheSize(table, {0x2C02, 0, 0, 0}));
    EXPECT_EQ(-1, ownGetCacheSize(table, {1, 0x55, 0, 0}));
    EXPECT_EQ(-1, ownGetCacheSize(table + 4));
}

TEST(Core, findsTheLargestCacheInWhicheverLeafHasIt) {
    std::map<std::pair<uint32_t, uint32_t>, CpuidRegisters> leaves = {
        {{0, 0}, {13, 0, 0, 0}}, {{0x80000000, 0}, {0x80000020, 0, 0, 0}}, {{0x80000001, 0}, {0, 0, 1 << 22, 0}}};
    const auto largest = [&] {
        return largestCache([&](uint32_t leaf, uint32_t subleaf) { return leaves[{leaf, subleaf}]; });
    };
    EXPECT_EQ(0, largest());
    leaves[{0x80000006, 0}] = {0, 0, 512 << 16 | 0x6140, 0};
    EXPECT_EQ(512 << 10, largest());
    leaves[{0x80000006, 0}].edx = 64 << 18 | 0x9140;
    EXPECT_EQ(32 << 20, largest());
    leaves[{0x8000001D, 0}] = {3, 15 << 22 | 63, 16383, 0};
    EXPECT_EQ(16 << 20, largest());
    leaves[{4, 0}] = {1, 7 << 22 | 63, 63, 0};
    leaves[{4, 1}] = {3, 11 << 22 | 1 << 12 | 63, 4095, 0};
    EXPECT_EQ(6 << 20, largest());
}

TEST(Core, writesSizesOnlyWhenItKnowsThem) {
    for (const auto query : {kroGetMaxCacheSizeB, kro_get_cache_line_size}) {
        int32_t bytes = 0;
        const bool isKnown = query(&bytes) == 0;
        EXPECT_EQ(isKnown, bytes > 0);
        EXPECT_NE(0, query(nullptr));
    }
    EXPECT_EQ(nullptr, kroMalloc(0));
    EXPECT_EQ(nullptr, kroMalloc_L(-64));
}

TEST(Version, textAgreesWithTheNumbers) {
    const LibraryVersion* const version = kroiGetLibVersion();
    EXPECT_EQ(version, kroiGetLibVersion());
    EXPECT_STREQ("kroIP SSE4.2 (q6)", version->name);
    EXPECT_EQ(0, memcmp("q6\0\0", version->cpuCode, 4));
    int major, minor, update, length = 0;
    unsigned build;
    ASSERT_EQ(4, sscanf(version->versionText, "%d.%d.%d (r0x%x)%n", &major, &minor, &update, &build, &length));
    EXPECT_EQ(strlen(version->versionText), size_t(length));
    EXPECT_TRUE(major == version->major && minor == version->minor && update == version->update &&
                int(build) == version->build);
    char month[16];
    int day, year;
    EXPECT_EQ(3, sscanf(version->buildDate, "%15[A-Za-z] %d %d", month, &day, &year));
}
