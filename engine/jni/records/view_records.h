// Field tables of the app's records for the view and positions in documents.
#pragma once

#include "engine/api/exports/config.h"
#include "engine/api/exports/reading_marks.h"
#include "engine/api/exports/view_queries.h"
#include "engine/api/state/properties.h"
#include "engine/jni/records/record_fields.h"

namespace kx {

RecordTable TableOf(VxConfigRecord& config);
RecordTable TableOf(ViewerProperties& properties);
RecordTable TableOf(VxScreenPosition& position);
RecordTable TableOf(InvalidArea& area);
RecordTable TableOf(VxOutlineItem& item);
RecordTable TableOf(BookclipEvent& clip);
RecordTable TableOf(VxBookmarkLabel& label);

}  // namespace kx
