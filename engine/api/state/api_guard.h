// What the functions that the app calls directly have in common: they answer only while a document is open
// and the engine is not suspended, and no error leaves them.
//
//     int32_t VxGetPageName(...) noexcept {
//         if (!HasOpenDocument()) return 0;
//         return Answer(0, [&] { ... });
//     }
//
// The answer to a refused call is 0, and -1 where 0 is an ordinary one.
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

// The result of the work, or `refusal` when it fails.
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
