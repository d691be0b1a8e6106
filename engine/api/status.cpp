#include "engine/api/status.h"

namespace kx {

EngineStatus& Status() {
    static auto& status = *new EngineStatus;
    return status;
}

bool ResetStatusBlock() {
    if (Status().suspended) return false;
    static_cast<DocumentStatus&>(Status()) = {};
    return true;
}

}  // namespace kx
