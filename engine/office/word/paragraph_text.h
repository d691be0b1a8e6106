// The characters of one paragraph while it is read, and their way into lines of the model.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/office/word/line_spacing.h"
#include "engine/office/word/placement.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/number_format.h"

namespace kx::word {

// What "automatic" space before or after a paragraph comes to, in twips.
constexpr int32_t kAutomaticSpacing = 280;

struct ParagraphFormat {
    CParaAttr attr;  // without its line spacing, which depends on the text
    LineSpacing spacing;
    int32_t styleId;
    CCharAttr mark;
};

class ParagraphText {
public:
    explicit ParagraphText(CWpDocument& document) : m_document(document) {}

    // Small capitals become what they look like, and the signs of a symbol font their low codes.
    void appendText(std::u16string_view text, const CCharAttr& look);
    void appendBreak(TextSubKind kind, const CCharAttr& look, const CSectionBreak& page);
    void appendPageNumber(NumberFormat format, const CCharAttr& look);
    void appendPageCount(const CCharAttr& look);
    // Ignores a null frame.
    void appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look);
    void append(const CTextChar& cell) { m_cells.add(cell); }

    const CTextCharArray& cells() const { return m_cells; }
    bool showsText() const { return m_largestLook.has_value(); }
    // In twips: a guess from the number of characters, once it is finished.
    int64_t estimatedHeight() const { return m_height; }

    // `first` is the last line of a list, and empty but for a label. It gets `lead` and then the text. A page
    // or column break divides it into several of the model's paragraphs.
    void finish(CLine& first, const CTextCharArray& lead, const ParagraphFormat& format, int32_t width);

private:
    void appendAsItIs(std::u16string_view text, const CCharAttr& look);
    void appendSmallCapitals(std::u16string_view text, const CCharAttr& look);
    int32_t internCharAttr(const CCharAttr& look) const;
    int32_t internParaAttr(const ParagraphFormat& format, int32_t width);
    void divideAtBreaks(CLine& first);

    CWpDocument& m_document;
    CTextCharArray m_cells;
    std::optional<CCharAttr> m_largestLook;
    bool m_hasEastAsianText = false;
    bool m_hasBreaks = false;
    int64_t m_height = 0;
};

// The indents of a file count from the start of the text, and the first line from the others.
void SetIndents(CParaAttr& attr, int32_t start, int32_t end, int32_t firstLine);
// So does its alignment: left is the start.
void SetAlignment(CParaAttr& attr, ParaAlign align);

}  // namespace kx::word
