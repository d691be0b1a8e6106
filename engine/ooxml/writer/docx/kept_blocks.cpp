// Writes content controls around whole paragraphs, and elements between two. Their marks are at the start of
// the next paragraph; before a table, in its first cell.
#include <algorithm>

#include "engine/common/xml/xml_writer.h"
#include "engine/office/word/file_marks.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx::docx_writer {
namespace {

using word::FileMark;

bool IsMark(const CTextChar& cell) { return cell.getKind() == CharKind::bookmark; }

bool IsBlockMark(const DocxWriter& save, const CTextChar& cell) {
    const FileMark* mark = save.fileMarks && IsMark(cell) ? save.fileMarks->find(cell.code) : nullptr;
    return mark && mark->kind == FileMark::Kind::block;
}

}  // namespace

bool StoryWriter::hasBlockMarks(std::span<const CTextChar> text) const {
    return std::ranges::any_of(text, [this](const CTextChar& cell) { return IsBlockMark(m_save, cell); });
}

// In a paragraph without text, such as the last one of a table of contents, a control ends behind it, or in
// front of it if that follows a table.
void StoryWriter::startBlocks(std::span<const CTextChar> text) {
    const auto textStart = std::ranges::find_if_not(text, IsMark);
    bool endInFront = word::HoldsText(text) || m_lastBlock == Block::table;
    for (auto cell = text.begin(); cell != text.end(); ++cell) {
        if (!IsBlockMark(m_save, *cell)) continue;
        if (cell->getSubKind() & kBookmarkStart) {
            openBlock({cell + 1, text.end()}, *cell);
            endInFront &= word::HoldsText(text);
        } else if (cell < textStart && endInFront) {
            closeBlock(cell->code);
        }
    }
}

// For marks after text, or at the end of the blocks.
void StoryWriter::endBlocks(std::span<const CTextChar> text) {
    for (const CTextChar& cell : text)
        if (IsBlockMark(m_save, cell) && !(cell.getSubKind() & kBookmarkStart)) closeBlock(cell.code);
}

// Whether the kept text that is being written has the element of this mark.
bool StoryWriter::isInMarkup(int32_t id) const {
    if (!m_markupHas) return false;
    const auto& places = m_save.file.text().placesOfMarks;
    const auto place = places.find(id);
    return place != places.end() && m_markupHas->contains(place->second);
}

// False for what is around paragraphs.
bool StoryWriter::writeUnshown(int32_t id, const FileMark& mark) {
    const std::string_view element = XmlSource{mark.content}.name();
    const bool isTable = element == "tbl";
    if (!isTable && element != "altChunk" && element != "AlternateContent") return false;
    if (!m_unshown.insert(id).second) return true;
    if (isTable) {
        if (m_lastBlock == Block::table) writeEmptyParagraph();
        m_lastBlock = Block::table;
        m_lastTable = nullptr;
    }
    const std::string mainPart = m_save.source ? m_save.source->mainPart() : "";
    const std::optional<std::string> unshown =
        isTable ? mark.content : WithOwnIds(m_part, {mark.content, mainPart});
    if (unshown)
        for (std::unique_ptr<XmlElementNode>& block : AdoptMarkup(m_part, *unshown))
            container().appendChild(std::move(block));
    return true;
}

void StoryWriter::openBlock(std::span<const CTextChar> text, const CTextChar& cell) {
    const FileMark& mark = *m_save.fileMarks->find(cell.code);
    if (isInMarkup(cell.code) || writeUnshown(cell.code, mark)) return;
    // A control must not be empty, and one without an end mark would include everything that follows.
    const bool isEmpty = word::HoldsText(text) &&
                         std::ranges::all_of(word::CellsOfFileMark(text, cell.code), IsMark) &&
                         word::CellsOfFileMark(text, cell.code).size() < text.size();
    if (isEmpty || !hasMarkEnd(text, cell.code)) return;
    openControl(cell.code, mark, isKeptUpTo(text, cell.code), word::CellsOfFileMark(text, cell.code));
}

// The marks of a control that begins with a table are in its first cell.
void StoryWriter::startBlocksAround(const CFrame& table) {
    if (!m_save.fileMarks) return;
    std::vector<int32_t> marks = m_save.fileMarks->findBeforeTable(getLastingId(table));
    const std::span<const CTextChar> beside = table.isInline() ? m_rest : std::span<const CTextChar>();
    const CTableCell* first = table.getTable()->getFirstCell();
    if (const CLine* line = first ? getCellFirstLine(*first) : nullptr)
        for (const CTextChar& cell : line->m_Chars)
            if (IsBlockMark(m_save, cell) && (cell.getSubKind() & kBookmarkStart) &&
                hasMarkEnd(beside, cell.code))
                marks.push_back(cell.code);
    std::ranges::sort(marks, std::greater());  // as in the file
    for (const int32_t id : marks) {
        const FileMark& mark = *m_save.fileMarks->find(id);
        if (!isInMarkup(id) && !writeUnshown(id, mark)) openControl(id, mark, isKeptUpTo(beside, id));
    }
}

void StoryWriter::openControl(int32_t id, const FileMark& mark, bool isKept,
                              std::span<const CTextChar> text) {
    std::vector<std::unique_ptr<XmlElementNode>> elements =
        AdoptMarkup(m_part, isKept ? mark.content : AsPlainControl(mark.content, text));
    if (!elements.empty())
        m_blocks.push_back({id, {}, &InnermostOf(container().appendChild(std::move(elements.front())))});
}

void StoryWriter::closeBlock(int32_t id) {
    const auto block = std::ranges::find(m_blocks, id, &Wrapper::id);
    m_blocks.erase(block, m_blocks.end());
}

}  // namespace kx::docx_writer
