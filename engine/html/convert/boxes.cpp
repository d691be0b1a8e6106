#include "engine/html/convert/boxes.h"

#include "engine/html/convert/anchors.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/legible_color.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"

namespace kx::html {

namespace {

constexpr int32_t kFirstHeight = 320;  // of a box that grows with its text

int32_t TwipsOf(const CssComputedValues::Length& length, const Format& format) {
    return length ? length->cssLengthToTwips(format.fontSize(), format.width) : 0;
}

// How many letters its text takes the room of, if each piece of it begins a line.
size_t RoomOfText(const HtmlElement& element) {
    constexpr size_t kLetters = 40;
    size_t room = Trimmed(element.text).empty() ? 0 : element.text.size() + kLetters;
    for (const std::unique_ptr<HtmlElement>& child : element.children) room += RoomOfText(*child);
    return room;
}

// Text in a frame does not go on on the next page.
bool MayFillPages(const HtmlElement& box) {
    constexpr size_t kHalfPage = 1500;
    return RoomOfText(box) >= kHalfPage;
}

// Those that we save have such an id.
bool IsNamedAsLayer(const HtmlElement& box) { return box.attributes["id"].starts_with("Layer"); }

// The shorthand "margin" mostly centres a box, or keeps it away from others.
bool StatesPlace(const HtmlElement& box, const CssComputedValues& own) {
    return own.left || FindNoCase(box.attributes["style"], "margin-left") != std::string_view::npos;
}

// A box becomes a layer only by its own "style" attribute. Positions from style sheets depend on the layout
// of a browser. Without a position only a frame makes it one, and then it may not fill pages, as one around a
// whole mail: that is around the paragraphs. One that is placed in another box stays there in the text, which
// has no other room for it.
bool IsLayer(const HtmlElement& box, const CssComputedValues& own, const Format& format) {
    if (own.position == Position::absolute && format.isPlacedInBox && !IsNamedAsLayer(box)) return false;
    if (own.position > Position::inFlow)
        return StatesPlace(box, own) && TwipsOf(own.left, format) >= 0 &&
               (own.position == Position::absolute || IsNamedAsLayer(box) || !MayFillPages(box));
    return own.borders.sides[kLeft].color && std::ranges::all_of(own.borders.sides, &CssBorder::isVisible) &&
           !MayFillPages(box);
}

// Null unless the box is a layer.
std::unique_ptr<CssComputedValues> StyleOfLayer(const Node& box) {
    if (box.element.tag != Tag::div || !box.attributes().has("style")) return nullptr;
    auto own = std::make_unique<CssComputedValues>();
    own->parseDeclarations(box.attributes()["style"]);
    return IsLayer(box.element, *own, box.format) ? std::move(own) : nullptr;
}

// If the text consists of only a picture, removes it from the document's frames and returns it; otherwise
// null.
std::unique_ptr<CFrame> TakeLonePicture(CWpDocument& document, const CLineList& text) {
    const CLine& line = *text.getFirst();
    CFrame* frame = line.getFirstChar()->getAnchoredFrame(&document);
    if (line.getNextInList() || line.getCharCount() != 2 || !frame || !frame->m_bPictureFrame) return nullptr;
    frame->m_pAnchorLine = nullptr;
    return document.m_Frames.unlink(*frame);
}

// A picture follows the column without its box, in which it had a share or as much room as the page gave it.
void LeaveBox(CPictureFrame& picture, const Extent& boxWidth, int32_t padding) {
    const VxPoint shown(picture.getWidth(), picture.getHeight());
    const PictureShare* share = picture.getShare();
    PictureShare own{.full = shown, .shown = shown};
    if (share && share->percent == 0 && boxWidth.kind != Extent::Kind::percent) {
        own.full = share->full;
        const int32_t room = std::max(boxWidth.value - padding, 1);
        if (boxWidth && own.full.x > room) own.full = {room, MulDivRound(own.full.y, room, own.full.x)};
    }
    picture.setShare(own);
}

// The frame for a box with its text, or the picture in it when that is all.
std::unique_ptr<CFrame> CreateBox(const Node& box, std::optional<uint32_t> background) {
    constexpr int32_t kNarrowest = 360;
    const Format& format = box.format;
    const int32_t room = std::max(format.width, kNarrowest);
    const VxPoint size(std::clamp(box.width().of(room), kNarrowest, room),
                       std::max(box.height().of(0), kFirstHeight));
    const auto padding = [&](Side side) {
        return std::clamp(TwipsOf(box.css.padding[side], format), 0, size.x / 4);
    };
    const FrameInsets insets{padding(kLeft), padding(kTop), padding(kRight), padding(kBottom)};

    const auto inner = std::make_unique<Format>(format);
    inner->enterFrame(size.x - insets.left - insets.right);
    // Its text may be for a picture below it, or for the page, when somebody has chosen the colour.
    const bool hasColor = format.colorDepth > 0;
    if (!background && hasColor && !IsLegible(format.look.textColor, format.backdrop) && !format.isOnPicture)
        background = inner->backdrop = LegibleColorOn(format.look.textColor);
    std::unique_ptr<CLineList> text = box.converter.writeFrameText(box.element, *inner, Story::Gaps::kept);
    std::unique_ptr<CFrame> frame = TakeLonePicture(box.document(), *text);
    if (frame) {
        const int32_t across = insets.left + insets.right;
        if (box.width() || across > 0) LeaveBox(*AsPictureFrame(frame.get()), box.width(), across);
    } else {
        frame = CreateTextBox(box.document(), size, std::move(text));
        frame->m_rcTextInset = insets;
        // Text that does not fit into a box with a fixed height continues below it.
        if (box.height()) {
            frame->m_Fit.rule = Autofit::none;
            frame->m_Fit.mayOverflow = true;
        }
        SetFill(*frame->m_pShapeAttr, background);
        if (const CssBorder* border = box.css.borders.firstVisible())
            SetOutline(*frame->m_pShapeAttr, *border);
    }
    return frame;
}

// Scripts would fill it, or show it.
bool IsInvisible(const CFrame& frame) {
    const CLine* line = frame.getFirstLine();
    const CDrawAttr& look = *frame.getDrawObject();
    return line && line->getCharCount() == 1 && !line->getNextInList() && !look.m_Fill.isVisible() &&
           !look.m_Stroke.isVisible();
}

void ConvertLayer(const Node& box, const CssComputedValues& own) {
    std::unique_ptr<CFrame> frame = CreateBox(box, box.css.background);
    if (IsInvisible(*frame)) return;
    PlaceByStyle(*frame, own, box.format);
    static_cast<ParaBorder&>(box.format.paragraph) = {};
    box.story.addFrame(std::move(frame), box.pen());
}

void ConvertCommented(const Node& text, std::unique_ptr<CHyperlink> comment) {
    text.story.beginComment(std::move(comment));
    text.converter.writeChildren(text.element, text.story, text.format);
    text.story.endComment();
}

}  // namespace

bool IsPlaced(const Node& box) {
    return box.element.tag == Tag::div &&
           (box.css.position == Position::absolute ||
            (box.css.position == Position::relative && StyleOfLayer(box) != nullptr));
}

void ConvertBox(const Node& box) {
    if (const auto own = StyleOfLayer(box)) return ConvertLayer(box, *own);
    if (!IsBlock(box.element, box.css)) {
        if (std::unique_ptr<CHyperlink> comment = MakeComment(box.attributes()))
            return ConvertCommented(box, std::move(comment));
        const bool isElsewhere = box.css.position == Position::absolute;  // in a browser
        if (isElsewhere) box.story.keepApart(box.pen());
        box.converter.writeChildren(box.element, box.story, box.format);
        if (isElsewhere) box.story.keepApart(box.pen());
        return;
    }
    const int32_t left = box.format.spaceBeside(TwipsOf(box.css.margin[kLeft], box.format)),
                  right = box.format.spaceBeside(TwipsOf(box.css.margin[kRight], box.format));
    box.format.indent(left);
    box.format.narrow(right);
    applyPadding(box.css, box.format);
    const int32_t paddingBelow = PaddingOf(box.css, box.format, kBottom);
    box.story.addPadding(PaddingOf(box.css, box.format, kTop));
    box.converter.writeContent(box);
    box.story.breakParagraph();
    box.story.addPadding(paddingBelow);
}

void ConvertBoxInLine(const Node& table, const HtmlElement& cell) {
    const auto css = std::make_unique<CssComputedValues>(table.converter.styleOf(cell));
    const auto format = std::make_unique<Format>(table.format);
    resolveElementStyles(cell, *css, table.converter.importer().fonts, *format);
    const Node box{table.converter, table.story, cell, *css, *format};
    const std::optional<uint32_t> stated = parseHtmlColor(cell.attributes["bgcolor"]);
    std::unique_ptr<CFrame> frame = CreateBox(box, css->background ? css->background : stated);
    PlaceByStyle(*frame, *css, *format);
    table.story.addFrame(std::move(frame), table.pen());
}

std::unique_ptr<CFrame> CreateFrame(CWpDocument& document, FrameType type, VxPoint size) {
    std::unique_ptr<CFrame> frame = createBareFrame(document, type, {{0, 0}, size});
    frame->m_nInlineMode = CFrame::kInline;
    if (!frame->getDrawObject())
        frame->m_pShapeAttr = std::make_unique<CPresetShape>(CPresetShape::kRectangle);
    frame->getDrawObject()->m_bUprightBox = true;
    SetOutline(*frame->getDrawObject(), {});
    return frame;
}

std::unique_ptr<CFrame> CreateTextBox(CWpDocument& document, VxPoint size, std::unique_ptr<CLineList> text) {
    std::unique_ptr<CFrame> frame = CreateFrame(document, FrameType::textBox, size);
    if (text) {
        frame->setLineList(std::move(text));
        frame->m_Fit.rule = Autofit::growFrame;
    }
    initFrameText(document, *frame);
    return frame;
}

void SetOutline(CDrawObject& object, const CssBorder& border) {
    const CBorderLine line = border.toLine();
    object.m_Stroke.style = line.dashStyle;
    object.m_Stroke.kind = line.compoundKind;
    object.m_Stroke.color = line.color;
    object.m_Stroke.width = line.width;
}

void SetFill(CDrawObject& object, std::optional<uint32_t> color) {
    object.m_Fill.kind = color ? FillKind::solid : FillKind::none;
    if (color) object.m_Fill.color = *color;
}

void FloatAside(CFrame& frame, std::optional<ParaAlign> side, const CssComputedValues& css) {
    if (side != ParaAlign::left && side != ParaAlign::right) return;
    frame.m_nInlineMode = CFrame::kFloating;
    frame.m_nInlineAlign = side == ParaAlign::left ? InlineAlign::left : InlineAlign::right;
    frame.m_nHorzRelative = HorzRelative::column;
    frame.m_nVertRelative = VertRelative::line;
    frame.m_nWrapMode = WrapMode::square;
    const ClearedSides own = side == ParaAlign::left ? kClearsLeft : kClearsRight;
    if (css.clear.value_or(kClearsNone) & own) frame.m_nPosX = kBelowOthersAside;
}

void KeepTextAway(CFrame& frame, const CssComputedValues& css, const Format& format) {
    FrameInsets& room = frame.m_rcWrapDist;
    int32_t* const sides[] = {&room.top, &room.right, &room.bottom, &room.left};
    for (Side side : kSides)
        if (css.margin[side])
            *sides[side] = std::clamp(TwipsOf(css.margin[side], format), 0, format.width / 4);
}

void AnchorTextByStyle(CFrame& frame, const CssComputedValues& css) {
    if (css.textAnchor) frame.m_nTextAnchor = static_cast<TextAnchor>(std::clamp(*css.textAnchor, 0, 2));
}

void PlaceByStyle(CFrame& frame, const CssComputedValues& css, const Format& format) {
    AnchorTextByStyle(frame, css);
    if (!(css.position > Position::inFlow)) return;
    const bool isOnPage = css.position == Position::absolute && css.top;
    frame.m_nInlineMode = CFrame::kFloating;
    frame.m_nHorzRelative = HorzRelative::character;  // the column's edge, whatever text is before its anchor
    frame.m_nVertRelative = isOnPage ? VertRelative::page : VertRelative::paragraph;
    const bool isAtRight = css.floatSide == ParaAlign::right;
    frame.m_nPosX = isAtRight
                        ? format.width - TwipsOf(css.margin[kRight], format) - frame.getWidth()
                        : TwipsOf(css.left, format) + TwipsOf(css.margin[kLeft], format) + format.margin;
    frame.m_nPosY = TwipsOf(css.top, format) + TwipsOf(css.margin[kTop], format);
    frame.m_nWrapMode = isAtRight || css.floatSide == ParaAlign::left ? WrapMode::square
                        : css.position == Position::relative          ? WrapMode::topAndBottom
                                                                      : WrapMode::none;
    frame.m_bBehindText = css.behindText == true || css.zIndex.value_or(0) < 0;
    if (css.zIndex) frame.m_nZOrderKey = *css.zIndex;
}

void TurnByStyle(CDrawObject& object, const CssComputedValues& css) {
    constexpr int32_t kFullTurn = 360;
    object.m_nRotation = (css.rotation.value_or(0) % kFullTurn + kFullTurn) % kFullTurn;
    object.m_bFlipH = css.flipH == true;
    object.m_bFlipV = css.flipV == true;
}

}  // namespace kx::html
