// The exported functions for the content at a touch point, in all kinds of documents. If they change the
// highlighted text, the new view is sent to the dispatcher.
#pragma once

#include <optional>
#include <string>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/editor_info.h"
#include "engine/common/geometry.h"

namespace kx {

// In the editor, returns the link at the caret. In the viewer, the first touch highlights a link and the
// second one returns it.
std::optional<VxHyperlinkInfo> VxGetHyperLinkInfo(VxPoint point, Dispatcher dispatcher) noexcept;

// In the viewer, selects and returns the word at the point. In the editor, returns the selection.
std::optional<std::string> VxGetTouchStringInfo(VxPoint point, Dispatcher dispatcher) noexcept;

}  // namespace kx
