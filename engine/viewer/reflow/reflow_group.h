// A paragraph that is spread over several items of a page: the reflow view sets them as one.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/reflow/reflow_view.h"

namespace kx {

// Sets the items below `y`, which moves below them. Without a format the paragraph has small indents.
void ReflowParagraphGroup(const ReflowView& view, std::span<MemoElement* const> items,
                          const std::optional<MemoParagraphFormat>& format, int32_t& y);

}  // namespace kx
