// Frames at their place in the text.
//
// A frame that belongs to the text hangs at an anchor, a character whose code is the frame's id, and knows
// the line and index of that character. These operations change both sides together, and the indexes of the
// other frames that hang in the same line: use them, or rebindAnchors after changing a line's characters by
// hand.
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

// Inserts the anchor of an inline frame into the text below the frame. Nothing happens where there is none,
// nor in a presentation.
void attachAnchor(CFrame& frame);
// Moves or inserts it at a place, or at the end of a shorter line. False without a line or page.
bool attachAnchorAt(CFrame& frame, CLine* line, int32_t index);
// Takes the anchor out of the text. The frame stays among the document's.
void detachAnchor(CFrame& frame);

// For readers: puts the frame among the document's, and answers the anchor for the line that is being made.
CTextChar adoptAnchoredFrame(CWpDocument& document, std::unique_ptr<CFrame> frame, int32_t attrIndex);
// Tells every frame that hangs in the line where its anchor is now.
void rebindAnchors(CWpDocument& document, CLine& line);

// Whether the line is worth searching for anchors: it says that it has some, or was not composed yet.
bool mayHoldAnchors(const CLine& line);

// ---- After a frame was moved

// The text below its corner. False where there is none.
bool mapPointToText(const CFrame& frame, CLocation& location);
// Whether it should hang in another paragraph now, or if it is inline in another line.
bool anchorMoved(const CFrame& frame);
// Sets a floating frame's m_nPosX and m_nPosY to where it is.
void updateAnchorOffsets(CFrame& frame);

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
// Where those of a frame that hangs in this line begin, in these axes. Null when its place depends on a line
// and there is none.
std::optional<int32_t> getHorzOrigin(const CFrame& frame, CLine* line);
std::optional<int32_t> getVertOrigin(const CFrame& frame, CLine* line);

// ---- What a frame hangs in, and that in turn

// By way of inline frames alone.
bool isAnchoredWithin(const CFrame& frame, const CFrame& target);
bool isAnchoredInBodyText(const CFrame& frame);  // or in a header, footer or note area
// The column in which it hangs in the end, and the last anchor on the way there. Null for a column itself.
CFrame* findAnchoringBodyFrame(const CFrame& frame, CLocation* anchor = nullptr);
// What all of that leads to: a frame that hangs in none. It may be the frame itself.
const CFrame& getOutermostFrame(const CFrame& frame);

// ---- For the layout of what hangs in a line

struct FootnoteRef {
    int32_t number = 0;
    int32_t offset = 0;  // from where the lines of the holding frame begin, in their direction
    CLine* line = nullptr;
    int32_t index = 0;
};
// The references to footnotes in a table or text box, and in what hangs there, by their numbers. `holder` is
// the frame in whose text they count, and `line` the one of its lines that is composed.
std::vector<FootnoteRef> collectFootnoteRefs(const CFrame& frame, const CFrame& holder, const CLine& line);

// A low table reaches as far as the object that its first line makes room for. False without one.
bool getWrapAnchorRect(const CFrame& table, VxRect& rect);

}  // namespace kx
