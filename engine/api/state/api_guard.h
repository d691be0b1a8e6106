// Common code of the functions that the app calls directly: they work only while a document is open and the
// engine is not suspended, and never throw.
//
//     int32_t VxGetPageName(...) noexcept {
//         if (!HasOpenDocument()) return 0;
//         return Answer(0, [&] { ... });
//     }
//
// A refused call returns 0, or -1 if 0 is a valid result.
#pragma once

#include <utility>

#include "engine/api/protocol/document_kinds.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"

namespace kx {

bool HasOpenDocument();
// The kind of the open document; DocumentKind::pages without one.
DocumentKind GetDocumentKind();

inline bool IsTwoPagePreview() { return Status().thumbnails.kind == ThumbnailKind::twoPages; }

// Returns the result of the work, or `refusal` if it throws.
template <typename Result, typename Work>
Result Answer(Result refusal, Work&& work) noexcept {
    try {
        return static_cast<Result>(std::forward<Work>(work)());
    } catch (...) {
        NoteCaughtError("exported function");
        return refusal;
    }
}

}  // namespace kx
