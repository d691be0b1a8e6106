// A page for which memory is short costs that page, not the document.
#pragma once

#include "engine/common/errors.h"

namespace kx::pdf {

// False when the work has failed for lack of memory. `what` names it for the log.
template <typename Work>
bool IfMemoryAllows(const char* what, Work work) {
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        if (ErrorCodeOf(error) != kErrorOutOfMemory) throw;
        NoteCaughtError(what);
        return false;
    }
}

}  // namespace kx::pdf
