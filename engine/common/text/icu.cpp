/*
 * Converts text between encodings and finds word borders with functions looked up by name in a
 * shared library. One global table holds their addresses, which stay null without the library, so
 * the Has functions are asked before a call through it. Opened converters are kept in a map, from
 * which each conversion takes its own. Unloading empties both, and the library is then not
 * searched again until loadUCNVlib is called.
 */
#include "engine/common/text/icu.h"

#include <dlfcn.h>

#include <algorithm>
#include <map>
#include <memory>
#include <utility>

namespace kx {

namespace {

using UConverter = void;
using UBreakIterator = void;
using UErrorCode = int;

struct Library {
    void* handle = nullptr;
    UConverter* (*open)(const char* name, UErrorCode*) = nullptr;
    void (*close)(UConverter*) = nullptr;
    int32_t (*toUChars)(UConverter*, char16_t*, int32_t, const char*, int32_t, UErrorCode*) = nullptr;
    int32_t (*fromUChars)(UConverter*, char*, int32_t, const char16_t*, int32_t, UErrorCode*) = nullptr;
    // Where one of these is missing, a character without a code becomes the converter's own substitute.
    void (*setSubstString)(UConverter*, const char16_t*, int32_t, UErrorCode*) = nullptr;
    void (*setFromUCallBack)(UConverter*, void* action, const void* context, void** oldAction,
                             const void** oldContext, UErrorCode*) = nullptr;
    void* escape = nullptr;
    UBreakIterator* (*openBreaks)(int type, const char* locale, const char16_t*, int32_t,
                                  UErrorCode*) = nullptr;
    void (*closeBreaks)(UBreakIterator*) = nullptr;
    int32_t (*breakAfter)(UBreakIterator*, int32_t) = nullptr;
    int32_t (*breakBefore)(UBreakIterator*, int32_t) = nullptr;
};

Library g_library;
// Set by the first attempt, whether it succeeds or not, and not reset by unloading. So a device
// without the library is not searched again at each conversion.
bool g_isTried = false;

// Closes through the table, so a converter has to go before the table is cleared.
struct Closer {
    void operator()(UConverter* converter) const { g_library.close(converter); }
};
using Converter = std::unique_ptr<UConverter, Closer>;
// The replacement is set on the converter itself and therefore belongs to the key. A null value is
// an encoding that could not be opened.
std::map<std::pair<std::string, Unmapped>, Converter> g_converters;

// The end of the library's names: "_3_8", "_4_2", and from version 4.4 on "_44" and so forth. That for all
// apps has none.
std::string FindVersion(void* library) {
    constexpr int kFirst = 44, kLast = 99;
    // One function stands for all: if "ubrk_open_72" is there, the other names get "_72" too.
    const auto isIn = [&](const std::string& version) {
        return dlsym(library, ("ubrk_open" + version).c_str());
    };
    for (const char* version : {"_3_8", "_4_2"})
        if (isIn(version)) return version;
    for (int version = kFirst; version <= kLast; ++version)
        if (isIn("_" + std::to_string(version))) return "_" + std::to_string(version);
    return {};
}

void Bind(Library& library) {
    const std::string version = FindVersion(library.handle);
    // The type for the cast comes from the field, so its declaration must match the library's
    // function; nothing checks that here. A missing name leaves null.
    auto find = [&](const char* name, auto& function) {
        void* symbol = dlsym(library.handle, (name + version).c_str());
        function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(symbol);
    };
    find("ucnv_open", library.open);
    find("ucnv_close", library.close);
    find("ucnv_toUChars", library.toUChars);
    find("ucnv_fromUChars", library.fromUChars);
    find("ucnv_setSubstString", library.setSubstString);
    find("ucnv_setFromUCallBack", library.setFromUCallBack);
    find("UCNV_FROM_U_CALLBACK_ESCAPE", library.escape);
    find("ubrk_open", library.openBreaks);
    find("ubrk_close", library.closeBreaks);
    find("ubrk_following", library.breakAfter);
    find("ubrk_preceding", library.breakBefore);
}

void Load() {
    constexpr const char* kPhone =
        sizeof(void*) == 8 ? "/system/lib64/libicuuc.so" : "/system/lib/libicuuc.so";
    constexpr const char* kForAllApps = "libicu.so";
    constexpr const char* kDesktop = "libicuuc.so.72";
    g_isTried = true;
    // It has caches of its own, which nobody else could free if it left the process.
    for (const char* path : {kPhone, kForAllApps, kDesktop})
        if (!g_library.handle) g_library.handle = dlopen(path, RTLD_LAZY | RTLD_NODELETE);
    if (g_library.handle) Bind(g_library);
}

// The functions for the replacement are not required, as OpenConverter can do without them.
bool HasConverters() {
    if (!g_isTried) Load();
    return g_library.open && g_library.close && g_library.toUChars && g_library.fromUChars;
}

bool HasDictionaries() {
    if (!g_isTried) Load();
    return g_library.openBreaks && g_library.closeBreaks && g_library.breakAfter && g_library.breakBefore;
}

Converter OpenConverter(const char* name, Unmapped unmapped) {
    UErrorCode error = 0;
    Converter converter(g_library.open(name, &error));
    if (!converter) return nullptr;
    if (g_library.setSubstString) g_library.setSubstString(converter.get(), u"?", 1, &error);
    if (unmapped == Unmapped::characterReference && g_library.setFromUCallBack && g_library.escape) {
        void* action;
        const void* context;
        constexpr const char* kDecimalReference = "D";
        // The library's functions do nothing if the code already holds an error, so a failure to
        // set the "?" must not remain in it.
        error = 0;
        g_library.setFromUCallBack(converter.get(), g_library.escape, kDecimalReference, &action, &context,
                                   &error);
    }
    return converter;
}

// Null without the library or the encoding. The map keeps the ownership, so the pointer is valid
// until unloadUCNVlib. A name that failed stays in the map and is not opened again.
UConverter* FindConverter(const char* name, Unmapped unmapped) {
    if (!HasConverters()) return nullptr;
    auto [entry, isNew] = g_converters.try_emplace({name, unmapped});
    if (isNew) entry->second = OpenConverter(name, unmapped);
    return entry->second.get();
}

// `convert` returns the length of the whole result, even when the buffer is too small for it.
template <typename Text, typename Convert>
Text ConvertWhole(size_t expected, Convert convert) {
    // One Korean character as "&#44032;" needs 8 bytes, but EncodeWithIcu expects 2: the first
    // call returns 8, the text grows to 8 and the second call fills it. A shorter result is only
    // cut to its length.
    Text result(expected, 0);
    size_t length = convert(result);
    bool isWhole = length <= result.size();
    result.resize(length);
    if (!isWhole) convert(result);
    return result;
}

}  // namespace

bool loadUCNVlib() {
    // Looks at the handle and not at g_isTried, so this searches again after a failure or an
    // unloading.
    if (!g_library.handle) Load();
    return HasConverters();
}

void unloadUCNVlib() {
    // This comes first, while the table still has the function that closes them.
    g_converters.clear();
    if (g_library.handle) dlclose(g_library.handle);
    g_library = {};
}

bool HasIcuConverter(const char* converter) { return FindConverter(converter, Unmapped::questionMark); }

std::u16string DecodeWithIcu(const char* converter, std::string_view text) {
    UConverter* found = FindConverter(converter, Unmapped::questionMark);
    if (!found) return {};
    return ConvertWhole<std::u16string>(text.size(), [&](std::u16string& to) {
        // A new code for each call: the first can leave a buffer overflow in it, with which the
        // second would do nothing.
        UErrorCode error = 0;
        return g_library.toUChars(found, to.data(), static_cast<int32_t>(to.size()), text.data(),
                                  static_cast<int32_t>(text.size()), &error);
    });
}

std::string EncodeWithIcu(const char* converter, std::u16string_view text, Unmapped unmapped) {
    UConverter* found = FindConverter(converter, unmapped);
    if (!found) return {};
    return ConvertWhole<std::string>(text.size() * 2, [&](std::string& to) {
        UErrorCode error = 0;
        return g_library.fromUChars(found, to.data(), static_cast<int32_t>(to.size()), text.data(),
                                    static_cast<int32_t>(text.size()), &error);
    });
}

TextSpan FindWordWithIcu(std::u16string_view text, size_t letter) {
    constexpr int kWords = 1;
    if (!HasDictionaries()) return {};
    UErrorCode error = 0;
    const std::unique_ptr<UBreakIterator, void (*)(UBreakIterator*)> breaks(
        g_library.openBreaks(kWords, "", text.data(), static_cast<int32_t>(text.size()), &error),
        g_library.closeBreaks);
    // Codes above 0 are errors, those below are only warnings.
    if (!breaks || error > 0) return {};
    const int32_t end = g_library.breakAfter(breaks.get(), static_cast<int32_t>(letter));
    // Searched from the end, since a search from the letter would miss a word that begins there.
    // In "ab cd" letter 3 gives the end 5 and from there the start 3, while the boundary before 3
    // is 2.
    const int32_t start = g_library.breakBefore(breaks.get(), end);
    if (start < 0 || end < 0) return {};
    return {static_cast<size_t>(start), static_cast<size_t>(end)};
}

}  // namespace kx
