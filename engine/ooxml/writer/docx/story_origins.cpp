/*
 * Matches the paragraphs of a text that is being saved with the blocks of the file it came from,
 * so that the writer can ask for the origin of a paragraph or whether a place in the file is kept.
 * The constructor hashes each paragraph, and findKept then claims blocks whose hashes agree. What
 * is left between claimed paragraphs goes to pairChanged, which gives a changed or new paragraph a
 * block by its look. Claims are held in m_blockOf and m_isFree, which have to be final before that
 * pairing starts.
 */
#include "engine/ooxml/writer/docx/story_origins.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/export/content_hash.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx::docx_writer {
namespace {

// Adding 1 wraps to 0, so the block behind "none" is the first one. The searches below rely on
// this.
constexpr size_t kNone = static_cast<size_t>(-1);

// An item may be on another level than the one beside it, or have other spaces.
bool IsLike(const docx::ParagraphLook& added, const docx::ParagraphLook& inFile) {
    // Without a list the looks have to be equal in full.
    return added == inFile || (added.list != 0 && added.list == inFile.list && added.style == inFile.style &&
                               added.mark == inFile.mark);
}

}  // namespace

StoryOrigins::StoryOrigins(const CWpDocument& document, const FormerNotes& notes,
                           const DrawingStack& drawings, std::vector<const docx::SourceBlock*> blocks,
                           std::span<const std::span<const Paragraph>> sections)
    : m_blocks(std::move(blocks)), m_isFree(m_blocks.size(), true) {
    if (m_blocks.empty()) return;
    for (const std::span<const Paragraph>& section : sections)
        for (const Paragraph& paragraph : section) {
            const bool endsSection = &paragraph == &section.back() && &section != &sections.back();
            const size_t content = HashContent(document, paragraph, endsSection, &notes);
            const CTextChar& mark = *paragraph.lastLine->getLastChar();
            // The inverted hash of a paragraph that a drawing has moved into keeps it from
            // matching its old block, though its own content is the same.
            m_items.push_back({paragraph.firstLine,
                               {*paragraph.firstLine, mark},
                               IsPageBreakChar(mark) || IsColumnBreakChar(mark),
                               drawings.hasMovedIn(*paragraph.firstLine) ? ~content : content});
        }
    m_blockOf.assign(m_items.size(), kNone);
    findKept();
    forEachGap([this](size_t item, size_t endItem, size_t block, size_t endBlock) {
        pairChanged(item, endItem, block, endBlock);
    });
}

Origin StoryOrigins::find(const CLine& first) const {
    const auto found = m_origins.find(&first);
    return found == m_origins.end() ? Origin() : found->second;
}

bool StoryOrigins::isKept(size_t place) const {
    // A block that is merely paired with a changed paragraph stays free, so its places do not
    // count as kept.
    for (size_t i = 0; i < m_blocks.size(); ++i)
        if (m_blocks[i]->contains(place) || m_blocks[i]->sectionEnd.contains(place)) return !m_isFree[i];
    return false;
}

bool StoryOrigins::fits(size_t item, size_t index) const {
    const docx::SourceBlock& block = *m_blocks[index];
    const auto count = static_cast<size_t>(block.paragraphs);
    if (!m_isFree[index] || m_items[item].content != block.first || item + count > m_items.size())
        return false;
    // A block may hold several paragraphs. All of them have to be unclaimed, and their hashes,
    // combined in order, have to give that of the block.
    size_t all = 0;
    for (size_t i = item; i < item + count; ++i) {
        if (m_blockOf[i] != kNone) return false;
        all = CombinedHash(all, m_items[i].content);
    }
    return all == block.all;
}

void StoryOrigins::keep(size_t item, size_t block) {
    m_isFree[block] = false;
    for (int32_t i = 0; i < m_blocks[block]->paragraphs; ++i) {
        m_blockOf[item + i] = block;
        m_kept.insert(m_items[item + i].line);
    }
    // Only the first paragraph of a block gets an origin; the others are just in m_kept.
    m_origins[m_items[item].line] = {m_blocks[block], true, true};
}

