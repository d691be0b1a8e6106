// Wraps calls of libpng and libjpeg, which report errors with longjmp: it must not skip destructors, and our
// exceptions must not pass through the library.
//
//     m_library.run([&] { png_read_info(m_png, m_info); });  // rethrows errors of the library and the
//     callbacks
//
// Callbacks of the library must report errors with `fail`, and call the engine's code in `guard`.
#pragma once

#include <csetjmp>
#include <cstdio>
#include <exception>
#include <type_traits>
#include <utility>

#include "engine/common/errors.h"

namespace kx {

class LibraryCall {
public:
    template <typename Call>
    void run(Call call) {
        static_assert(std::is_trivially_destructible_v<Call>);
        if (setjmp(m_exit) == 0) return call();
        if (m_thrown) std::rethrow_exception(std::exchange(m_thrown, nullptr));
        throw EngineError(m_code, m_reason);
    }

    [[noreturn]] void fail(const char* reason, ErrorCode code = kErrorCannotOpen) {
        std::snprintf(m_reason, sizeof m_reason, "%s", reason);
        m_code = code;
        std::longjmp(m_exit, 1);
    }

    template <typename Work>
    void guard(Work work) {
        static_assert(std::is_trivially_destructible_v<Work>);
        try {
            return work();
        } catch (...) {
            m_thrown = std::current_exception();
        }
        std::longjmp(m_exit, 1);
    }

private:
    std::jmp_buf m_exit;
    std::exception_ptr m_thrown;
    char m_reason[200] = "";
    ErrorCode m_code = kErrorCannotOpen;
};

}  // namespace kx
