// The exported functions for what lies under the finger, in every kind of document. Where they change what is
// marked on the screen, the new view goes to the dispatcher.
#pragma once

#include <optional>
#include <string>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/editor_info.h"
#include "engine/common/geometry.h"

namespace kx {

// Of text that is being edited: the link at the caret. On pages that are only shown, the first touch marks a
// link and the second answers it.
std::optional<VxHyperlinkInfo> VxGetHyperLinkInfo(VxPoint point, Dispatcher dispatcher) noexcept;

// The word at the point, which is selected then; of text that is being edited, the selection.
std::optional<std::string> VxGetTouchStringInfo(VxPoint point, Dispatcher dispatcher) noexcept;

}  // namespace kx
