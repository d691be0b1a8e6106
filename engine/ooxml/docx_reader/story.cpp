#include "engine/ooxml/docx_reader/story.h"

#include <algorithm>

#include "engine/common/progress.h"
#include "engine/common/task.h"
#include "engine/ooxml/docx_reader/drawing/paragraph_frame.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/paragraph.h"
#include "engine/ooxml/docx_reader/table_build.h"
#include "engine/ooxml/docx_reader/table_reader.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/model/document.h"

namespace kx::docx {

namespace {

void DropSpace(CWpDocument& document, CLine& line, int32_t CParaAttr::*side) {
    CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    attr.*side = 0;
    line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
}

}  // namespace

StoryContext StoryContext::ofCell(int32_t cellWidth) const {
    StoryContext cell = *this;
    cell.width = cellWidth;
    cell.depth = depth + 1;
    cell.isBody = false;
    cell.isCell = true;
    cell.tableFormats = nullptr;
    return cell;
}

StoryContext StoryContext::ofTextBox(int32_t boxWidth) const {
    return {.width = boxWidth, .depth = depth + 1, .inHeaderFooter = inHeaderFooter};
}

Story::Story(DocxModel& model, const StoryContext& context) : m_model(model), m_context(context) {}

Story::~Story() = default;

void Story::startNextSection() {
    m_section = m_model.sections.startNext();
    m_context.width = m_model.sections.columnWidth();
}

void Story::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "p") {
        m_paragraph = std::make_unique<DocxParagraph>(m_model, m_context);
        HandChildrenTo(*m_paragraph, event);
        event.wantEnd = true;
    } else if (name == "tbl" && m_context.depth < StoryContext::kDeepest) {
        m_table = std::make_unique<DocxTable>(m_model, m_context);
        HandChildrenTo(*m_table, event);
        event.wantEnd = true;
    } else if (std::optional<CTextChar> mark = m_model.bookmarks.read(event)) {
        m_carried.add(*mark);
    } else if (!FollowFallback(event)) {
        event.skip = name.ends_with("Pr");
    }
}

void Story::endElement(ElementEvent& event) {
    if (m_paragraph && event.target == m_paragraph.get())
        finishParagraph(*std::exchange(m_paragraph, nullptr));
    else if (m_table && event.target == m_table.get())
        finishTable(*std::exchange(m_table, nullptr));
    else
        return;
    ProgressTick();
    YieldToNextTask();
}

void Story::finishParagraph(DocxParagraph& paragraph) {
    paragraph.closeFields();
    const DocxParaProps& props = paragraph.props();
    const bool endsSection = m_context.isBody && paragraph.endsSection();
    const bool mayFloat = !m_context.isCell && m_context.depth == 0 && !endsSection;
    m_hasContent |= !paragraph.cells().isEmpty();
    if (mayFloat && props.frameProps && !props.frameProps->isInline) return appendFramed(paragraph);

    closeParagraphFrame();
    const bool onlyEndsSection =
        endsSection && paragraph.cells().isEmpty() && !m_section && !m_carriedNeedsLine;
    if (paragraph.isMarkDeleted() && !endsSection) {
        m_carried.append(paragraph.cells());
        m_carriedNeedsLine |= !paragraph.cells().isEmpty();
    } else if (!onlyEndsSection) {
        appendParagraph(paragraph);
    }
    if (endsSection) startNextSection();
}

void Story::appendParagraph(DocxParagraph& paragraph) {
    CLine& first = paragraph.appendTo(*m_lines, std::exchange(m_carried, {}));
    m_carriedNeedsLine = false;
    if (!m_hasLines && paragraph.props().beforeAutospacing == true)
        DropSpace(m_model.document, first, &CParaAttr::spaceBefore);
    noteAppended(first);
    m_endsWithAutomaticSpace = paragraph.props().afterAutospacing == true;
    m_height += paragraph.estimatedHeight();
}

void Story::appendEmptyParagraph() {
    DocxParagraph empty(m_model, m_context);
    appendParagraph(empty);
}

void Story::noteAppended(CLine& first) {
    if (m_section) first.m_pSection = std::exchange(m_section, nullptr);
    m_hasLines = true;
    m_endsWithAutomaticSpace = false;
}

void Story::appendFramed(DocxParagraph& paragraph) {
    if (m_frameProps != paragraph.props().frameProps) {
        closeParagraphFrame();
        m_frameProps = paragraph.props().frameProps;
        m_frameLines = std::make_unique<CLineList>();
    }
    paragraph.appendTo(*m_frameLines, {});
}

void Story::closeParagraphFrame() {
    if (!m_frameLines) return;
    m_carried.add(adoptAnchoredFrame(
        m_model.document, CreateParagraphFrame(m_model, m_context, *m_frameProps, std::move(m_frameLines)),
        0));
    m_carriedNeedsLine = true;
    m_frameProps.reset();
}

void Story::finishTable(DocxTable& table) {
    closeParagraphFrame();
    BuiltTable built = buildTable(m_model, m_context, table);
    if (!built.frame) return;
    m_hasContent = true;
    if (!built.frame->isInline()) {
        m_carried.add(adoptAnchoredFrame(m_model.document, std::move(built.frame), 0));
        m_carriedNeedsLine = true;
        return;
    }
    if (m_carriedNeedsLine) appendEmptyParagraph();
    m_height += built.estimatedHeight;
    noteAppended(*m_lines->append(CreateTableLine(m_model, table, std::move(built.frame))));
}

std::unique_ptr<CLineList> Story::finish() {
    closeParagraphFrame();
    if (!m_hasLines || m_carriedNeedsLine || m_section) appendEmptyParagraph();
    if (m_context.isCell && m_endsWithAutomaticSpace)
        DropSpace(m_model.document, *m_lines->getLast(), &CParaAttr::spaceAfter);
    // Marks behind the last block.
    if (CLine* last = m_lines->getLast(); last && !last->m_Holds.table)
        last->m_Chars.insertAllAt(last->getCharCount() - 1, std::exchange(m_carried, {}));
    return std::exchange(m_lines, std::make_unique<CLineList>());
}

}  // namespace kx::docx
