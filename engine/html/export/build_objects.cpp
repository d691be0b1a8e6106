#include "engine/html/export/build_objects.h"

#include <map>

#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/html/export/build_form_control.h"
#include "engine/html/export/build_shapes.h"
#include "engine/html/export/build_table.h"
#include "engine/html/export/build_text.h"
#include "engine/html/parse/attributes.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/codec/photo_turn.h"
#include "engine/image/codec/picture_formats.h"
#include "engine/xwp/draw/frame_draw.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawn_frame.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"

namespace kx::html {

namespace {

// ---- Kinds of frames

bool IsPicture(const CFrame& frame) { return frame.m_bPictureFrame && frame.m_nType == FrameType::rectangle; }

// A frame with a text is written as VML, which browsers show only as a picture, only if its shape requires
// that. An empty box is written as a shape, since an HTML element would be at least as high as a line.
bool IsPlainTextBox(const CFrame& frame) {
    if (frame.m_nType != FrameType::textBox || (frame.isPlainTextEmpty() && !frame.m_pFormControl) ||
        frame.getRotation() != 0)
        return false;
    const int32_t kind = frame.m_pShapeAttr ? frame.m_pShapeAttr->m_nKind : CPresetShape::kPlainBox;
    return kind <= CPresetShape::kRectangle || kind == CPresetShape::kTextBox;
}

bool IsDrawing(const CFrame& frame) {
    if (IsPicture(frame) || IsPlainTextBox(frame)) return false;
    return IsDrawingFrame(frame.m_nType) || frame.m_nType == FrameType::group ||
           frame.m_nType == FrameType::textBox;
}

// The room between a frame and the edges of its column, with text in it.
struct RoomAtSides {
    int64_t left = 0;
    int64_t right = 0;

