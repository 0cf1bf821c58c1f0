// Gigabytes of zeros, for offsets that do not fit in 32 bits. Only the pages that a test touches cost anything.
//
//     const VastMemory memory(int64_t(5) << 30);
//     if (!memory.data()) GTEST_SKIP() << "no address space";
#pragma once

#include <sys/mman.h>

#include <cstdint>

namespace test {

class VastMemory {
public:
    explicit VastMemory(size_t bytes)
        : bytes(bytes),
          first(mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0)) {}
    VastMemory(const VastMemory&) = delete;
    ~VastMemory() {
        if (data()) munmap(first, bytes);
    }

    uint8_t* data() const { return first == MAP_FAILED ? nullptr : (uint8_t*)first; }

private:
    const size_t bytes;
    void* const first;
};

}  // namespace test
