// Text in the page-object model: a block is one line or text box; its "paragraphs" are runs with one font.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/viewer/memo/memo_element.h"

namespace kx {

// The highlight of a character in the view.
enum MemoMark : uint8_t {
    kMemoPlain = 0,
    kMemoFound = 1,    // a match of the search
    kMemoCurrent = 2,  // the current match, or selected, or being read aloud
};

// Characters, with a mark and a rectangle for each. These are not stored in files, and the arrays may be
// shorter than the text until ensureLayoutArrays is called.
struct MemoText {
    std::u16string m_Text;
    std::vector<uint8_t> m_Marks;
    std::vector<VxRect> m_CharRects;  // where each was drawn last, in twips

    void ensureLayoutArrays();
    uint8_t getMark(size_t index) const {
        return index < m_Marks.size() ? m_Marks[index] : uint8_t{kMemoPlain};
    }
    void setMarks(size_t first, size_t count, MemoMark mark);
};

struct MemoParagraph : MemoText {
    uint16_t m_nFontIndex = 0;  // in MemoObject::m_Fonts
    int16_t m_nLink = -1;       // in MemoObject::m_Strings; -1 for none
    int8_t m_nFlag = 0;
    bool m_bBeginsLine = false;         // however wide the screen is: behind a line break
    VxRect m_Bounds{-1, -1, -1, -1};    // as drawn last, in twips; -1 for unknown
    std::vector<int32_t> m_CharWidths;  // of a justified line in the reflow view
};

// Kept for the stored record only; positions count over all paragraphs.
struct MemoLanguageRun {
    uint16_t m_nLang = 0;
    uint16_t m_nFirst = 0xFFFF;
    uint16_t m_nLast = 0xFFFF;
};

enum class MemoAlignment : uint8_t { left = 0, right = 1, centre = 2, justified = 3 };

// The layout options of a block; a copy in display order has those of its source.
struct MemoTextLayout {
    MemoAlignment alignment = MemoAlignment::left;
    int16_t textState = 1000;
    int16_t angle = 0;       // degrees
    VxPoint rotationCentre;  // twips; 0, 0 for the block's own
    uint8_t verticalMode = 0;
};

// A line in the reflow view. It ends before the character that `paragraph` and `character` name.
struct MemoReflowLine {
    int32_t x = 0;
    int32_t endX = 0;
    int32_t height = 0;
    int32_t paragraph = 0;
    int32_t character = 0;
};

struct MemoTextBlock : MemoElementOf<MemoKind::textBlock> {
    std::vector<MemoParagraph> m_Paragraphs;
    std::vector<MemoLanguageRun> m_Runs;
    bool m_bRightToLeft = false;
    MemoTextLayout m_Layout;
    bool m_bSearched = true;
    int32_t m_nSpaceAbove = 0;  // between it and the text before, in the reflow view
    std::vector<MemoReflowLine> m_ReflowLines;
    bool m_bOnPaper = false;  // there, without what is behind it on the page

    // Appends a paragraph. The reference is valid until the next one is added.
    MemoParagraph& addParagraph(std::u16string text = {}, uint16_t fontIndex = 0);
    size_t getTextLength() const;
    std::u16string getText() const;
    // Whether any part must be reordered for drawing.
    bool hasRightToLeft() const;
    // Copies position and layout, but not the text.
    void copyLayout(const MemoTextBlock& source);

protected:
    void exchange(MemoFields& fields) override;
};

}  // namespace kx
