// The engine's log. It is silent in the app; with the environment variable KX_LOG set, it goes to standard
// error, and on phones to the system's log. Never log a password or a document's text.
#pragma once

namespace kx {

// Check this first if formatting the message is expensive.
bool IsTraceOn() noexcept;

// One line, formatted as by printf.
[[gnu::format(printf, 1, 2)]] void BTrace(const char* format, ...) noexcept;

}  // namespace kx
