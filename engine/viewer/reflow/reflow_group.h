// Lays out several items of a page as one paragraph of the reflow view.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/reflow/reflow_view.h"

namespace kx {

// Places the items below `y`, and moves `y` below them. Without a format the paragraph has small indents.
void ReflowParagraphGroup(const ReflowView& view, std::span<MemoElement* const> items,
                          const std::optional<MemoParagraphFormat>& format, int32_t& y);

}  // namespace kx
