// Content controls around whole paragraphs, and what the file has between two. Their marks lie in the
// paragraph behind their place, before its text.
#include <algorithm>

#include "engine/common/xml/xml_writer.h"
#include "engine/office/word/file_marks.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"

namespace kx::docx_writer {
namespace {

using word::FileMark;

bool IsMark(const CTextChar& cell) { return cell.getKind() == CharKind::bookmark; }

bool IsBlockMark(const DocxWriter& save, const CTextChar& cell) {
    const FileMark* mark = save.fileMarks && IsMark(cell) ? save.fileMarks->find(cell.code) : nullptr;
    return mark && mark->kind == FileMark::Kind::block;
}

}  // namespace

void StoryWriter::startBlocks(std::span<const CTextChar> text) {
    const auto textStart = std::ranges::find_if_not(text, IsMark);
    for (auto cell = text.begin(); cell != text.end(); ++cell) {
        if (!IsBlockMark(m_save, *cell)) continue;
        if (cell->getSubKind() & kBookmarkStart)
            openBlock({cell + 1, text.end()}, *cell);
        else if (cell < textStart)
            closeBlock(cell->code);
    }
}

// Text has been written before the mark, or nothing follows the block.
void StoryWriter::endBlocks(std::span<const CTextChar> text) {
    for (const CTextChar& cell : text)
        if (IsBlockMark(m_save, cell) && !(cell.getSubKind() & kBookmarkStart)) closeBlock(cell.code);
}

void StoryWriter::openBlock(std::span<const CTextChar> text, const CTextChar& cell) {
    const FileMark& mark = *m_save.fileMarks->find(cell.code);
    if (mark.content.starts_with("<w:altChunk")) {
        const std::string mainPart = m_save.source ? m_save.source->mainPart() : "";
        if (const std::optional<std::string> chunk = WithOwnIds(m_part, {mark.content, mainPart}))
            for (std::unique_ptr<XmlElementNode>& element : ParseMarkup(*chunk))
                container().appendChild(std::move(element));
        return;
    }
    // A control must hold something, and one without an end would take in all that follows.
    const bool isEmpty = std::ranges::all_of(word::CellsOfFileMark(text, cell.code), IsMark) &&
                         word::CellsOfFileMark(text, cell.code).size() < text.size();
    if (isEmpty || !word::HasFileMarkEnd(text, m_following, cell.code)) return;
    std::vector<std::unique_ptr<XmlElementNode>> elements = adopted(AsPlainControl(mark.content));
    if (elements.empty()) return;
    XmlElementNode* content = &container().appendChild(std::move(elements.front()));
    while (!content->children().empty()) content = content->children().back().get();
    m_blocks.push_back({cell.code, {}, content});
}

void StoryWriter::closeBlock(int32_t id) {
    const auto block = std::ranges::find(m_blocks, id, &Wrapper::id);
    m_blocks.erase(block, m_blocks.end());
}

}  // namespace kx::docx_writer
