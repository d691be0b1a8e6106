#include "engine/common/errors.h"

#include <new>
#include <utility>

#include "engine/common/log.h"

namespace kx {

EngineError::EngineError(int32_t code, std::string reason) : m_code(code), m_reason(std::move(reason)) {
    if (m_reason.empty()) m_reason = "engine error " + std::to_string(code);
}

int32_t ErrorCodeOf(const std::exception& error) {
    const auto* known = dynamic_cast<const EngineError*>(&error);
    if (known) return known->code();
    return dynamic_cast<const std::bad_alloc*>(&error) ? kErrorOutOfMemory : kErrorCannotOpen;
}

namespace {

void (*fatalErrorHandler)() = [] {};
int spareCount;
ErrorWatcher* errorWatcher;

}  // namespace

ErrorWatcher* SetErrorWatcher(ErrorWatcher* watcher) { return std::exchange(errorWatcher, watcher); }

void NoteCaughtError(const char* where) noexcept {
    try {
        throw;
    } catch (const std::logic_error& defect) {
        BTrace("%s: defect: %s", where, defect.what());
        if (errorWatcher) errorWatcher->onDefect(defect.what());
    } catch (const EngineError& error) {
        BTrace("%s: error %d: %s", where, error.code(), error.what());
        if (errorWatcher) errorWatcher->onError(error);
    } catch (const std::exception& error) {
        BTrace("%s: %s", where, error.what());
    } catch (const TaskEnd& end) {
        if (end.code() == TaskEnd::kFatal) BTrace("%s: the heap is exhausted", where);
    } catch (...) {
        BTrace("%s: an unknown exception", where);
    }
}

void SetFatalErrorHandler(void (*handler)()) { fatalErrorHandler = handler; }

void VxTerminate() {
    if (spareCount > 0) throw EngineError(kErrorOutOfMemory);
    fatalErrorHandler();
    throw TaskEnd(TaskEnd::kFatal);
}

SpareEngine::SpareEngine() { ++spareCount; }
SpareEngine::~SpareEngine() { --spareCount; }

void RaiseDocumentError(int32_t code) {
    if (code == TaskEnd::kFatal || code == TaskEnd::kReset) throw TaskEnd(code);
    throw EngineError(code);
}

}  // namespace kx
