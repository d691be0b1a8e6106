// Collects the characters of one paragraph while it is read, and converts them to lines of the model.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/office/word/placement.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/line_spacing.h"
#include "engine/xwp/text/number_format.h"

namespace kx {
class CField;
}

namespace kx::word {

// The "automatic" space before or after a paragraph, in twips; the smaller one where spaces add up.
constexpr int32_t AutomaticSpacing(bool addsUp) { return addsUp ? 100 : 280; }
// For writers: web pages have others. Those become spaces as they are seen in this line's paragraph.
void SettleAutomaticSpaces(const CWpDocument& document, const CLine& line, CParaAttr& attr);

struct ParagraphFormat {
    CParaAttr attr;  // without its line spacing, which depends on the text
    FileLineSpacing spacing;
    int32_t styleId;
    CCharAttr mark;
};

class ParagraphText {
public:
    explicit ParagraphText(CWpDocument& document) : m_document(document) {}

    // Small letters among small capitals get a smaller size, and characters of symbol fonts their low codes.
    // The field is the link or comment that has the text, null for none.
    void appendText(std::u16string_view text, const CCharAttr& look, const CField* field);
    void appendBreak(TextSubKind kind, const CCharAttr& look, const CSectionBreak& page);
    // Without a format of its own, the number has that of the section where it is shown.
    void appendPageNumber(std::optional<NumberFormat> format, const CCharAttr& look);
    void appendPageCount(const CCharAttr& look);
    // Ignores a null frame.
    void appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look);
    void append(const CTextChar& cell) { m_cells.add(cell); }

    const CTextCharArray& cells() const { return m_cells; }
    bool showsText() const { return m_largestLook.has_value(); }
    // Text that is not hidden, a drawing or a note.
    bool showsAny() const;
    // The attribute of a paragraph with the text so far: its line spacing is that of the largest letters.
    int32_t internParaAttr(const ParagraphFormat& format) const;
    // In twips, estimated from the number of characters; available after finish().
    int64_t estimatedHeight() const { return m_height; }

    // `first` must be the last line of its list, and empty except for a label. Adds `lead` and then the text
    // to it. A page or column break divides it into several paragraphs of the model.
    void finish(CLine& first, const CTextCharArray& lead, const ParagraphFormat& format, int32_t width);

private:
    void appendAsItIs(std::u16string_view text, const CCharAttr& look, const CField* field);
    void appendSmallCapitals(std::u16string_view text, const CCharAttr& look, const CField* field);
    int32_t internCharAttr(const CCharAttr& look) const;
    void estimateHeight(const CParaAttr& attr, const CCharAttr& mark, int32_t width);
    const CCharAttr& largestLook(const CCharAttr& mark) const {
        return m_largestLook ? *m_largestLook : mark;
    }
    void moveMarksBeforeLastBreak();
    void divideAtBreaks(CLine& first);

    CWpDocument& m_document;
    CTextCharArray m_cells;
    std::optional<CCharAttr> m_largestLook;
    bool m_hasEastAsianText = false;
    bool m_hasBreaks = false;
    int64_t m_height = 0;
};

// In a file, indents are relative to the text direction, and that of the first line to the other lines.
void SetIndents(CParaAttr& attr, int32_t start, int32_t end, int32_t firstLine);
// Alignment is relative to the text direction too: left means the start.
void SetAlignment(CParaAttr& attr, ParaAlign align);

}  // namespace kx::word
