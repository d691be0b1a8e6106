// The selected drawing objects, charts and table cells, for the app's object and table toolbars.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/api/protocol/editor_info.h"
#include "engine/api/protocol/events_text.h"

namespace kx {

class CWpDocument;
struct EngineContext;

// ---- Drawing objects and charts

int32_t GetSelectedFrameCount(CWpDocument& document);
// All 0 for an index outside the selection.
VxObjectPoints GetSelectedObjectPoints(CWpDocument& document, const EngineContext& context, int32_t index);
// Without a selection, the attributes for new objects.
VxGraphicAttributes GetXwpGraphicAttrInfo(CWpDocument& document);
// The value for EventCode::textWrap; -1 unless exactly one object is selected.
int32_t GetTextWrap(CWpDocument& document);
// -1 unless a chart is selected.
int32_t GetChartStyle(CWpDocument& document);
TextChartEvent GetXwpChartData(CWpDocument& document);

// ---- Table cells

// Bits for the table commands that are available.
uint32_t GetXwpCellStatusInfo(CWpDocument& document);
// Whether rows or columns can be deleted; 0 for neither.
int32_t CanCellDelete(CWpDocument& document);
VxSplitLimits GetSplitCellMaxNum(CWpDocument& document);
// Of the selected cells, or else of the selected table. No value without either.
std::optional<VxLastCell> GetCurrentTableMaxRowCol(CWpDocument& document);
VxCellProperties GetCellProperty(CWpDocument& document);
VxBorderInfo GetBorderProperty(CWpDocument& document);
// In screen coordinates.
std::vector<VxRect> GetCellMarkRectInfo(CWpDocument& document);

}  // namespace kx
