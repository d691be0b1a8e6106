// The anchors of frames in the text.
//
// A frame that moves with the text has an anchor, a character whose code is the frame's id, and the frame has
// the line and index of that character. These operations update both sides, and the indexes of other frames
// anchored in the same line: use them, or rebindAnchors after changing a line's characters directly.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/model/text_char.h"

namespace kx {

class CFrame;
class CLine;
class CLocation;
class CWpDocument;

// Inserts the anchor of an inline frame into the text below the frame. Does nothing where there is no text,
// and in a presentation.
void attachAnchor(CFrame& frame);
// Moves or inserts it at a place, or at the end of a shorter line. False without a line or page.
bool attachAnchorAt(CFrame& frame, CLine* line, int32_t index);
// Removes the anchor from the text. The frame stays in the document's list.
void detachAnchor(CWpDocument& document, CFrame& frame);

// For readers: adds the frame to the document's list, and returns its anchor for the line being built.
CTextChar adoptAnchoredFrame(CWpDocument& document, std::unique_ptr<CFrame> frame, int32_t attrIndex);
// Updates the anchor index of every frame that is anchored in the line.
void rebindAnchors(CWpDocument& document, CLine& line);

// False when the line certainly has no anchors. True also for a line that was not laid out yet.
bool mayHoldAnchors(const CLine& line);

// ---- After a frame was moved

// The text below its corner. False where there is none.
bool mapPointToText(const CFrame& frame, CLocation& location);
// Whether a floating frame may get its anchor in front of the table that begins in this line. Files have a
// paragraph of its own there, which is on the page before unless a break in front brings it along.
bool hasPlaceBeforeTable(const CLine& table);
// Whether its anchor belongs into another paragraph now or, for an inline frame, into another line.
bool anchorMoved(const CFrame& frame);
// Sets a floating frame's m_nPosX and m_nPosY to where it is.
void updateAnchorOffsets(CFrame& frame);
// Before a floating frame gets its anchor at this place: it stays where it is, and goes with that paragraph.
void hangInParagraph(CFrame& frame, const CLocation& place);

// Offsets are measured along the lines and across them. In a column of vertical text these are the page's
// axes from the top down, and from the right.
class TextAxes {
public:
    explicit TextAxes(const CFrame* holder);
    bool isVertical() const { return m_pageWidth.has_value(); }
    VxRect toText(const VxRect& onPage) const;
    VxRect toPage(const VxRect& inText) const;

private:
    std::optional<int32_t> m_pageWidth;  // of vertical text
};
// The origin of the offsets of a frame that is anchored in this line, in these axes. Null when the origin
// depends on a line and there is none.
std::optional<int32_t> getHorzOrigin(const CFrame& frame, CLine* line);
std::optional<int32_t> getVertOrigin(const CFrame& frame, CLine* line);

// ---- The frames around an anchor, and those around their anchors in turn

// Only through inline frames.
bool isAnchoredWithin(const CFrame& frame, const CFrame& target);
bool isAnchoredInBodyText(const CFrame& frame);  // or in a header, footer or note area
// The column at the end of this chain, and the anchor in it. Null for a column itself.
CFrame* findAnchoringBodyFrame(const CFrame& frame, CLocation* anchor = nullptr);
// The end of this chain: a frame without an anchor. It may be the frame itself.
const CFrame& getOutermostFrame(const CFrame& frame);

// ---- For the layout of anchored frames

struct FootnoteRef {
    int32_t number = 0;
    int32_t offset = 0;  // from where the lines of the holding frame begin, in their direction
    CLine* line = nullptr;
    int32_t index = 0;
};
// The references to footnotes in a table or text box, and in frames anchored there, sorted by number.
// `holder` is the frame in whose text they count, and `line` the one of its lines that is composed.
std::vector<FootnoteRef> collectFootnoteRefs(const CWpDocument& document, const CFrame& frame,
                                             const CFrame& holder, const CLine& line);

// Extends the rectangle of a low table by the floating object that is anchored in its first line. False
// without such an object.
bool getWrapAnchorRect(const CWpDocument& document, const CFrame& table, VxRect& rect);

}  // namespace kx
