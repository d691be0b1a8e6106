/*
 * Records which bytes of a part became which paragraphs, and a hash of what the model made of
 * them. This goes in two steps. While a part is read, addBlock stores the range of each block and
 * lets its first line wait in m_waiting, where joinBlocks may redirect it. When the lines are
 * complete, settle finds them there and fills in formats and hashes, from which a later comparison
 * can tell whether a paragraph has changed.
 */
#include "engine/ooxml/docx_reader/source_text.h"

#include <algorithm>

#include "engine/ooxml/package/part_name.h"
#include "engine/xwp/export/content_hash.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/text_char.h"
#include "engine/xwp/table/table.h"

namespace kx::docx {

ParagraphLook::ParagraphLook(const CLine& first, const CTextChar& mark)
    : attribute(first.m_nParaAttr),
      style(first.m_nStyleId),
      list(first.m_nBulletId),
      level(first.m_nLevel),
      mark(mark.attrIndex) {
    const auto sign = std::ranges::find_if(first.m_Chars, IsListLabelChar);
    if (sign != first.m_Chars.end()) label = sign->attrIndex;
}

const SourceText* SourceText::of(const CWpDocument& document) {
    return dynamic_cast<const SourceText*>(document.m_pDocFilter.get());
}

const SourcePart* SourceText::findPart(const std::string& name) const {
    // The names are compared with IsSamePart, which may accept different spellings, so a lookup by
    // key would not do.
    for (const auto& [part, content] : m_parts)
        if (IsSamePart(part, name)) return &content;
    return nullptr;
}

void SourceText::addBlock(const std::string& part, SourceRange range, std::vector<SourceRange> before,
                          const CLine& first, ItemSource item, int32_t lead, bool endsSection) {
    int32_t paragraphs = 0;
    // Counts to the end of the list, so the block has to be added before any line of the next one
    // follows.
    for (const CLine* line = &first; line; line = line->getNextInList()) ++paragraphs;
    std::vector<SourceBlock>& blocks = m_parts[part].blocks;
    // Taken before the block is added, when the size is the index that it will get. An index stays
    // right when the vector grows, which a pointer to the block would not.
    m_waiting[&first] = {&m_parts[part], blocks.size()};
    blocks.push_back({range, {first, *first.getLastChar()}, paragraphs, endsSection, item, lead});
    blocks.back().before = std::move(before);
}

void SourceText::endSection(const std::string& part, SourceRange paragraph) {
    std::vector<SourceBlock>& blocks = m_parts[part].blocks;
    if (blocks.empty()) return;
    blocks.back().sectionEnd = paragraph;
    blocks.back().endsSection = true;
}

void SourceText::joinBlocks(const std::string& part, size_t first, SourceRange element) {
    std::vector<SourceBlock>& blocks = m_parts[part].blocks;
    std::vector<size_t> joined;  // from the last to the first, without the blocks within them
    // A block inside another ends before it but starts after it. With blocks at 10–20, 35–45 and
    // 30–60, the walk from the back takes the one at 30, passes over the one at 35, and takes the
    // one at 10.
    for (size_t i = blocks.size(); i-- > first;)
        if (joined.empty() || blocks[i].start < blocks[joined.back()].start) joined.push_back(i);
    const auto isFirst = [&](const auto& waiting) {
        return waiting.second.part == &m_parts[part] && waiting.second.index == joined.back();
    };
    const auto waiting = joined.empty() ? m_waiting.end() : std::ranges::find_if(m_waiting, isFirst);
    // Without a waiting first block there is no line by which settle could find the whole.
    if (waiting == m_waiting.end()) return;
    SourceBlock whole = blocks[joined.back()];
    whole.start = element.start;
    whole.end = element.end;
    whole.paragraphs = 0;
    for (const size_t each : joined) whole.paragraphs += blocks[each].paragraphs;
    // The first line now settles the joined block instead of its own, so the hashes cover all of
    // its paragraphs.
    waiting->second.index = blocks.size();
    blocks.push_back(std::move(whole));
}

void SourceText::settle(const CWpDocument& document, const CLineList& lines) {
    for (CLine& line : lines) {
        std::vector<CFrame*> tables;
        for (const CTextChar& cell : line.m_Chars) {
            CFrame* frame = cell.getAnchoredFrame(&document);
            if (!frame) continue;
            // Text in anchored frames and in cells has blocks of its own, which are settled on the
            // way.
            if (const CLineList* text = frame->getLineList()) settle(document, *text);
            if (!frame->getTable()) continue;
            tables.push_back(frame);
            for (const CFrame* inner : frame->getTable()->getCellFrames())
                settle(document, *inner->getLineList());
        }
        // Taking the entry out means that a block is settled once. A line that begins no block has
        // no entry and is passed over.
        const auto waiting = m_waiting.extract(&line);
        if (!waiting) continue;
        SourcePart& part = *waiting.mapped().part;
        SourceBlock& block = part.blocks[waiting.mapped().index];
        for (CFrame* table : tables) part.tables[block.start].push_back(HashTable(document, *table));
        // The lines may have changed since addBlock, so the format is read again.
        block.look = {line, *line.getLastChar()};
        CLine* next = &line;
        for (int32_t i = 0; i < block.paragraphs && next; ++i, next = next->getNextInList()) {
            const bool isLast = i + 1 == block.paragraphs;
            // Only the last paragraph of a block can end the section. For three paragraphs,
            // `first` is the hash of the first, and `all` combines the three in their order.
            const size_t content = HashContent(document, {next, next}, block.endsSection && isLast);
            if (i == 0) block.first = content;
            block.all = CombinedHash(block.all, content);
        }
    }
}

}  // namespace kx::docx
