#include "engine/common/log.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

namespace kx {

bool IsTraceOn() noexcept {
    static const bool isOn = std::getenv("KX_LOG") != nullptr;
    return isOn;
}

void BTrace(const char* format, ...) noexcept {
    if (!IsTraceOn()) return;
    va_list arguments;
    va_start(arguments, format);
    std::fputs("kxengine: ", stderr);
    std::vfprintf(stderr, format, arguments);
    std::fputc('\n', stderr);
    va_end(arguments);
}

}  // namespace kx
