/*
 * Decides whether a frame has formats that need the additional DrawingML copy, and makes that
 * copy. HasNewerFormats and HasNewerFill only look at the frame, while DescribeNewerShape and
 * PackNewerShape both build a NewerShape, whose constructor produces the markup. The first returns
 * this markup alone, the second puts it into a package with its relations and media.
 */
#include "engine/ppt/write/newer_shape.h"

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/writer/pptx/slide_shapes.h"
#include "engine/paint/gradient_rings.h"
#include "engine/ppt/read/newer_text.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/draw/bullet_shape.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/text/text_scale.h"

namespace kx::ppt {

namespace {

struct NewerShape {
    // A background is written as a fill and then renamed, so that its root element tells it from a
    // shape.
    NewerShape(CWpDocument& document, CFrame& frame, NewerKind kind) : package(document, writer) {
        pptx::SlideShapeWriter shapes(relations);
        const bool isBackground = kind == NewerKind::background;
        xml = isBackground ? XmlSource{shapes.writeBackgroundFill(&frame)}.withName("p:background")
                           : shapes.writeFrame(frame);
    }

    // The order of these members matters: the package is built on the writer and the relations on
    // the package, and the constructor's body needs all three to fill `xml`.
    OpcWriter writer;
    pptx::SlidePackage package;
    pptx::PartRelations relations{package, std::set<std::string>()};
    std::string xml;
};

}  // namespace

bool HasNewerFill(const CFrame& frame) {
    // Looks for two neighbouring stops with different opacities. Opacities of 100, 100 and 50 are
    // uneven, but three times 50 is even, as is a fill with one stop or none.
    const CFillAttr fill = GetVisibleLook(frame).m_Fill;
    const bool isEven = std::ranges::adjacent_find(fill.stops, std::ranges::not_equal_to(),
                                                   &ColorStop::opacity) == fill.stops.end();
    return !isEven ||
           (fill.kind == FillKind::gradient && (!fill.turns || RingVariantOfStyle(fill.gradientStyle)));
}

bool HasNewerFormats(CWpDocument& document, const CFrame& frame) {
    constexpr uint32_t kBlue = 0xFF0000;
    const CPresetShape* shape = frame.m_pShapeAttr.get();
    // Quarter turns do not count: 90 and 270 leave no remainder, 45 does.
    const bool isTextTilted = shape && shape->m_nTextRotation % 90 != 0;
    const bool hasColumns = shape && shape->m_nTextColumns > 1;
    // Readers would look for another scale, by their own measures.
    const bool isScaled = frame.m_nPlaceholderType >= 0 && getTextScaleToSave(document, frame) != kWholeText;
    // These need no look at the text, so they are tested before the paragraphs are collected.
    if (isScaled || HasNewerFill(frame) || isTextTilted || hasColumns || frame.m_nTextDirection >= kStacked)
        return true;
    SlideSource* slides = frame.m_pPage ? GetSlideSource(document) : nullptr;
    // Blue applies if the frame is on no page, if there is no slide source, or if that has no link
    // colour for the page.
    const uint32_t linkColor =
        (slides ? slides->linkColorOn(document, *frame.m_pPage) : kBlue).value_or(kBlue);
    // A frame without a line list has no paragraphs, and the result is then false.
    const CLineList* lines = frame.getLineList();
    for (const Paragraph& paragraph : CollectParagraphs(lines ? lines->getFirst() : nullptr)) {
        if (FindBulletPicture(document, *paragraph.firstLine)) return true;
        for (const CTextChar& cell : paragraph.getChars(document)) {
            const CCharAttr& look = document.getCharAttr(cell);
            // Both flags are masked but only one may be set, so a field that also has
            // kValueFieldText is not taken for a link.
            const bool isLink = cell.getKind() == CharKind::field &&
                                (cell.getSubKind() & (kFieldText | kValueFieldText)) == kFieldText;
            // A link in the expected colour needs nothing more; its other formats are still tested
            // below.
            if (isLink && look.textColor != linkColor) return true;
            if ((look.effects & (kStrikeThrough | kOutline)) || look.letterSpacing != 0 || look.shaded ||
                look.allCaps || look.smallCaps)
                return true;
        }
    }
    return false;
}

Bytes DescribeNewerShape(CWpDocument& document, CFrame& frame, NewerKind kind) {
    // Without the namespaces that PackNewerShape adds, so this is for comparing and is not a
    // complete part.
    const std::string xml = NewerShape(document, frame, kind).xml;
    return {xml.begin(), xml.end()};
}

Bytes PackNewerShape(CWpDocument& document, CFrame& frame, NewerKind kind) {
    NewerShape shape(document, frame, kind);
    const std::string part = WithNamespaces(shape.xml);
    // The part, its relation from the root of the package and its media have to be in the writer
    // before write() puts the package out.
    shape.writer.openPart(kNewerShapePart, "application/vnd.ms-office.DrsShape+xml")
        .write(part.data(), part.size());
    shape.writer.relate("", "http://schemas.microsoft.com/office/2006/relationships/shapeXml",
                        kNewerShapePart);
    shape.relations.flushMedia(kNewerShapePart, shape.xml);
    return Capture([&](CStream& out) { shape.writer.write(out); });
}

}  // namespace kx::ppt
