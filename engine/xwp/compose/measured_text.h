// The text of a paragraph from the start of one line on. It is measured on demand, also beyond the end of
// this line, so that line breaks only depend on the text.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;
struct CParaAttr;

struct MeasuredChar {
    const CCharAttr* attr = nullptr;
    CFrame* frame = nullptr;  // anchored here
    CTextChar cell;
    int32_t shown = 0;    // the code that is drawn; 0 for none
    int32_t advance = 0;  // with the spacing after it
    int32_t height = 0;
    bool isText = false;
    bool isGenerated = false;    // a page number or a date
    bool joinsPrevious = false;  // no line break before it

    // ---- Set when the line is filled
    uint8_t level = 0;  // odd where the text runs from right to left
    int32_t segment = 0;
    int32_t x = 0;
    int32_t width = 0;  // differs from the advance for tabs, and for hanging or stretched spaces

    bool is(int32_t code) const { return isText && !isGenerated && cell.code == code; }
    bool isLineEnd() const { return is(kParagraphMark) || is(kLineBreak); }
    bool isLabel() const { return IsListLabelChar(cell); }
    bool isInlineFrame() const;
    bool isInlineTable() const;
};

// Called before an inline frame is measured, to set its size.
using InlineFrameSizer = std::function<void(CFrame&)>;

class MeasuredText {
public:
    MeasuredText(const CWpDocument& document, CharMetrics& metrics, InlineFrameSizer sizer)
        : m_document(document), m_metrics(metrics), m_sizer(std::move(sizer)) {}

    // The line must be in a frame. Its text may begin behind a line break.
    void reset(const CLine& line, int32_t from = 0);
    // Measures up to an index. False beyond the end of the paragraph, and after a line break.
    bool has(int32_t index) { return index < m_measured || measureCharacters(index); }
    // Only for an index for which `has` is true. The reference is valid until more characters are measured.
    MeasuredChar& operator[](int32_t index) { return m_chars[index]; }

    // Whether any of the characters measured so far is Hebrew or Arabic.
    bool hasRightToLeft() const { return m_hasRightToLeft; }

private:
    bool read(int32_t index);
    bool measureCharacters(int32_t upTo);
    void measureTextChar(int32_t index);
    void measureSpecialChar(MeasuredChar& mark);
    void shape(int32_t index);
    void shapeArabicChar(int32_t index);
    void turnForDirection(int32_t index);
    int32_t getSpacing(const MeasuredChar& at) const;
    int32_t codeAt(int32_t index);
    bool isWithinWord(int32_t index);
    int32_t findArabicNeighbour(int32_t index, int32_t step);

    const CWpDocument& m_document;
    CharMetrics& m_metrics;
    InlineFrameSizer m_sizer;

    const CFrame* m_frame = nullptr;
    const CParaAttr* m_para = nullptr;
    const CLine* m_source = nullptr;  // where reading goes on; null at the end
    int32_t m_sourceIndex = 0;
    std::vector<MeasuredChar> m_chars;
    WidthRounder m_rounder;
    int32_t m_measured = 0;
    bool m_inLeadingSpaces = false;
    bool m_pairIsOpen = false;
    bool m_hasRightToLeft = false;
};

// Whether the text of a line may move to the end of the one before it.
bool ContinuesLine(const CLine& line, const CLine& previous);

}  // namespace kx
