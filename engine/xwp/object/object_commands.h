// Commands on the selected frames. Each is one step of the history, lays out what it changed and leaves the
// frames selected. False, and nothing changed, without a selection and in a document that may not be edited.
// Lengths are twips.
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

// Records the frames, changes each, and lays them out. Tables are whole meanwhile.
bool changeSelectedFrames(CWpDocument& document, UndoType type, const std::function<void(CFrame&)>& change);
bool deleteSelectedFrames(CWpDocument& document);

// ---- Place

VxRect GetPageRect(const CPage& page);
// Floating frames, as far as they stay on the target page. One that hangs in the document's text moves its
// anchor to the paragraph beside it.
bool moveSelectedFrames(CWpDocument& document, CPage& target, VxPoint offset);
// The arrow keys move them by a pixel; a run of such moves is one step.
void nudgeSelectedFrames(CWpDocument& document, Key key);
// An inline frame, to another place of the text. False for a place within the frame.
bool moveInlineFrame(CWpDocument& document, const CLocation& place);
// Hangs a floating frame in the paragraph of the document's text that lies beside it, where it stays in
// place. On a page without text it hangs nowhere afterwards.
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
// One frame within the page's margins, several by the first of them.
bool alignSelection(CWpDocument& document, ObjectAlignment alignment);

// The numbers are the app's.
enum class TextWrap : int8_t { beforeText = 0, inLine = 1, topAndBottom = 2, square = 3, behindText = 4 };
bool setFrameWrapMode(CWpDocument& document, TextWrap wrap);
TextWrap GetFrameWrapMode(const CFrame& frame);

// ---- Size and angle

// One of the frames gets this size (frame_shaping.h), and the others are scaled alike.
bool resizeSelectedFrames(CWpDocument& document, const CFrame& model, VxPoint size, FrameHandle fixed);
// What that makes of one frame.
VxRect GetResizedRect(const CFrame& frame, VxPoint modelSize, VxPoint size, FrameHandle fixed);
// -1 keeps a side. An inline frame keeps its top left corner, any other its centre.
bool setSelectedFrameSize(CWpDocument& document, int32_t width, int32_t height);
// Cuts off what lies outside the rectangle.
bool cropSelectedPicture(CWpDocument& document, const VxRect& rect);
bool rotateFrame(CWpDocument& document, int32_t byDegrees);

}  // namespace kx
