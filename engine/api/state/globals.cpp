#include "engine/api/state/globals.h"

#include <utility>

#include "engine/common/platform.h"

namespace kx {

std::chrono::milliseconds GestureState::age() const {
    return std::chrono::milliseconds(BGetElapsedTime(startTick));
}

EngineGlobals::EngineGlobals() = default;
EngineGlobals::~EngineGlobals() = default;

void EngineGlobals::closeDocument() {
    ++documentNumber;
    failedLoad = nullptr;
    // The objects of the document still use the document globals in their destructors.
    std::exchange(context, nullptr).reset();
    static_cast<DocumentState&>(*this) = {};
}

void EngineGlobals::startAnew() {
    closeDocument();
    static_cast<ViewSettings&>(*this) = {};
    clip.reset();
    initialised = false;
    fatalError = false;
    containerOperation = false;
    noteCall = false;
}

// Never destroyed, because at the end of the process the heap may be destroyed before the document.
EngineGlobals& Globals() {
    static auto& globals = *new EngineGlobals;
    return globals;
}

}  // namespace kx
