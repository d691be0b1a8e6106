// What the paragraphs of a text were in the file that it came from. Editing leaves no trace of that in the
// model, so they are found again by their content: those that are as they were, and then, between these, the
// ones that have been changed.
#pragma once

#include <span>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/ooxml/docx_reader/source_text.h"
#include "engine/ooxml/writer/docx/drawing_stack.h"
#include "engine/xwp/export/paragraphs.h"

namespace kx::docx_writer {

struct Origin {
    const docx::SourceBlock* block = nullptr;  // null for none
    // The paragraph, and as many after it as the block has, are still the same.
    bool isKept = false;
    // Whether the paragraph was read from the block. If not, it is a new one beside it.
    bool isOwn = false;
};

class StoryOrigins {
public:
    StoryOrigins() = default;
    // `sections` has the texts of all sections, one after the other; any other story is one.
    StoryOrigins(const CWpDocument& document, const FormerNotes& notes, const DrawingStack& drawings,
                 std::vector<const docx::SourceBlock*> blocks,
                 std::span<const std::span<const Paragraph>> sections);

    Origin find(const CLine& first) const;
    Origin find(const Paragraph& paragraph) const { return find(*paragraph.firstLine); }
    bool isKept(const Paragraph& paragraph) const { return m_kept.contains(paragraph.firstLine); }
    // Whether a place of the file is within what is kept.
    bool isKept(size_t place) const;

private:
    struct Item {
        const CLine* line;
        docx::ParagraphLook look;
        bool endsPage;  // or column
        size_t content;
    };

    bool fits(size_t item, size_t block) const;
    void keep(size_t item, size_t block);
    void findKept();
    // Returns for each item, and for each block, whether they are among these.
    std::pair<std::vector<bool>, std::vector<bool>> keepInPlace();
    size_t countParagraphs(size_t block, size_t end) const;
    // Calls `work` for the items between kept ones, with the blocks that are free there: the first of each,
    // and their ends.
    template <typename Work>
    void forEachGap(Work work) const;
    void pairChanged(size_t firstItem, size_t endItem, size_t firstBlock, size_t endBlock);

    std::vector<const docx::SourceBlock*> m_blocks;
    std::vector<Item> m_items;
    std::vector<size_t> m_blockOf;  // of each item; kNone
    std::vector<bool> m_isFree;     // of each block
    std::unordered_map<const CLine*, Origin> m_origins;
    std::unordered_set<const CLine*> m_kept;  // paragraphs
};

}  // namespace kx::docx_writer
