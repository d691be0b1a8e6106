#include "engine/api/exports/editor_queries.h"

#include "engine/api/state/api_guard.h"

namespace kx {

int32_t VxGetEditorMode_Editor() noexcept {
    if (!HasOpenDocument()) return 0;
    const DocumentKind kind = GetDocumentKind();
    if (kind != DocumentKind::text && kind != DocumentKind::slides) return static_cast<int32_t>(kind);
    return Answer(0, [] { return !IsReadOnlyView(); });
}

}  // namespace kx
