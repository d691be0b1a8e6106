// Commands on the selected frames. Each is one undo step, lays out the changes and keeps the selection.
// False, and nothing is changed, without a selection and in a read-only document. Lengths are twips.
#pragma once

#include <cstdint>
#include <functional>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CLocation;
class CPage;
class CWpDocument;
enum class FrameHandle : int8_t;
enum class Key : uint8_t;
enum class UndoType : int32_t;

// Records the frames, changes each, and lays them out. The parts of tables are joined meanwhile.
bool changeSelectedFrames(CWpDocument& document, UndoType type, const std::function<void(CFrame&)>& change);
bool deleteSelectedFrames(CWpDocument& document);

// ---- Place

VxRect GetPageRect(const CPage& page);
// Moves floating frames within the target page. The anchor of a frame in the document's text is moved to the
// nearest paragraph.
bool moveSelectedFrames(CWpDocument& document, CPage& target, VxPoint offset);
// Moves the frames by a pixel with the arrow keys. Repeated moves are one undo step.
void nudgeSelectedFrames(CWpDocument& document, Key key);
// Moves an inline frame to another place of the text. False for a place within the frame.
bool moveInlineFrame(CWpDocument& document, const CLocation& place);
// Where a floating frame with its corner there gets its anchor: at the start of the nearest paragraph that
// begins on the page, if possible one without a table, or within the text that fills it. Nowhere on a page
// without text.
CLocation findAnchorPlace(const CPage& page, VxPoint corner);
// Anchors a floating frame in the nearest paragraph of the document's text, without moving it. On a page
// without text its anchor is removed.
void anchorBesideText(CWpDocument& document, CFrame& frame);

enum class ObjectAlignment : uint8_t {
    left = 1,
    centre,
    right,
    top,
    middle,
    bottom,
    spreadAcross,
    spreadDown
};
// One frame is aligned to the page's margins, several to the first of them.
bool alignSelection(CWpDocument& document, ObjectAlignment alignment);

// The numbers are the app's.
enum class TextWrap : int8_t { beforeText = 0, inLine = 1, topAndBottom = 2, square = 3, behindText = 4 };
bool setFrameWrapMode(CWpDocument& document, TextWrap wrap);
TextWrap GetFrameWrapMode(const CFrame& frame);

// ---- Size and angle

// `model` gets this size (frame_shaping.h), and the other frames are scaled by the same factor.
bool resizeSelectedFrames(CWpDocument& document, const CFrame& model, VxPoint size, FrameHandle fixed);
// The resulting rectangle of one frame.
VxRect GetResizedRect(const CFrame& frame, VxPoint modelSize, VxPoint size, FrameHandle fixed);
// An object in a line that is longer than this becomes as long, and keeps its proportions. Not recorded.
void fitIntoLine(CWpDocument& document, CFrame& object);
// The same for a floating object that is wider than its page.
void fitOntoPage(CWpDocument& document, CFrame& object);
// -1 does not change a side. The top left corner of an inline frame is fixed, else the centre.
bool setSelectedFrameSize(CWpDocument& document, int32_t width, int32_t height);
// Crops the picture to the rectangle.
bool cropSelectedPicture(CWpDocument& document, const VxRect& rect);
bool rotateFrame(CWpDocument& document, int32_t byDegrees);

}  // namespace kx
