#include "engine/api/state/globals.h"

#include <utility>

namespace kx {

EngineGlobals::EngineGlobals() = default;
EngineGlobals::~EngineGlobals() = default;

void EngineGlobals::closeDocument() {
    ++documentNumber;
    failedLoad = nullptr;
    // Its objects still ask what kind of document they belong to.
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

// Never destroyed: the heap may be gone before the document at the end of the process.
EngineGlobals& Globals() {
    static auto& globals = *new EngineGlobals;
    return globals;
}

}  // namespace kx
