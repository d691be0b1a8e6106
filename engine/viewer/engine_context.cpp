#include "engine/viewer/engine_context.h"

#include "engine/api/globals.h"

namespace kx {

EngineContext::EngineContext() : engineKind(Globals().document.engineKind) {}
EngineContext::~EngineContext() = default;

}  // namespace kx
