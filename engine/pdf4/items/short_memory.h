// When memory is too short for a page, only that page fails, not the document.
#pragma once

#include "engine/common/errors.h"

namespace kx::pdf {

// Returns false if the work failed for lack of memory. `what` names it in the log.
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
