// Text outside of a document: for cutting and inserting text, and for undo records.
//
// A fragment is a run of cells, without lines, with all objects that belong to these cells. Cutting a
// fragment and inserting it at the same place again (text_splice.h) restores the document.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/xwp/model/text_char.h"
#include "engine/xwp/text/bookmark.h"

namespace kx {

class CField;
class CFrame;
class CLine;
class CWpDocument;
struct CSectionBreak;
struct NoteText;

// The paragraph properties that its lines have in common.
struct ParagraphHead {
    ParagraphHead() = default;
    explicit ParagraphHead(const CLine& firstLine);
    // The head of the paragraph that Enter starts after this one, which stays on its page.
    ParagraphHead continued(CWpDocument& document) const;
    void takeSectionOf(const ParagraphHead& other);
    // Changed lines become dirty. Returns the paragraph's last line.
    CLine& applyTo(CLine& firstLine) const;

    int32_t paraAttr = 0;
    int32_t styleId = 1;
    int32_t bulletId = 0;
    int32_t outlineOrder = 0;
    uint8_t level = 0;
    bool restartsNumbering = false;
    std::shared_ptr<CSectionBreak> section;
    bool isSectionApplied = false;
};

struct TextFragment {
    TextFragment();
    explicit TextFragment(CTextCharArray text);
    ~TextFragment();
    TextFragment(TextFragment&&) noexcept;
    TextFragment& operator=(TextFragment&&) noexcept;

    CTextCharArray cells;
    // The head of the paragraph after each paragraph mark. If there are too few, the previous paragraph is
    // continued.
    std::vector<ParagraphHead> heads;
    // The frames anchored in the text at any depth, in the order in which they were taken from the document's
    // list.
    struct HeldFrame {
        std::unique_ptr<CFrame> frame;
        std::optional<int32_t> belowId;  // m_nOrderId of the frame below it, 0 for none; nothing: on top
    };
    std::vector<HeldFrame> frames;
    std::vector<NoteText> notes;  // of its references, in their order
    // Those with both marks in the fragment.
    std::vector<CBookmark> bookmarks;
    std::vector<std::unique_ptr<CField>> fields;

    bool isCellsOnly() const {
        return frames.empty() && notes.empty() && bookmarks.empty() && fields.empty();
    }
    bool hasParagraphMark() const;
    bool isTable(const CTextChar& cell) const;  // of its own, in the text
};

// The paragraphs of a footnote or endnote, each with its mark.
struct NoteText {
    ParagraphHead firstHead;
    TextFragment text;
};

}  // namespace kx
