/*
 * Builds the text of a page and answers questions about it by index. The constructor collects the
 * recorded items, has them arranged into blocks and then numbers the lines in that order, which
 * fills m_text and m_places in step. Places point to the character records and these hold their
 * index, so the records must stay where they are once numbered. Copying uses the lines in the
 * places to undo line ends, and reflow keeps its last layout until the options change.
 */
#include "engine/pdf4/text/text_page.h"

#include "engine/common/text/characters.h"
#include "engine/pdf4/text/accents.h"
#include "engine/pdf4/text/page_layout_analysis.h"
#include "engine/pdf4/text/words_lines.h"

namespace kx::pdf {

namespace {

using Characters = std::vector<PdfTextChar*>;  // null for a space

bool IsRightToLeftLetter(const PdfTextChar* c) {
    // Numbers in these digits are written left to right even within Arabic text, so they count
    // with the other kind.
    const auto isArabicDigit = [](char32_t code) {
        return (code >= 0x0660 && code <= 0x0669) || (code >= 0x06F0 && code <= 0x06F9);
    };
    return c && IsRightToLeft(c->unicode()) && !isArabicDigit(c->unicode());
}
bool IsLeftToRightLetter(const PdfTextChar* c) {
    return c && IsWordCharacter(c->unicode()) && !IsRightToLeftLetter(c);
}

// Reverses each range from one character of a kind to the last before one of the other kind.
void ReverseStretches(Characters& line, bool (*isOfKind)(const PdfTextChar*),
                      bool (*isOther)(const PdfTextChar*)) {
    for (auto first = std::ranges::find_if(line, isOfKind); first != line.end();) {
        // Spaces and punctuation are of neither kind. Inside a stretch they turn with it, and at
        // its end they stay: with capitals for right-to-left letters, "FED CBA." becomes "ABC
        // DEF.".
        auto end = std::find_if(first, line.end(), isOther);
        while (!isOfKind(end[-1])) --end;
        std::reverse(first, end);
        first = std::find_if(end, line.end(), isOfKind);
    }
}

// A page has its glyphs in visual order; Hebrew and Arabic text is typed and searched for in logical order.
void PutIntoLogicalOrder(Characters& line) {
    if (std::ranges::count_if(line, IsRightToLeftLetter) <= std::ranges::count_if(line, IsLeftToRightLetter))
        return ReverseStretches(line, IsRightToLeftLetter, IsLeftToRightLetter);
    // "12 CBA" is first reversed to "ABC 21", then the number is turned back, which gives "ABC
    // 12".
    std::ranges::reverse(line);
    ReverseStretches(line, IsLeftToRightLetter, IsRightToLeftLetter);
}

bool HasRightToLeft(const PdfTextLine& line) {
    return std::ranges::any_of(line.words, [](const PdfTextWord& word) {
        return std::ranges::any_of(word.chars, IsRightToLeft, &PdfTextChar::unicode);
    });
}

void SortByPlace(PdfTextLine& line) {
    std::ranges::stable_sort(line.words, {}, [](const PdfTextWord& word) { return word.extent.x0; });
    for (PdfTextWord& word : line.words)
        std::ranges::stable_sort(word.chars, {}, [](const PdfTextChar& c) { return c.extent.centre().x; });
}

}  // namespace

PdfTextPage::PdfTextPage(std::shared_ptr<const RecordedPage> page)
    : m_page(std::move(page)), m_content(CollectContent(m_page->items, m_page->size)) {
    AnalyseLayout(m_content);
    for (const PdfTextBlock& block : m_content.blocks) {
        for (PdfTextLine* line : block.lines) number(*line);
        // The space after the last word becomes the line feed of the block, so no index moves. A
        // block without text only writes the previous line feed again.
        if (!m_text.empty()) m_text.back() = '\n';
    }
}

void PdfTextPage::number(PdfTextLine& line) {
    const bool hasRightToLeft = HasRightToLeft(line);
    // Sorting and composing change the records, so both come before a pointer to a character is
    // taken.
    if (hasRightToLeft) SortByPlace(line);
    Characters characters;
    for (PdfTextWord& word : line.words) {
        ComposeAccents(word.chars);
        for (PdfTextChar& c : word.chars)
            if (c.unicode() > ' ' && !c.isAccent) characters.push_back(&c);
        if (!characters.empty() && characters.back()) characters.push_back(nullptr);
    }
    if (characters.empty()) return;
    // The last space is left out while the line is put in order, or a reversal would move it to
    // the front.
    characters.pop_back();
    if (hasRightToLeft) PutIntoLogicalOrder(characters);
    characters.push_back(nullptr);
    for (PdfTextChar* c : characters) {
        if (c) c->index = static_cast<int32_t>(m_text.size());
        m_text += c ? c->unicode() : ' ';
        m_places.push_back({c, &line});
    }
}

std::u32string_view PdfTextPage::textOf(PdfTextRange range) const {
    // substr throws for a start past the end, and a negative length would turn into a huge one.
    const int32_t start = std::clamp(range.start, 0, all().end);
    return std::u32string_view(m_text).substr(start, std::max(range.end - start, 0));
}

std::u32string PdfTextPage::copyOf(PdfTextRange range) const {
    std::u32string text;
    const int32_t end = std::min(range.end, all().end);
    for (int32_t index = std::max(range.start, 0); index < end; ++index) {
        const PdfTextLine* const line = m_places[index].line;
        const bool isLineEnd = m_text[index] == ' ' && index + 1 < end && m_places[index + 1].line != line;
        if (!isLineEnd) {
            text += m_text[index];
            continue;
        }
        const char32_t before = text.empty() ? 0 : text.back(), after = m_text[index + 1];
        // "exam-" and "ple" give "example" if the line divides the word, otherwise "well-" and
        // "known" give "well-known". A hyphen after a space is not part of a word.
        const bool isInWord = text.size() > 1 && text.end()[-2] != ' ' && IsHyphen(before);
        if (isInWord && line->dividesWord)
            text.pop_back();
        else if (line->isEndKept)
            text += '\n';
        else if (!isInWord && !(IsIdeograph(before) && IsIdeograph(after)))
            text += ' ';
    }
    return text;
}

bool PdfTextPage::isJoint(int32_t index, TextSpace space) const {
    if (space == TextSpace::page) return false;
    // A space is judged by the character before it; at index 0 there is none.
    if (!charAt(index)) --index;
    return index >= 0 && charAt(index) && charAt(index)->isHiddenInReflow;
}

size_t PdfTextPage::memorySize() const {
    // A reflow stores each glyph again.
    constexpr size_t kPerCharacter =
        sizeof(PdfTextChar) + sizeof(Place) + sizeof(char32_t) + sizeof(RunGlyph);
    return m_text.size() * kPerCharacter + m_content.lines.size() * sizeof(PdfTextLine) +
           m_content.rules.size() * sizeof(PdfRule);
}

const std::shared_ptr<const ReflowedPage>& PdfTextPage::reflow(const ReflowOptions& options) {
    // The result refers to the member, so a later layout changes it. Whoever needs the old layout
    // must copy the pointer.
    if (!m_reflowed || m_reflowed->options != options)
        m_reflowed = std::make_shared<ReflowedPage>(Reflow(m_content.blocks, options));
    return m_reflowed;
}

}  // namespace kx::pdf
