#include "engine/common/log.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

#ifdef __ANDROID__
extern "C" int __android_log_vprint(int priority, const char* tag, const char* format, va_list arguments);
#endif

namespace kx {

bool IsTraceOn() noexcept {
    static const bool isOn = std::getenv("KX_LOG") != nullptr;
    return isOn;
}

void BTrace(const char* format, ...) noexcept {
    if (!IsTraceOn()) return;
    va_list arguments;
    va_start(arguments, format);
#ifdef __ANDROID__
    constexpr int kInformation = 4;
    __android_log_vprint(kInformation, "kxengine", format, arguments);
#else
    std::fputs("kxengine: ", stderr);
    std::vfprintf(stderr, format, arguments);
    std::fputc('\n', stderr);
#endif
    va_end(arguments);
}

}  // namespace kx
