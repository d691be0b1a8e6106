/*
 * Carries the page format from one section to the next, converts it to the model's record, and
 * builds the headers and footers that go with it. startNext first replaces m_current and then
 * m_page, and the frames are built after that because their width comes from the text area of
 * m_page. The frames are kept in m_frames and shared by later sections with the same reference and
 * text area, while m_links connects frames that show one text at different widths.
 */
#include "engine/ooxml/docx_reader/sections.h"

#include "engine/common/scoped_value.h"
#include "engine/ooxml/docx_reader/drawing/page_art.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"

namespace kx::docx {

CSectionBreak ConvertSection(const DocxSectionProps& props, bool hasGutterAtTop) {
    CSectionBreak page{word::PageSizeOf(props.pageWidth, props.pageHeight, props.paperCode),
                       props.marginLeft,
                       props.marginTop,
                       props.marginRight,
                       props.marginBottom,
                       props.headerDistance,
                       props.footerDistance,
                       props.gutter};
    word::SettleMargins(page, props.orientation, hasGutterAtTop);
    // Gets the page with its margins already settled. If the columns are equal, the widths in the
    // file are left aside and just the count and the space are used.
    word::SetColumns(page, props.columnCount, props.columnSpace,
                     props.equalWidth ? std::span<const word::Column>() : props.columns);
    page.hasColumnLines = props.hasColumnLines;
    page.kind = props.sectionType;
    page.gridType = static_cast<int32_t>(props.docGridType);
    page.linePitch = props.linePitch;
    page.firstPageNumber = props.pageNumberStart;
    page.pageNumberFormat = props.pageNumberFormat;
    page.isVertical = props.isVertical;
    page.isRightToLeft = props.bidi;
    page.textAnchor = props.vAlign;
    return page;
}

std::shared_ptr<CSectionBreak> DocxSections::startNext() {
    const DocxSettings& settings = m_model.reader.settings;
    // When no section is left, the current format is used again. On the first call that is the
    // default one.
    DocxSectionProps next = m_model.reader.sections.next().value_or(m_current);
    // A section that names no header or footer of some kind goes on with that of the section
    // before. This has to happen before m_current is replaced.
    next.headerRefs.mergeHeaderFooterRefs(m_current.headerRefs);
    next.footerRefs.mergeHeaderFooterRefs(m_current.footerRefs);
    m_current = std::move(next);
    // Has to be set before the frames are built, since headerOrFooter asks textArea(), which reads
    // it.
    m_page = ConvertSection(m_current, settings.gutterAtTop);
    m_page.mirrorsMargins = settings.mirrorMargins;

    // A copy, so the frames and master pages added below belong to this section's record and not
    // to m_page.
    auto section = std::make_shared<CSectionBreak>(m_page);
    section->furniture = {buildHeaderFooterFrames(m_current.headerRefs, FrameType::header),
                          buildHeaderFooterFrames(m_current.footerRefs, FrameType::footer),
                          m_current.titlePage, settings.evenAndOddHeaders};
    // Comes after the furniture is in place, as it works on the same record. Three of the flags
    // are negated because the file states the opposite of what is passed.
    word::CreateMasterPages(m_model.document, *section, CreateBackgroundFrame(m_model),
                            {m_current.pageBorders, m_current.borderedPages, !m_current.hasBordersAtEdges,
                             !settings.bordersDoNotSurroundHeader, !settings.bordersDoNotSurroundFooter});
    return section;
}

VxRect DocxSections::textArea() const { return word::TextAreaOf(m_page); }

// If the columns differ in width, the first one counts. The list must have at least one width.
int32_t DocxSections::columnWidth() const { return m_page.columnWidths.front(); }

HeaderFooterSet DocxSections::buildHeaderFooterFrames(const DocxHeaderFooterRefs& refs, FrameType type) {
    return {headerOrFooter(refs.normal, type), headerOrFooter(refs.first, type),
            headerOrFooter(refs.even, type)};
}

std::shared_ptr<CFrame> DocxSections::headerOrFooter(const std::string& id, FrameType type) {
    OpcPackage& package = m_model.reader.package;
    const std::string part =
        id.empty() ? "" : package.findPart({{type == FrameType::header ? "header" : "footer", id}});
    // A kind of header that the section does not have, or whose part is not in the package, gives
    // no frame.
    if (!package.hasItem(part)) return nullptr;
    const VxRect area = textArea();
    // Two sections with the text area from 100 to 500 share a frame, and one from 100 to 600 gets
    // its own, with the text laid out for that width. The reference stays valid while entries are
    // added, as a std::map does not move them.
    std::shared_ptr<CFrame>& frame = m_frames[{id, area.left, area.right}];
    // One id may have been used for a frame of the other type, which is then replaced.
    if (frame && frame->m_nType == type) return frame;

    // The numbering inside starts afresh, and the counters of the text around it come back on
    // return. Otherwise a numbered list in a header would shift the numbers in the body.
    const ScopedValue ownLists(m_model.lists.counters(), {});
    Story text(m_model,
               {.width = area.right - area.left, .inHeaderFooter = true, .backdrop = m_model.paper()});
    m_model.reader.parse(part, {&text});
    frame = createBareFrame(m_model.document, type, {area.left, 0, area.right, 0});
    // The first frame of a text gives its own id as the link, and later ones take that over. If
    // the first has id 7 and the next has id 9, both link to 7.
    frame->m_nLinkId = m_links.try_emplace(id, frame->getId()).first->second;
    frame->setLineList(text.finish());
    // Has to come before addFrame, which moves the blocks of the part away, while the waiting
    // lines still point to them.
    m_model.sourceText.settle(m_model.document, *frame->getLineList());
    m_model.sourceText.addFrame(frame->getId(), part);
    return frame;
}

}  // namespace kx::docx
