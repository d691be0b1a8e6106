/*
 * Makes a borderless text box for framed paragraphs. The box is measured from the lines first,
 * then the lines move into a shape frame, and last the anchor and the wrapping are applied to it.
 */
#include "engine/ooxml/docx_reader/drawing/paragraph_frame.h"

#include <algorithm>

#include "engine/office/common/line_heights.h"
#include "engine/ooxml/docx_reader/drawing/anchor.h"
#include "engine/ooxml/docx_reader/drawing/frames.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/model/document.h"

namespace kx::docx {

namespace {

// The width of the paragraph when nothing wraps: its indents, a little slack and the advance of
// each character. A tab counts as a full default tab, wherever it stands.
int64_t NaturalWidth(const CWpDocument& document, const CLine& line, CharMetrics& metrics) {
    constexpr int32_t kSlack = 20;
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    // A negative first indent does not make the paragraph narrower. With a left indent of 720, a
    // first indent of -360 gives 740 and one of 360 gives 1100, slack included.
    int64_t width = std::max(attr.leftIndent + std::max(attr.firstIndent, 0) + attr.rightIndent, 0) + kSlack;
    for (int32_t i = 0; i < line.getCharCount(); ++i) {
        const CTextChar& cell = *line.getChar(i);
        if (IsFieldResultChar(cell))
            width += metrics.measureText(cell.getAttr(), u"000");
        else
            width +=
                cell.code == '\t' ? attr.defaultTab : metrics.getCharAdvance(nullptr, line.m_Chars, i, false);
    }
    return width;
}

// A width of 0 means measured: lines of 3000 and 12000 in a room of 9000 give 9000. Unless it is
// exact, the stated height is a minimum: two lines of 240 with a height of 600 give 600. Each line
// must have at least one character, as the first one is read.
VxRect sizeParagraphFrame(const CWpDocument& document, const DocxFrameProps& props, const CLineList& lines,
                          int32_t room) {
    CharMetrics metrics(document);
    int64_t width = 0, height = 0;
    for (const CLine& line : lines) {
        if (props.width == 0) width = std::max(width, NaturalWidth(document, line, metrics));
        height += ImportLineHeight(document, line, line.m_nParaAttr, *line.getFirstChar());
    }
    return BoxOfSize(props.width > 0 ? props.width : std::min<int64_t>(width, room),
                     props.hasExactHeight ? props.height : std::max<int64_t>(height, props.height));
}

WrapMode WrapOf(const DocxFrameProps& props, const StoryContext& context) {
    // In a header or footer the text never wraps around the frame, whatever the properties ask
    // for.
    if (context.inHeaderFooter || props.wrap == DocxFrameProps::Wrap::none) return WrapMode::none;
    return props.wrap == DocxFrameProps::Wrap::notBeside ? WrapMode::topAndBottom : WrapMode::square;
}

}  // namespace

std::unique_ptr<CFrame> CreateParagraphFrame(DocxModel& model, const StoryContext& context,
                                             const DocxFrameProps& props, std::unique_ptr<CLineList> lines) {
    // The lines are measured before they are moved into the frame; after that the pointer is
    // empty.
    const VxRect box = sizeParagraphFrame(model.document, props, *lines, context.width);
    auto shape = std::make_unique<CPresetShape>(CPresetShape::kRectangle);
    shape->m_bUprightBox = true;
    shape->m_Stroke.color = kNoColor;
    std::unique_ptr<CFrame> frame = CreateShapeFrame(model, box, std::move(shape), std::move(lines));
    if (!props.hasExactHeight) frame->m_nAutofit = Autofit::growFrame;
    ApplyAnchor(
        model, context,
        {props.placement, WrapOf(props, context), {props.hSpace, props.vSpace, props.hSpace, props.vSpace}},
        *frame);
    return frame;
}

}  // namespace kx::docx
