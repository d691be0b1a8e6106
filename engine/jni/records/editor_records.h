// Field tables of the app's records for edited text, its objects and its tables.
#pragma once

#include <optional>

#include "engine/api/protocol/editor_info.h"
#include "engine/api/protocol/events_text.h"
#include "engine/jni/records/record_fields.h"

namespace kx {

RecordTable TableOf(VxOperationInfo& operations);
RecordTable TableOf(VxScrollInfo& scroll);
RecordTable TableOf(VxPaperLayout& paper);

RecordTable TableOf(VxCaretInfo& caret);
RecordTable TableOf(std::optional<VxCharPosition>& position);
RecordTable TableOf(VxFontInfo& font);
RecordTable TableOf(VxParagraphInfo& paragraph);
RecordTable TableOf(VxBulletInfo& bullet);
RecordTable TableOf(VxHyperlinkInfo& link);

RecordTable TableOf(VxGraphicAttributes& attributes);
RecordTable TableOf(VxSplitLimits& limits);
RecordTable TableOf(VxCellProperties& cells);
RecordTable TableOf(VxBorderInfo& borders);
RecordTable TableOf(TextChartEvent& chart);

}  // namespace kx
