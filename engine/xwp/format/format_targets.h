// The text to which a format command applies.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/xwp/text/range.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

class CWpDocument;

// Whether cells or frames are selected. Commands then apply to their whole text.
bool areFramesSelected(const CWpDocument& document);
// The ids of the selected cells, or of the selected frames with their cells and members, if they have text;
// else that of the caret's frame. Ids are used because every layout may divide tables differently.
std::vector<int32_t> getTargetFrameIds(const CWpDocument& document);
// The same for the cells of the tables in a range, but not for those of tables within them.
std::vector<int32_t> getCellIdsIn(const CWpDocument& document, const CRange& range);
// Whether formats pass over the paragraph at whose start the range ends. When a whole text is selected, that
// is its last one, which is empty, and included.
bool leavesOutLastParagraph(const CRange& range);
// Including the last mark.
CRange getWholeText(const CFrame& frame);

// Calls `work`, which may lay text out, for the text of each selected cell or frame, else for the selection
// or the caret; then for that of the cells of all tables in it. False when there is none of these.
bool forEachTargetRange(CWpDocument& document, const std::function<void(const CRange&)>& work);
// The same for changes of formats. However many cells there are, they make one record in the history and are
// laid out together. The texts of slides are fitted into their frames again, unless somebody chooses the
// sizes of their letters.
bool formatTargetRanges(CWpDocument& document, UndoType type, const std::function<void(const CRange&)>& work,
                        bool choosesSizes = false);

}  // namespace kx
