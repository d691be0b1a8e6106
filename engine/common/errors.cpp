#include "engine/common/errors.h"

namespace kx {

EngineError::EngineError(int32_t code, std::string reason) : m_code(code), m_reason(std::move(reason)) {
    if (m_reason.empty()) m_reason = "engine error " + std::to_string(code);
}

int32_t ErrorCodeOf(const std::exception& error) {
    const auto* known = dynamic_cast<const EngineError*>(&error);
    return known ? known->code() : kErrorCannotOpen;
}

namespace {

void (*fatalErrorHandler)() = [] {};
int spareCount;

}  // namespace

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

void ThrowNotBuilt(const char* operation) {
    throw EngineError(kErrorCannotOpen, std::string("not built: ") + operation);
}

}  // namespace kx