// Many paragraphs are alike, above all empty ones. Those belong to the neighbours of the ones that are not.
void StoryOrigins::findKept() {
    std::unordered_map<size_t, std::vector<size_t>> byContent;
    for (size_t i = 0; i < m_blocks.size(); ++i) byContent[m_blocks[i]->first].push_back(i);
    std::unordered_map<size_t, size_t> itemCounts;
    for (const Item& item : m_items) ++itemCounts[item.content];
    const auto alike = [&](size_t item) -> std::span<const size_t> {
        const auto found = byContent.find(m_items[item].content);
        return found == byContent.end() ? std::span<const size_t>() : found->second;
    };
    const auto follow = [&](size_t item) {
        const size_t next = item == 0 ? 0 : m_blockOf[item - 1] + 1;  // 0 behind one without a block
        if (next < m_blocks.size() && m_blockOf[item] == kNone && fits(item, next)) keep(item, next);
    };
    for (size_t item = 0; item < m_items.size(); ++item) {
        follow(item);
        // Content found once in the file and once in the text is a sure match even if it has
        // moved. It then anchors its neighbours.
        const bool isOnlyOne = alike(item).size() == 1 && itemCounts[m_items[item].content] == 1;
        if (m_blockOf[item] == kNone && isOnlyOne && fits(item, alike(item).front()))
            keep(item, alike(item).front());
    }
    // Backwards, for alike paragraphs in front of an anchor. A block of several paragraphs never
    // fits here, as it would reach into the claimed item.
    for (size_t item = m_items.size(); item-- > 1;) {
        const size_t next = m_blockOf[item];
        if (next != kNone && next > 0 && m_blockOf[item - 1] == kNone && fits(item - 1, next - 1))
            keep(item - 1, next - 1);
    }
    const auto [itemsInPlace, blocksInPlace] = keepInPlace();
    // What is still alike takes the first free block that fits, except where keepInPlace has
    // settled the places.
    for (size_t item = 0; item < m_items.size(); ++item) {
        if (itemsInPlace[item]) continue;
        follow(item);
        for (const size_t block : alike(item))
            if (m_blockOf[item] == kNone && !blocksInPlace[block] && fits(item, block)) keep(item, block);
    }
}

// Where nothing came or went between two that are kept, all are in their places, whatever they look like now.
std::pair<std::vector<bool>, std::vector<bool>> StoryOrigins::keepInPlace() {
    std::vector<bool> items(m_items.size()), blocks(m_blocks.size());
    forEachGap([&](size_t item, size_t endItem, size_t block, size_t endBlock) {
        if (endItem - item != countParagraphs(block, endBlock)) return;
        for (; block < endBlock; ++block) {
            if (fits(item, block)) keep(item, block);
            // Marked even if the content differs, so that a changed paragraph's block is not given
            // to a like one elsewhere.
            blocks[block] = true;
            for (int32_t i = 0; i < m_blocks[block]->paragraphs; ++i) items[item++] = true;
        }
    });
    return {std::move(items), std::move(blocks)};
}

size_t StoryOrigins::countParagraphs(size_t block, size_t end) const {
    size_t count = 0;
    for (; block < end; ++block) count += m_blocks[block]->paragraphs;
    return count;
}

template <typename Work>
void StoryOrigins::forEachGap(Work work) const {
    size_t lastBlock = kNone;  // of the item before
    for (size_t item = 0; item < m_items.size();) {
        if (m_blockOf[item] != kNone) {
            lastBlock = m_blockOf[item++];
            continue;
        }
        size_t end = item;
        while (end < m_items.size() && m_blockOf[end] == kNone) ++end;
        const size_t first = lastBlock + 1;  // 0 for none before
        // The range ends at the first claimed block, and is empty if the one behind the last match
        // is claimed.
        size_t last = first;
        while (last < m_blocks.size() && m_isFree[last]) ++last;
        work(item, end, first, last);
        item = end;
    }
}

// Pairs changed paragraphs with blocks of the file: with one of the same format if there is one, else with
// the next. A new paragraph is like the one before it, or else the one behind it; what follows a page break
// within one is like that.
void StoryOrigins::pairChanged(size_t firstItem, size_t endItem, size_t firstBlock, size_t endBlock) {
    size_t inFile = countParagraphs(firstBlock, endBlock);
    for (size_t item = firstItem; item < endItem; ++item) {
        const docx::ParagraphLook& look = m_items[item].look;
        // With as many paragraphs left on both sides, they are paired by position, whatever their
        // looks.
        const bool areAsMany = endItem - item == inFile;
        size_t own = firstBlock;
        while (own < endBlock && !areAsMany && look != m_blocks[own]->look) ++own;
        if (own == endBlock && endItem - item <= endBlock - firstBlock) own = firstBlock;
        if (own < endBlock) {
            m_origins[m_items[item].line] = {m_blocks[own], false, true};
            // Blocks passed over are given up, so pairs stay in file order. With looks A, B, B
            // against blocks A, B, the first two items take the blocks, and the third finds none
            // left and is likened to the second block.
            for (; firstBlock <= own; ++firstBlock) inFile -= m_blocks[firstBlock]->paragraphs;
            for (int32_t i = 1; i < m_blocks[own]->paragraphs && m_items[item].endsPage && item + 1 < endItem;
                 ++i)
                if (m_items[++item].look == m_blocks[own]->look)
                    m_origins[m_items[item].line] = {m_blocks[own], false, false};
            continue;
        }
        // If neither neighbour is alike, the paragraph gets no entry and find returns an empty
        // origin.
        for (const size_t beside : {firstBlock > 0 ? firstBlock - 1 : 0, endBlock})
            if (beside < m_blocks.size() && IsLike(look, m_blocks[beside]->look)) {
                m_origins[m_items[item].line] = {m_blocks[beside], false, false};
                break;
            }
    }
}

}  // namespace kx::docx_writer