    explicit RoomAtSides(const CFrame& frame) {
        if (frame.isInline() || frame.m_nWrapMode != WrapMode::square || !frame.m_pAnchorLine) return;
        const VxRect &box = frame.m_rcFrame, &column = frame.m_pAnchorLine->getFrame()->m_rcFrame;
        left = int64_t{box.left} - column.left;
        right = int64_t{column.right} - box.right;
    }
};

// Web pages have text at one side of a frame only. What has it at both, about as much, stands between lines.
bool IsInMiddle(const CFrame& frame) {
    constexpr int64_t kLeast = 720;
    const RoomAtSides room(frame);
    const auto [less, more] = std::minmax(room.left, room.right);
    return frame.m_nInlineAlign == InlineAlign::none && less >= kLeast && 2 * less > more;
}

// The side at which it floats with the text beside it; empty for other frames.
std::string_view SideOf(const CFrame& frame) {
    if (frame.isInline() || frame.m_nWrapMode != WrapMode::square || !frame.m_pAnchorLine ||
        IsInMiddle(frame))
        return {};
    if (frame.m_nInlineAlign != InlineAlign::none)
        return frame.m_nInlineAlign == InlineAlign::left ? "left" : "right";
    const RoomAtSides room(frame);
    return room.left > room.right ? "right" : "left";
}

// All words in a drawing.
std::u16string TextOf(const CFrame& frame) {
    std::u16string text = frame.getPlainText();
    if (const CFrameList* members = frame.getChildren())
        for (const CFrame& member : *members) text += u' ' + TextOf(member);
    return text;
}

// From where the paragraph begins, as it is read, or the picture of its page.
Placement PlacementOf(const PageWriter& writer, CFrame& frame, CLine& first) {
    if (frame.isInline()) return {};
    const auto picture = writer.pagePictures.find(frame.m_pPage);
    if (!frame.m_pAnchorLine && picture != writer.pagePictures.end()) {
        const VxPoint onPicture = frame.m_rcFrame.topLeft() -= picture->second->m_rcFrame.topLeft();
        return {false, {twipsToPx(onPicture.x), twipsToPx(onPicture.y)}};
    }
    VxPoint corner{frame.m_nPosX, frame.m_nPosY};
    if (first.isPlaced() && frame.m_pPage) {  // the original of a header is not on a page
        const ScopedValue origin(frame.m_nVertRelative, VertRelative::paragraph);
        corner.x = first.getFrame()->pointToFrame(frame.m_rcFrame.topLeft()).x;
        corner.y = WrapSub(frame.m_rcFrame.top, getVertOrigin(frame, &first).value_or(0));
    }
    return {false, {twipsToPx(corner.x), twipsToPx(corner.y)}};
}

// The border attribute for its outline; empty without one.
std::string BorderOf(const CFrame& frame) {
    const CDrawObject* object = frame.getDrawObject();
    if (!object || !object->m_Stroke.isVisible()) return {};
    const CStrokeAttr& line = object->m_Stroke;
    return LineWidthText(line.width) + ' ' + std::string(borderStyleName(line.style, line.kind)) + ' ' +
           colorText(line.color);
}

std::optional<uint32_t> FillColorOf(const CFrame& frame) {
    const CDrawObject* object = frame.getDrawObject();
    return object && object->m_Fill.isVisible() ? std::optional(object->m_Fill.color) : std::nullopt;
}

std::string RotationBy(int32_t angle) { return angle == 0 ? "" : "rotate(" + std::to_string(angle) + "deg)"; }

std::string TransformOf(const CFrame& frame) {
    std::string functions = RotationBy(getSeenAngle(frame));
    if (frame.isFlippedHorizontal()) functions += " scaleX(-1)";
    if (frame.isFlippedVertical()) functions += " scaleY(-1)";
    return functions;
}

std::string InsetsText(const FrameInsets& insets) {
    std::string text;
    for (int32_t side : {insets.top, insets.right, insets.bottom, insets.left})
        text += (text.empty() ? "" : " ") + std::to_string(twipsToPx(side)) + "px";
    return text;
}

// ---- Pictures

bool BrowsersShow(ImageFormat format) { return FactsOf(format).readers & kReadByBrowsers; }

std::string Link(PageWriter& writer, const std::optional<ExportedPicture>& picture) {
    return picture ? writer.linkPicture(*picture) : std::string();
}

// One that follows the page has the size that it was given, and not that on this screen.
VxPoint StatedSize(const PictureShare* share, const VxRect& place) {
    return share && share->full != VxPoint() ? share->full : SizeOf(place);
}

void AddSize(const PictureShare* share, const VxRect& place, AttributeText& attributes) {
    if (share && share->percent > 0) {
        attributes.add("width", std::to_string(share->percent) + '%');
        return;
    }
    if (share && share->full == VxPoint()) return;  // it was never seen
    const VxPoint size = StatedSize(share, place);
    attributes.add("height", twipsToPx(size.y)).add("width", twipsToPx(size.x));
}

// The attributes have the same room at both sides.
void AddRoomAround(const FrameInsets& room, AttributeText& attributes, StyleText& style) {
    if (room.left != room.right || room.top != room.bottom) {
        style.add("margin", InsetsText(room));
        return;
    }
    if (const int32_t sides = twipsToPx(room.left)) attributes.add("hspace", sides);
    if (const int32_t ends = twipsToPx(room.top)) attributes.add("vspace", ends);
}

// What lies on a picture stays on its place there only as long as that is not shrunk to a narrow screen.
bool HasFramesOnIt(const PageWriter& writer, const CFrame& picture) {
    return std::ranges::any_of(writer.document.m_Frames, [&](const CFrame& frame) {
        return &frame != &picture && !frame.isInline() && frame.m_pPage == picture.m_pPage &&
               frame.m_rcFrame.intersects(picture.m_rcFrame);
    });
}

AttributeText writeImageAttributes(PageWriter& writer, CFrame& frame) {
    AttributeText attributes;
    // HTML has no shapes that cut a picture, so it is written as it is drawn, with its outline.
    const DrawnFrame drawn =
        isCutToShape(*AsPictureFrame(&frame)) ? DrawFrameAlone(frame) : DrawnFrame{.place = frame.m_rcFrame};
    const bool isCut = drawn.picture.has_value();
    const std::string address = isCut ? Link(writer, drawn.picture) : writePictureFile(writer, frame);
    // A picture that could not be loaded keeps its address.
    attributes.add("src", address.empty() ? Utf16ToUtf8(AsPictureFrame(&frame)->m_strPicturePath) : address);
    if (!frame.m_strTag.isEmpty()) attributes.add("alt", Utf16ToUtf8(frame.m_strTag));
    if (const std::string_view side = SideOf(frame); !side.empty()) attributes.add("align", side);
    const std::string border = isCut ? "" : BorderOf(frame);
    attributes.add("border",
                   border.empty() ? 0 : std::max(twipsToPx(frame.getDrawObject()->m_Stroke.width), 1));
    AddSize(isCut ? nullptr : AsPictureFrame(&frame)->getShare(), drawn.place, attributes);
    StyleText style;
    AddRoomAround(frame.m_rcWrapDist, attributes, style);
    if (frame.m_nPosX == kBelowOthersAside && !SideOf(frame).empty()) style.add("clear", SideOf(frame));
    if (!border.empty()) style.add("border", border);
    if (const std::string transform = isCut ? RotationBy(drawn.angle) : TransformOf(frame);
        !transform.empty())
        style.add("transform", transform);
    if (HasFramesOnIt(writer, frame))
        style.add("min-width", std::to_string(twipsToPx(drawn.place.width())) + "px");
    attributes.add(style)
        .add("b:anchor", frame.isInline() ? "on" : "off")
        .add("b:ra", WrapKeyword(frame.m_nWrapMode));
    return attributes.add("b:orgtype", frame.m_nVertRelative == VertRelative::page     ? "page"
                                       : frame.m_nVertRelative == VertRelative::margin ? "margin"
                                                                                       : "para");
}

// The words that are seen in place of a missing picture look like the text around it.
StyleText StyleOfWords(const CWpDocument& document, const CFrame& frame) {
    const CTextChar* anchor =
        frame.m_pAnchorLine ? frame.m_pAnchorLine->getChar(frame.m_nAnchorIndex) : nullptr;
    const bool hasWords = anchor && static_cast<const CPictureFrame&>(frame).showsWords();
    return hasWords ? styleAttributeText(document, document.getCharAttr(*anchor), true) : StyleText();
}

void exportPicture(PageWriter& writer, CFrame& frame) {
    const StyleText style = StyleOfWords(writer.document, frame);
    const auto writeImage = [&] {
        if (!style.text().empty()) writer.out.writeStartTag("font", AttributeText().add(style));
        writer.out.writeStartTag("img", writeImageAttributes(writer, frame));
        if (!style.text().empty()) writer.out.writeEndTag("font");
    };
    const CField* field = writer.document.m_FieldList->findFrameHyperlink(frame.getId());
    if (const auto* link = dynamic_cast<const CHyperlink*>(field))
        return writer.out.writeElement("a", attributeText(writer, *link), writeImage);
    writeImage();
}

// ---- Boxes

// Writes the outline of a frame, and the insets of its text, which are a part of its size.
void AddEdges(StyleText& style, const CFrame& frame) {
    if (const std::string border = BorderOf(frame); !border.empty()) style.add("border", border);
    style.add("padding", InsetsText(frame.m_rcTextInset)).add("box-sizing", "border-box");
}

// Unlike other elements with paragraphs, a table may stand in a line of one.
void exportTextBoxAsTable(PageWriter& writer, CFrame& frame) {
    AttributeText table, cell;
    table.add("cellspacing", 0);
    table.add(StyleText().add("display", "inline-table").add("vertical-align", "bottom"));
    cell.add("width", twipsToPx(frame.getWidth())).add("height", twipsToPx(frame.getHeight()));
    AddBackground(writer, frame, cell);
    StyleText style;
    style.add("vertical-align", vAlignKeyword(frame.m_nTextAnchor));
    AddEdges(style, frame);
    cell.add(style);
    HtmlTextBuffer& out = writer.out;
    out.writeElement("table", table, [&] {
        out.writeElement("tr", {}, [&] {
            out.writeElement("td", cell, [&] { buildParagraphElements(writer, frame.getFirstLine()); });
        });
    });
}

// Writes an object of a web page with its original element, which has the present size of its frame. A share
// of the page's width or height stays one.
void exportRawObject(PageWriter& writer, const CFrame& frame) {
    const CEmbeddedFrameData& object = *frame.getEmbedded();
    std::map<std::string_view, int32_t> sides{{"width", frame.getWidth()}, {"height", frame.getHeight()}};
    AttributeText attributes;
    for (const auto& [name, value] : object.parameters) {
        if (value.ends_with('%')) sides.erase(name);
        if (name.find_first_of("\"'<>/= ") == name.npos && !sides.contains(name)) attributes.add(name, value);
    }
    for (const auto& [name, twips] : sides) attributes.add(name, twipsToPx(twips));
    writer.out.writeElement(object.name, attributes, [&] { writer.out.write(object.source); });
}

// Present browsers do not support VML: they get a picture, which programs that read the VML ignore.
void exportPictureOfDrawing(PageWriter& writer, CFrame& frame, const Placement& placement) {
    const auto [picture, covered, angle] = DrawFrameAlone(frame);
    const std::string address = Link(writer, picture);
    if (address.empty()) return;

    const std::string_view side = SideOf(frame);
    StyleText style;
    if (!placement.isInline && side.empty()) {
        VxPoint beyondFrame = covered.topLeft();
        beyondFrame -= frame.m_rcFrame.topLeft();
        style.add("position",
                  frame.m_nWrapMode == WrapMode::topAndBottom || IsInMiddle(frame) ? "relative" : "absolute");
        style.add("margin-left", std::to_string(placement.corner.x + twipsToPx(beyondFrame.x)));
        style.add("margin-top", std::to_string(placement.corner.y + twipsToPx(beyondFrame.y)));
        style.add("z-index", "-1");  // a browser may place text over it, since it has no pages
    }
    if (const std::string rotation = RotationBy(angle); !rotation.empty()) style.add("transform", rotation);
    AttributeText attributes;
    attributes.add("src", address)
        .add("width", twipsToPx(covered.width()))
        .add("height", twipsToPx(covered.height()));
    if (!side.empty()) attributes.add("align", side);
    const std::string text =
        Utf16ToUtf8(frame.m_strTag.isEmpty() ? TextOf(frame) : std::u16string(frame.m_strTag.view()));
    attributes.add("alt", Trimmed(text)).add(style);
    writer.out.write("<![if !vml]>");
    writer.out.writeStartTag("img", attributes);
    writer.out.write("<![endif]>");
}

void exportDrawing(PageWriter& writer, CFrame& frame, const Placement& placement) {
    exportShape(writer, frame, placement);
    if (!writer.isInDrawing) exportPictureOfDrawing(writer, frame, placement);
}

void exportFrame(PageWriter& writer, CFrame& frame, std::string_view side = {}) {
    if (frame.m_pFormControl) return buildFormControl(writer.out, frame);
    if (frame.getTable()) return exportTable(writer, frame, side);
    if (IsPicture(frame)) return exportPicture(writer, frame);
    if (IsPlainTextBox(frame)) return exportTextBoxAsTable(writer, frame);
    if (IsDrawing(frame)) return exportDrawing(writer, frame, {});
    if (frame.getEmbedded()) exportRawObject(writer, frame);
}

void exportFloatingBox(PageWriter& writer, CFrame& frame, CLine& paragraph) {
    Placement placement = PlacementOf(writer, frame, paragraph);
    placement.side = SideOf(frame);
    if (!placement.side.empty()) {
        const CFrame& column = *frame.m_pAnchorLine->getFrame();
        placement.marginRight = twipsToPx(column.getWidth() - frame.getWidth()) - placement.corner.x;
    }
    StyleText style = PlacementStyle(frame, placement);
    if (IsPlainTextBox(frame)) {
        if (const auto color = FillColorOf(frame)) {
            style.add("background-color", colorText(*color));
            style.add("layer-background-color", colorText(*color));
        }
        AddEdges(style, frame);
    }
    const std::string id = "Layer" + std::to_string(++writer.layerCount);
    writer.out.writeElement("div", AttributeText().add("id", id).add(style), [&] {
        if (IsPlainTextBox(frame)) return buildParagraphElements(writer, frame.getFirstLine());
        if (frame.getTable()) return exportFrame(writer, frame);
        writer.out.writeElement("p", AttributeText().add(StyleText().add("margin", "0")),
                                [&] { exportFrame(writer, frame); });
    });
}

}  // namespace

std::string RoomBeside(const CFrame& frame, std::string_view side) {
    FrameInsets room = frame.m_rcWrapDist;
    (side == "left" ? room.left : room.right) = 0;
    return InsetsText(room);
}

bool IsBlockFrame(const CFrame& frame) {
    return frame.getTable() || (!frame.isInline() && !(IsPicture(frame) && !SideOf(frame).empty()));
}

void exportBlockFrame(PageWriter& writer, CFrame& frame, CLine& paragraph) {
    if (!writer.claim(frame)) return;
    const std::string_view side = SideOf(frame);
    if (frame.isInline() || (frame.getTable() && !side.empty())) return exportFrame(writer, frame, side);
    if (IsDrawing(frame)) return exportDrawing(writer, frame, PlacementOf(writer, frame, paragraph));
    exportFloatingBox(writer, frame, paragraph);
}

void exportInlineFrame(PageWriter& writer, CFrame& frame) {
    if (writer.claim(frame)) exportFrame(writer, frame);
}

void exportLooseFrame(PageWriter& writer, CFrame& frame) {
    if (!writer.claim(frame)) return;
    if (frame.getTable() || IsPlainTextBox(frame)) return exportFrame(writer, frame);
    writer.out.writeElement("p", {}, [&] { exportFrame(writer, frame); });
}

// ---- For tables and drawings

std::string LinkPictureData(PageWriter& writer, CPictureData& picture) {
    // Documents show the pixels of a photo as they are stored, browsers as the camera was held.
    const SharedBytes encoded = WithoutJpegTurn(picture.getEncodedData());
    const std::optional<ExportedPicture> shown = ConvertPictureForExport(encoded, PictureStore::package);
    return Link(writer, shown ? shown : KeepPictureFile(encoded));
}

std::string writePictureFile(PageWriter& writer, CFrame& frame) {
    CPictureFrame* holder = AsPictureFrame(&frame);
    CPictureData* picture = holder ? holder->getPictureData() : nullptr;
    if (!picture) return {};
    const int32_t transparency = frame.getTransparency();
    if (BrowsersShow(picture->getFormat()) && frame.getPictureAttr() == ImageAttributes() &&
        transparency == 0)
        return LinkPictureData(writer, *picture);
    if (holder->getPictureSource() && !picture->getEncodedData())
        return Link(writer, DrawPictureObject(*holder));
    // At twice its size, for high-resolution screens.
    constexpr int32_t kLongestSide = 2048;
    const auto pixels = [&](int32_t twips) { return std::clamp(twipsToPx(twips) * 2, 1, kLongestSide); };
    EngineBitmap* shown = holder->renderDisplayBitmap({pixels(frame.getWidth()), pixels(frame.getHeight())});
    if (shown && transparency > 0) shown->setTransparencyPercent(transparency);
    const std::string address =
        shown ? Link(writer, PixelsToPngPicture(*shown)) : LinkPictureData(writer, *picture);
    holder->invalidateCache();
    return address;
}

void AddBackground(PageWriter& writer, CFrame& frame, AttributeText& attributes) {
    if (const std::string picture = writePictureFile(writer, frame); !picture.empty()) {
        attributes.add("background", picture);
    } else if (const auto color = FillColorOf(frame)) {
        attributes.add("bgcolor", colorText(*color));
    }
}

int32_t Placement::lengthOf(int32_t twips) const { return isInGroup ? twips : twipsToPx(twips); }

StyleText PlacementStyle(const CFrame& frame, const Placement& placement) {
    StyleText style;
    const bool isInFlow =
        frame.m_nWrapMode == WrapMode::topAndBottom || !placement.side.empty() || IsInMiddle(frame);
    style.add("position", placement.isInline ? "static" : isInFlow ? "relative" : "absolute");
    if (!placement.side.empty()) style.add("float", placement.side);
    if (placement.side == "right")
        style.add("left", "0").add("margin-right", std::to_string(placement.marginRight));
    else
        style.add("margin-left", std::to_string(placement.corner.x));
    style.add("margin-top", std::to_string(placement.corner.y));
    const PictureShare* share =
        IsPicture(frame) ? static_cast<const CPictureFrame&>(frame).getShare() : nullptr;
    const VxPoint size = StatedSize(share, frame.m_rcFrame);
    style.add("width", std::to_string(placement.lengthOf(size.x)))
        .add("height", std::to_string(placement.lengthOf(size.y)));
    // A browser draws the text over a layer only when that has a negative index.
    constexpr int32_t kBehindText = -1000000;
    style.add("z-index", std::to_string(frame.getZOrderIndex() + (frame.m_bBehindText ? kBehindText : 0)));
    if (frame.m_bBehindText) style.add("underbasic", "on");
    if (frame.m_nTextAnchor != TextAnchor::top)
        style.add("valign", std::to_string(static_cast<int>(frame.m_nTextAnchor)));
    if (frame.getChildren()) return style;  // its rotation has already been applied to the members
    if (frame.getRotation() != 0) style.add("rotation", std::to_string(frame.getRotation()));
    if (frame.isFlippedHorizontal() || frame.isFlippedVertical())
        style.add("flip", !frame.isFlippedVertical() ? "x" : !frame.isFlippedHorizontal() ? "y" : "x y");
    return style;
}

}  // namespace kx::html
