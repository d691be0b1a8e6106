// Measures the minimum and maximum width of a cell's text.
#pragma once

#include <unordered_map>

#include "engine/html/table/column_widths.h"

namespace kx {
class CLineList;
class CWpDocument;
}  // namespace kx

namespace kx::html {

// Each line of `text` is a complete paragraph. Nested tables have not been laid out yet, so their widths are
// given by the ids of their frames.
ContentWidths measureCellContent(const CWpDocument& document, const CLineList& text,
                                 const std::unordered_map<int32_t, ContentWidths>& tables);

}  // namespace kx::html
