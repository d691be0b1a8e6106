// New drawings, text boxes and pasted objects. Each insertion is one step of the history, and leaves the new
// frame selected. Null or false, and nothing changed, in a document that may not be edited.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/drawing/draw_object.h"

namespace kx {

class CClipContent;
class CFrame;
class CPage;
class CWpDocument;

// The numbers are the app's.
enum class ObjectKind : uint8_t {
    textBox = 2,
    line = 4,
    rectangle = 5,
    roundRectangle = 6,
    ellipse = 7,
    polyline = 8,
    polygon = 9,
    quarterArc = 10,
    curve = 11,
    angleArc = 12,
    freehand = 13,
    preset = 14,
};

struct NewObject {
    ObjectKind kind = ObjectKind::preset;
    int32_t preset = 1;  // CPresetShape::m_nKind
    CDrawAttr look;
    std::optional<VxPoint> point;  // of its top left corner in the view; else it is centred in what is seen
    VxPoint size;                  // pixels; 0, 0 for the kind's usual one
};
// It is kept on the page. A text box gets the caret.
CFrame* insertObject(CWpDocument& document, const NewObject& object);

// A polygon through points of the page, or with `smooth` a curve. On no page yet, and without an id.
std::unique_ptr<CFrame> createCurveFrame(std::span<const VxPoint> points, bool closed, bool smooth,
                                         const CDrawAttr& look);

// Gives a prepared frame an id if it has none, and adds it above all others.
CFrame& insertFrame(CWpDocument& document, CPage& page, std::unique_ptr<CFrame> frame);
// A rectangle of this size in the middle of what the view shows of the page.
VxRect centreInView(const CWpDocument& document, const CPage& page, VxPoint size);
// Shifted so that it lies on the page, as far as it can.
VxRect keepOnPage(VxRect rect, const CPage& page);

// A clip of frames or cells. One that stood in the text goes to the caret; floating frames go to the current
// page, beside any that they would hide.
bool pasteClipFrames(CWpDocument& document, const CClipContent& clip);
// For text that is pasted without a caret: an empty text box in the middle of the page, which gets it.
bool addPasteTextBox(CWpDocument& document);

}  // namespace kx
