// One line per public function: KRO_EXPORT(kroiAbs_16s_C1R, q6::kroiAbs<int16_t, C1>).
//
// The line defines the function's slot, a constant pointer that the loader fixes, and its entry, which jumps through
// the slot and leaves every argument where it is. The slot has the type of the declared function, so an implementation
// with another signature does not compile. Entries come out in ascending order, since the linker sorts .text.sorted.*.
#pragma once

#define KRO_EXPORT(name, ...)                                                                                \
    [[gnu::used]] static constinit const decltype(&name) name##_arraddr asm(#name "_arraddr") = __VA_ARGS__; \
    asm(".pushsection .text.sorted." #name                                                                   \
        ",\"ax\",@progbits\n"                                                                                \
        ".globl " #name                                                                                      \
        "\n"                                                                                                 \
        ".type " #name ",@function\n" #name                                                                  \
        ":\n"                                                                                                \
        "lea " #name                                                                                         \
        "_arraddr(%rip), %r11\n"                                                                             \
        "jmp *(%r11)\n"                                                                                      \
        ".size " #name ", .-" #name                                                                          \
        "\n"                                                                                                 \
        ".popsection");

// KRO_EXPORT_PLACES(kroiAbs_16s_C1, , ...) exports the two forms of a function, kroiAbs_16s_C1R and kroiAbs_16s_C1IR,
// out of place and in place. The second argument is Sfs where there is a scale factor.
#define KRO_EXPORT_PLACES(name, Sfs, ...) \
    KRO_EXPORT(name##R##Sfs, __VA_ARGS__) \
    KRO_EXPORT(name##IR##Sfs, __VA_ARGS__)

// KRO_EXPORT_LAYOUTS(kroiAbs_16s, , ofImage, Absolute, int16_t) exports both forms for all layouts: kroiAbs_16s_C1R is
// ofImage<Absolute, int16_t, C1>, and so on.
#define KRO_EXPORT_LAYOUTS(name, Sfs, function, ...)             \
    KRO_EXPORT_PLACES(name##_C1, Sfs, function<__VA_ARGS__, C1>) \
    KRO_EXPORT_PLACES(name##_C3, Sfs, function<__VA_ARGS__, C3>) \
    KRO_EXPORT_PLACES(name##_C4, Sfs, function<__VA_ARGS__, C4>) \
    KRO_EXPORT_PLACES(name##_AC4, Sfs, function<__VA_ARGS__, AC4>)
