// How wide the text of a cell wants to be.
#pragma once

#include <unordered_map>

#include "engine/html/table/column_widths.h"

namespace kx {
class CLineList;
class CWpDocument;
}  // namespace kx

namespace kx::html {

// Its lines are whole paragraphs. Tables have no width yet, so theirs are given, by the ids of their frames.
ContentWidths measureCellContent(const CWpDocument& document, const CLineList& text,
                                 const std::unordered_map<int32_t, ContentWidths>& tables);

}  // namespace kx::html
