// Error handling in the engine.
//
// An operation that fails throws an EngineError with the code that is reported to the app. Clean-up is done
// in destructors; only code that can handle the failure catches EngineError. TaskEnd is no error: it ends the
// running task, and only the outermost scope of a task or of an exported entry point catches it. Neither may
// pass through stack frames of a C library or of Java: catch it before, store it, let the library return, and
// rethrow it.
//
// A std::logic_error is a bug in the program, not an error in the file. Only the entry points and the
// outermost scope of a task catch it, and they call NoteCaughtError.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>

namespace kx {

// Codes that are stored in the status block and reported to Java. An EngineError may also have any other
// number.
enum ErrorCode : int32_t {
    kErrorOutOfMemory = -1,
    kErrorUnknownFileKind = -3,
    kErrorCannotOpen = -4,  // missing, unreadable, damaged
    kErrorPasswordNeeded = -5,
    kErrorCannotCreateFile = -16,
    kErrorCannotWriteFile = -17,  // full disk, or the old file cannot be replaced
    kErrorWrongPassword = -22,
};

class EngineError : public std::exception {
public:
    explicit EngineError(int32_t code, std::string reason = {});
    int32_t code() const { return m_code; }
    const char* what() const noexcept override { return m_reason.c_str(); }

private:
    int32_t m_code;
    std::string m_reason;
};

// A file that breaks its own format. `reason` says in a few words what was wrong, for the log and for tests.
class DamagedData : public EngineError {
public:
    explicit DamagedData(std::string reason) : EngineError(kErrorCannotOpen, std::move(reason)) {}
};

// A valid file that the engine does not support: an old version of its format, or an unknown encryption. The
// app gets the same code as for a damaged one.
class UnsupportedFile : public EngineError {
public:
    explicit UnsupportedFile(std::string reason) : EngineError(kErrorCannotOpen, std::move(reason)) {}
};

// The code to report for a caught exception. Exceptions other than EngineError and std::bad_alloc come from
// libraries that fail on a damaged file, so they give kErrorCannotOpen.
int32_t ErrorCodeOf(const std::exception& error);

// For every handler where an exception ends without reaching a caller: logs it, and passes it to the
// ErrorWatcher. `where` names the handler.
void NoteCaughtError(const char* where) noexcept;

// Lets tests and the host program observe what NoteCaughtError reports. The app installs none.
class ErrorWatcher {
public:
    virtual ~ErrorWatcher() = default;
    // A std::logic_error: a fault of the program itself.
    virtual void onDefect(const std::string& what) = 0;
    virtual void onError(const EngineError&) {}
};
// Returns the previous watcher; null removes it.
ErrorWatcher* SetErrorWatcher(ErrorWatcher* watcher);

// Thrown to unwind the current task to its outermost scope.
class TaskEnd {
public:
    static constexpr int32_t kFatal = 1;  // the heap is exhausted
    static constexpr int32_t kReset = 3;  // the document is reset or the engine ends

    explicit TaskEnd(int32_t code) : m_code(code) {}
    int32_t code() const { return m_code; }

private:
    int32_t m_code;
};

// Called when the heap cannot serve a small request, after which nothing can be relied on: calls the
// fatal-error handler, then ends the current task with TaskEnd::kFatal. While a SpareEngine exists, only the
// operation fails, with kErrorOutOfMemory.
[[noreturn]] void VxTerminate();

// VxTerminate calls it before it unwinds the task, so that the engine can mark its own state as broken.
void SetFatalErrorHandler(void (*handler)());

// While one exists, only the work at hand fails when memory runs out, and the document stays open.
class SpareEngine {
public:
    SpareEngine();
    ~SpareEngine();
    SpareEngine(const SpareEngine&) = delete;
    SpareEngine& operator=(const SpareEngine&) = delete;
};

// Throws TaskEnd for its two codes and EngineError for every other.
[[noreturn]] void RaiseDocumentError(int32_t code);

}  // namespace kx
