// Callers' blocks as unkind as they may be, and what every function promises about the stack and leftovers.
#pragma once

#include <gtest/gtest.h>
#include <pthread.h>
#include <signal.h>
#include <ucontext.h>
#include <xmmintrin.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <vector>

#include "support/image.h"

namespace test {

// Words that are a signalling NaN as floats and as doubles, and large as integers.
inline void soil(void* memory, size_t bytes) {
    const uint8_t pattern[] = {0xF4, 0xFF, 0xA4, 0x7F, 0xA4, 0x7F, 0xF4, 0x7F};
    uint8_t* const first = (uint8_t*)memory;
    std::copy_n(pattern, std::min(bytes, sizeof pattern), first);
    for (size_t done = sizeof pattern; done < bytes; done *= 2)
        std::copy_n(first, std::min(done, bytes - done), first + done);
    asm volatile("" : : "r"(memory) : "memory");  // also where nothing seems to read it
}

// A work buffer or the memory of a record: exactly as large as asked, soiled, guarded on both sides, and by default at
// an odd address. It converts to the pointer that a function takes.
class Block {
public:
    explicit Block(int64_t bytes, int shift = 3) : memory(int(bytes), 1, 1, {shift, 0}) {
        soil(data(), size_t(bytes));
        memory.isTraced = false;  // records hold addresses
        traced(bytes);
    }
    Block(const Block&) = delete;
    ~Block() { EXPECT_TRUE(memory.guardsIntact()) << "written outside a block of " << memory.width << " bytes"; }

    uint8_t* data() { return memory.data(); }
    template <class T> operator T*() { return (T*)data(); }

private:
    Image<uint8_t> memory;
};

#if defined(NDEBUG) && !defined(__SANITIZE_ADDRESS__)
inline constexpr bool limitsStack = true;
#else  // frames are larger where the library is not optimised, or instrumented
inline constexpr bool limitsStack = false;
#endif

// Masks the exceptions that it notes, so that the program goes on. Flags would not do: many functions leave them as the
// caller had them.
inline volatile unsigned raisedExceptions;
inline void noteException(int, siginfo_t*, void* context) {
    unsigned& control = ((ucontext_t*)context)->uc_mcontext.fpregs->mxcsr;
    raisedExceptions = raisedExceptions | (control & _MM_EXCEPT_MASK);
    control |= _MM_MASK_MASK;
}

// Runs call() on a soiled stack of its own. It must take no more than 48 KiB of that, and raise neither an invalid
// operation nor an overflow: give it tame pixels and Blocks, and only computing on leftovers can.
template <class Call> testing::AssertionResult runsCleanly(Call call) {
    std::vector<uint64_t> stack(1 << 18), soiled(1);
    soil(stack.data(), stack.size() * 8);
    soil(soiled.data(), 8);
    struct Run {
        Call& call;
        uintptr_t top;
    } run = {call, 0};
    const auto onThread = [](void* argument) -> void* {
        Run& run = *(Run*)argument;
        run.top = uintptr_t(__builtin_frame_address(0));
        _MM_SET_EXCEPTION_MASK(_MM_MASK_MASK & ~(_MM_MASK_INVALID | _MM_MASK_OVERFLOW));
        run.call();
        return nullptr;
    };
    raisedExceptions = 0;
    struct sigaction noting = {};
    noting.sa_sigaction = noteException;
    noting.sa_flags = SA_SIGINFO;
    sigaction(SIGFPE, &noting, nullptr);
    pthread_attr_t attributes;
    pthread_t thread;
    pthread_attr_init(&attributes);
    pthread_attr_setstack(&attributes, stack.data(), stack.size() * 8);
    if (pthread_create(&thread, &attributes, onThread, &run)) return testing::AssertionFailure() << "no thread";
    pthread_join(thread, nullptr);
    pthread_attr_destroy(&attributes);

    if (raisedExceptions) return testing::AssertionFailure() << "raised the exceptions " << raisedExceptions;
    if (limitsStack) {
        const auto deepest = std::find_if(stack.begin(), stack.end(), [&](uint64_t word) { return word != soiled[0]; });
        const uintptr_t taken = run.top - uintptr_t(&*deepest);
        if (taken > 48 * 1024) return testing::AssertionFailure() << "took " << taken << " bytes of stack";
    }
    return testing::AssertionSuccess();
}

}  // namespace test
