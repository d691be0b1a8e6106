// Text outside of a document: what was cut, what the history keeps, what is about to be inserted.
//
// A fragment is a run of cells, without lines, and everything that belongs to those cells alone. Cutting one
// and inserting it at the same place again (text_splice.h) gives the document as it was.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/xwp/model/page_setup.h"
#include "engine/xwp/model/text_char.h"
#include "engine/xwp/text/bookmark.h"

namespace kx {

class CField;
class CFrame;
class CLine;
struct CSectionBreak;
struct NoteText;

// What the lines of a paragraph say about it.
struct ParagraphHead {
    ParagraphHead() = default;
    explicit ParagraphHead(const CLine& firstLine);
    // The head of the paragraph that Enter starts behind this one.
    ParagraphHead continued() const;
    void takeSectionOf(const ParagraphHead& other);
    // Lines that change need layout. Answers the paragraph's last line.
    CLine& applyTo(CLine& firstLine) const;

    int32_t paraAttr = 0;
    int32_t styleId = 1;
    int32_t bulletId = 0;
    int32_t outlineOrder = 0;
    uint8_t level = 0;
    bool restartsNumbering = false;
    std::shared_ptr<CSectionBreak> section;
    bool isSectionApplied = false;
    bool startsSection = false;
};

// That of a page in no section, as those of notes are.
struct PagePaper {
    CPageSize size;
    CPageSetup setup;

    friend bool operator==(const PagePaper&, const PagePaper&) = default;
};

struct TextFragment {
    TextFragment();
    explicit TextFragment(CTextCharArray text);
    ~TextFragment();
    TextFragment(TextFragment&&) noexcept;
    TextFragment& operator=(TextFragment&&) noexcept;

    CTextCharArray cells;
    // Of the paragraph behind each paragraph mark. Where they run out, the paragraph before is continued.
    std::vector<ParagraphHead> heads;
    // Of the page behind each page break, which may go with its text. Nothing for a page of a section.
    std::vector<std::optional<PagePaper>> papers;

    // What hangs in the text at any depth, in the order in which it was taken from the document's list.
    struct HeldFrame {
        std::unique_ptr<CFrame> frame;
        std::optional<int32_t> belowId;  // m_nOrderId of that below it, 0 for none; nothing: it goes on top
    };
    std::vector<HeldFrame> frames;
    std::vector<NoteText> notes;  // of its references, in their order
    // Those that have both their marks in it.
    std::vector<CBookmark> bookmarks;
    std::vector<std::unique_ptr<CField>> fields;

    bool isCellsOnly() const {
        return frames.empty() && notes.empty() && bookmarks.empty() && fields.empty();
    }
    bool hasParagraphMark() const;
};

// The paragraphs of a footnote or endnote, each with its mark.
struct NoteText {
    ParagraphHead firstHead;
    TextFragment text;
};

}  // namespace kx
