#include "engine/viewer/queries/editor_state.h"

#include "engine/xwp/model/document.h"

namespace kx {

bool IsReadOnlyView(CWpDocument& document) { return document.m_bReadOnly || document.m_bViewOnly; }
bool IsDocModified(CWpDocument& document) { return document.m_bModified; }

}  // namespace kx
