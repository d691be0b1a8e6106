#include "engine/office/word/story_lines.h"

#include <algorithm>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/model/document.h"

namespace kx::word {

namespace {

void SetSpace(CWpDocument& document, CLine& line, int32_t CParaAttr::*side, int32_t space) {
    CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    attr.*side = space;
    line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
}

// The neighbour takes a space, for as long as it is there, or the space is none at this place.
void DropSpace(CWpDocument& document, CLine& line, ParaSpace side, bool isByNeighbour) {
    CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const int32_t space = std::exchange(attr.*side.shown, 0);
    if (isByNeighbour) attr.*side.dropped += space;
    line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
}

}  // namespace

StoryLines::~StoryLines() = default;

void StoryLines::carryText(const CTextCharArray& cells) {
    m_carried.append(cells);
    m_carriesText |= !cells.isEmpty();
}

void StoryLines::carryHidden(const CTextCharArray& cells) {
    m_carried.append(cells);
    m_carriesLead = true;
}

void StoryLines::carryFrame(std::unique_ptr<CFrame> frame) {
    m_carried.add(adoptAnchoredFrame(m_document, std::move(frame), 0));
    m_carriesLead = true;
}

CTextCharArray StoryLines::takeCarried() {
    m_carriesText = m_carriesLead = false;
    return std::exchange(m_carried, {});
}

void StoryLines::noteParagraph(CLine& first, SpaceRules space, int64_t height) {
    const auto dropsSpace = [&](const CLine& line) {
        return m_lastStyle == first.m_nStyleId &&
               m_document.m_ParaAttrPool.get(line.m_nParaAttr).dropsSpaceBetween;
    };
    const bool isNextItem = space.list != 0 && space.list == m_lastSpace.list;
    const auto hidesSpace = [&](const CLine& line) {
        return isNextItem && !m_document.m_ParaAttrPool.get(line.m_nParaAttr).dropsSpaceBetween;
    };
    if (const bool drops = dropsSpace(first);
        drops || (space.isAutomaticBefore && (isNextItem || !m_hasLines)))
        DropSpace(m_document, first, kSpaceBefore, drops || hidesSpace(first));
    if (CLine* above = m_lastStyle ? first.getPrevInList() : nullptr)
        if (const bool drops = dropsSpace(*above); drops || (isNextItem && m_lastSpace.isAutomaticAfter)) {
            DropSpace(m_document, *above, kSpaceAfter, drops || hidesSpace(*above));
            m_lastSpaceAfter = 0;
        }
    const CParaAttr& attr = m_document.m_ParaAttrPool.get(first.m_nParaAttr);
    const int32_t spaceAfter = attr.spaceAfter;
    if (m_addsSpaces && attr.spaceBefore > 0 && m_lastSpaceAfter > 0)
        SetSpace(m_document, first, &CParaAttr::spaceBefore, WrapAdd(attr.spaceBefore, m_lastSpaceAfter));
    noteAppended(first);
    m_lastSpaceAfter = spaceAfter;
    m_lastSpace = space;
    m_lastStyle = first.m_nStyleId;
    m_height += height;
}

void StoryLines::noteAppended(CLine& first) {
    if (m_section) first.m_pSection = std::exchange(m_section, nullptr);
    m_hasLines = true;
    m_lastSpace = {};
    m_lastSpaceAfter = 0;
    m_lastStyle.reset();
    m_foreignText = nullptr;
}

void StoryLines::appendForeignText(CLineList& text) {
    closeParagraphFrame();
    CLine& first = *text.getFirst();
    if (m_carriesText && first.m_Holds.table) appendEmptyParagraph();
    first.m_Chars.insertAllAt(0, takeCarried());
    rebindAnchors(m_document, first);
    constexpr int kLineHeight = 280, kCharactersOfLine = 80;
    for (const CLine& line : text) m_height += kLineHeight * (1 + line.getCharCount() / kCharactersOfLine);
    const CLine& last = *text.getLast();
    m_lines->appendAll(text);
    noteAppended(first);
    if (!last.m_Holds.table) m_lastStyle = last.m_nStyleId;
    m_foreignText = &first;
    m_hasContent = true;
}

CLineList& StoryLines::openParagraphFrame(const FrameProps& props) {
    if (m_frameProps != props) {
        closeParagraphFrame();
        m_frameProps = props;
        m_frameLines = std::make_unique<CLineList>();
    }
    return *m_frameLines;
}

void StoryLines::closeParagraphFrame() {
    if (!m_frameLines) return;
    std::unique_ptr<CFrame> frame =
        buildPositionedFrame(m_document, room(), *m_frameProps, std::move(m_frameLines));
    noteParagraphFrame(*frame);
    carryFrame(std::move(frame));
    m_frameProps.reset();
}

void StoryLines::appendTable(TableSource table) {
    closeParagraphFrame();
    BuiltTable built = buildTable(m_document, room(), table);
    if (!built.frame) return;
    m_hasContent = true;
    noteTable(table, *built.frame);
    if (!built.frame->isInline()) return carryFrame(std::move(built.frame));
    if (m_carriesText) appendEmptyParagraph();
    m_height += built.estimatedHeight;
    CLine& line = *m_lines->append(newAnchorLine(m_document, table, std::move(built.frame)));
    if (m_carriesLead) {
        const CTextCharArray lead = takeCarried();
        noteLead(lead);
        line.m_Chars.insertAllAt(0, lead);
        rebindAnchors(m_document, line);
    }
    noteAppended(line);
}

// The first line of the last paragraph, which may be divided by breaks. Null when a table comes last.
CLine* StoryLines::findLastBlock() const {
    if (m_foreignText) return m_foreignText;
    const auto endsWithBreak = [](const CLine& line) {
        const CTextChar* end = line.getLastChar();
        return end && (IsPageBreakChar(*end) || IsColumnBreakChar(*end));
    };
    CLine* first = m_lines->getLast();
    if (!first || first->m_Holds.table) return nullptr;
    while (first->getPrevInList() && endsWithBreak(*first->getPrevInList())) first = first->getPrevInList();
    return first;
}

bool StoryLines::hasSettledLines() const {
    const CLine* last = findLastBlock();
    if (!last || last == m_lines->getFirst()) return !last && !m_lines->isEmpty();
    // A footnote's text must not be added to the document before its reference.
    const auto isText = [](const CTextChar& cell) { return cell.getKind() != CharKind::note; };
    for (const CLine* line = last; line; line = line->getNextInList())
        if (!std::ranges::all_of(line->m_Chars, isText)) return false;
    return true;
}

std::unique_ptr<CLineList> StoryLines::takeSettledLines() {
    CLine* const last = findLastBlock();
    std::unique_ptr<CLineList> settled = std::exchange(m_lines, std::make_unique<CLineList>());
    for (CLine* line = last; line;) {
        CLine* next = line->getNextInList();
        m_lines->append(settled->unlink(*line));
        line = next;
    }
    return settled;
}

std::unique_ptr<CLineList> StoryLines::finish() {
    closeParagraphFrame();
    if (!m_hasLines || needsLine()) appendEmptyParagraph();
    if (m_isCell && m_lastSpace.isAutomaticAfter)
        DropSpace(m_document, *m_lines->getLast(), kSpaceAfter, false);
    // Marks after the last block.
    if (CLine* last = m_lines->getLast(); last && !last->m_Holds.table)
        last->m_Chars.insertAllAt(last->getCharCount() - 1, std::exchange(m_carried, {}));
    return std::exchange(m_lines, std::make_unique<CLineList>());
}

std::unique_ptr<CLineList> StoryLines::finishBody() {
    std::unique_ptr<CLineList> lines = finish();
    const CLine* last = lines->getLast();
    if (!last || !last->endsWithPageBreak()) return lines;
    CTextChar mark = *last->getLastChar();
    mark.setSubKind(0);
    CParaAttr format = m_document.m_ParaAttrPool.get(last->m_nParaAttr);
    format.pageBreakBefore = false;
    CLine& next = *lines->append(std::make_unique<CLine>());
    next.m_nParaAttr = m_document.m_ParaAttrPool.findOrAdd(format);
    next.m_nStyleId = last->m_nStyleId;
    next.m_bParaStart = next.m_bParaEnd = true;
    next.m_Chars.add(mark);
    return lines;
}

int32_t SpaceInFile(const CParaAttr& attr, ParaSpace side) {
    return attr.dropsSpaceBetween ? attr.wholeSpace(side) : attr.*side.shown;
}

int32_t AddedSpaceAbove(const CWpDocument& document, const CLine& first) {
    const auto formatOf = [&](const CLine& line) { return document.m_ParaAttrPool.get(line.m_nParaAttr); };
    const CLine* above = first.getPrevLine();
    const bool isText = above && above->m_nNoteId == first.m_nNoteId && !above->m_Holds.table;
    return isText ? std::clamp(formatOf(*above).spaceAfter, 0, std::max(formatOf(first).spaceBefore, 0)) : 0;
}

}  // namespace kx::word
