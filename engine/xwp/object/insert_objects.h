// Inserts drawings, text boxes and pasted objects. Each insertion is one undo step, and selects the new
// frame. Null or false, and nothing is changed, in a read-only document.
#pragma once

#include <cstdint>
#include <functional>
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
struct TextFragment;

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
    // Of its top left corner in the view; else it is centred in the visible part of the page.
    std::optional<VxPoint> point;
    VxPoint size;  // twips; 0, 0 for the kind's usual one
};
// It is placed within the page. A text box gets the caret.
CFrame* insertObject(CWpDocument& document, const NewObject& object);

// A drawing through points of the page. The frame is on no page and has no id.
enum class CurveForm : uint8_t { polyline, polygon, curve };
std::unique_ptr<CFrame> createCurveFrame(std::span<const VxPoint> points, CurveForm form,
                                         const CDrawAttr& look);

// Whether objects go with the text beside them. Those on slides, notes and web pages have places of their
// own.
bool hasRunningText(const CWpDocument& document);
// New objects belong into the line there, so that they hide no text and other pages have them, too.
bool isWritingInHeader(const CWpDocument& document);
// Gives a prepared frame an id if it has none, and adds it above all others. In running text it is anchored
// in the nearest paragraph, or like an object to which it belongs.
CFrame& insertFrame(CWpDocument& document, CPage& page, std::unique_ptr<CFrame> frame,
                    const CFrame* partner = nullptr);

// Pastes a clip of frames or cells. Inline frames, and those of a slide in a text document, are inserted at
// the caret, and so are all while one writes in a header; other floating ones are added to the current page,
// at positions where they do not hide others.
bool pasteClipFrames(CWpDocument& document, const CClipContent& clip);
// Adds floating frames to this page, else the last one, and leaves the caret where it is.
void pasteOntoPage(CWpDocument& document, const CClipContent& clip, int32_t pageNumber);
// Adds the frames of fragments that consist of their anchors to the slide, side by side below the text of
// this one, which makes room for them. Pictures become as small as that is.
void pasteObjectsBelow(CWpDocument& document, CFrame& above, std::vector<TextFragment> objects);
// For text without a caret: `insert` is called with the caret in a new text box. This is then in the middle
// of the page, or begins at its top if it is higher.
bool insertIntoNewTextBox(CWpDocument& document, const std::function<bool()>& insert);

}  // namespace kx
