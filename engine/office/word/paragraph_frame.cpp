/*
 * Turns a list of lines into a floating text box without an outline. The box is first measured
 * from the text and the given sizes, then corrected for drop caps, and a lone page number is
 * aligned while the lines are still at hand. After that the new frame takes over the shape and the
 * lines, and is placed last, when its size is settled.
 */
#include "engine/office/word/paragraph_frame.h"

#include <algorithm>

#include "engine/office/common/line_heights.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx::word {

namespace {

// The width the paragraph would have on a single line, with its indents.
int64_t NaturalWidth(const CWpDocument& document, const CLine& line, CharMetrics& metrics) {
    constexpr int32_t kSlack = 20;
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    // A negative first indent adds nothing, because the left indent already starts where such a
    // first line does (see SetIndents). Indents that are negative in sum count as 0, so at least
    // the slack remains.
    int64_t width = std::max(attr.leftIndent + std::max(attr.firstIndent, 0) + attr.rightIndent, 0) + kSlack;
    for (int32_t i = 0; i < line.getCharCount(); ++i) {
        const CTextChar& cell = *line.getChar(i);
        // The final number is not known yet, so it gets the room of three digits.
        if (IsFieldResultChar(cell))
            width += metrics.measureWideText(document.getCharAttr(cell), u"000");
        else
            width +=
                cell.code == '\t' ? attr.defaultTab : metrics.getCharAdvance(nullptr, line.m_Chars, i, false);
    }
    return width;
}

VxRect sizeParagraphFrame(const CWpDocument& document, const FrameProps& props, const CLineList& lines,
                          int32_t room) {
    CharMetrics metrics(document);
    int64_t width = 0, height = 0;
    for (const CLine& line : lines) {
        if (props.width == 0) width = std::max(width, NaturalWidth(document, line, metrics));
        height += ImportLineHeight(document, line, line.m_nParaAttr, *line.getFirstChar());
    }
    // Only a measured width is limited by the room: 5000 measured in a room of 3000 gives 3000,
    // but a given width of 5000 stays. A height that is not exact is a minimum.
    return BoxOfSize(props.width > 0 ? props.width : std::min<int64_t>(width, room),
                     props.hasExactHeight ? props.height : std::max<int64_t>(height, props.height));
}

// The room for a page number is mostly too wide, and the number must stand on the side where the frame ends.
void alignWithinFrame(CWpDocument& document, const AxisPlacement& placement, CLine& line) {
    using enum AxisPlacement::Alignment;
    CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const bool isSet = attr.align != ParaAlign::left || attr.rightToLeft;
    // An alignment of the paragraph's own wins, and text without a number keeps its place.
    if (isSet || placement.alignment.value_or(start) == start ||
        std::ranges::none_of(line.m_Chars, IsFieldResultChar))
        return;
    attr.align = placement.alignment == end ? ParaAlign::right : ParaAlign::center;
    line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
}

WrapMode WrapOf(const FrameProps& props, const Room& room) {
    // In a header or footer the wrap of the file is dropped, and applyAnchor then puts the frame
    // behind the text.
    if (room.inHeaderFooter || props.wrap == FrameProps::Wrap::none) return WrapMode::none;
    return props.wrap == FrameProps::Wrap::notBeside ? WrapMode::topAndBottom : WrapMode::square;
}

}  // namespace

std::unique_ptr<CFrame> buildPositionedFrame(CWpDocument& document, const Room& room, const FrameProps& props,
                                             std::unique_ptr<CLineList> lines) {
    constexpr int32_t kDropCapSlack = 60;
    VxRect box = sizeParagraphFrame(document, props, *lines, room.width);
    // It is about as high as the lines beside it. A small difference must not shorten one more line.
    const bool isDropCap = props.dropCap != FrameProps::DropCap::none;
    // A height of 600 becomes 540, and one of 50 becomes 1, never 0 or less.
    if (isDropCap) box.bottom = std::max(box.bottom - kDropCapSlack, 1);
    Placement placement = props.placement;
    // Counted from the column's start: a box 500 wide with a space of 100 gets the offset -600, so
    // it ends 100 before the text.
    if (props.dropCap == FrameProps::DropCap::inMargin)
        placement.horizontal = {.offset = -(box.right + props.hSpace)};
    auto shape = std::make_unique<CPresetShape>(CPresetShape::kRectangle);
    shape->m_bUprightBox = true;
    shape->m_Stroke.color = kNoColor;
    if (!isDropCap && !props.hasExactHeight) shape->m_nLeastHeight = props.height;
    // Must happen before the lines are moved into the frame. Without a given width the list needs
    // at least one line, as the first is used here.
    if (props.width == 0 && lines->getFirst() == lines->getLast())
        alignWithinFrame(document, props.placement.horizontal, *lines->getFirst());
    std::unique_ptr<CFrame> frame = createBareFrame(document, FrameType::textBox, box);
    frame->m_pShapeAttr = std::move(shape);
    frame->setLineList(std::move(lines));
    if (!props.hasExactHeight && !isDropCap) frame->m_Fit.rule = Autofit::growFrame;
    AlignedFrames::place(
        document, room,
        {placement, WrapOf(props, room), {props.hSpace, props.vSpace, props.hSpace, props.vSpace}}, *frame);
    return frame;
}

}  // namespace kx::word
