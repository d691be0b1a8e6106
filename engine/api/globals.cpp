#include "engine/api/globals.h"

#include "engine/viewer/engine_context.h"

namespace kx {

EngineGlobals::EngineGlobals() = default;
EngineGlobals::~EngineGlobals() = default;

// Never destroyed: the heap may be gone before the document at the end of the process.
EngineGlobals& Globals() {
    static auto& globals = *new EngineGlobals;
    return globals;
}

}  // namespace kx
