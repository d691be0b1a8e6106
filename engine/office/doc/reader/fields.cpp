/*
 * Follows nested fields while the text is read from start to end. beginField pushes a field with
 * the position from which its text is shown, endField pops it, and between the two hides and
 * nextChange tell the caller which stretch of text to leave out. The other queries search the same
 * stack, whose last element is the innermost field. The free functions turn instructions and
 * ranges into plain text without using the stack.
 */
#include "engine/office/doc/reader/fields.h"

#include <algorithm>

#include "engine/common/text/utf8.h"

namespace kx::doc {

namespace {

constexpr size_t kDeepestField = 64;
constexpr auto npos = std::u16string_view::npos;

// A MACROBUTTON field shows the text after the name of its macro.
std::optional<size_t> ButtonTextStart(std::u16string_view instruction) {
    for (std::u16string_view macro : {u"HtmlResImg ", u"HtmlResAnchor ", u"DoFieldClick "})
        if (const size_t found = instruction.find(macro); found != npos) return found + macro.size();
    return {};
}

}  // namespace

std::optional<NumberFormat> PageNumberFormat(std::u16string_view instruction) {
    // The search is case-sensitive, as the case of the switch selects the case of the numerals.
    if (instruction.find(u"ROMAN") != npos) return NumberFormat::upperRoman;
    return instruction.find(u"roman") != npos ? std::optional(NumberFormat::lowerRoman) : std::nullopt;
}

// What the elements of an equation say: "\s\do 7(heat)" is "heat".
static std::u16string TextOfElements(std::u16string_view elements) {
    std::u16string text;
    int32_t openSwitches = 0;
    for (size_t at = 0; at < elements.size(); ++at) {
        if (elements[at] == u'\\') {
            // Jumps over the switch, its argument and any switch that follows directly, up to the
            // parenthesis. Without a parenthesis the rest holds no text.
            at = elements.find(u'(', at);
            if (at == npos) break;
            // Counts the parentheses opened by switches, so that their closing ones are dropped
            // while others stay in the text.
            ++openSwitches;
        } else if (elements[at] == u')' && openSwitches > 0) {
            --openSwitches;
        } else {
            text += elements[at];
        }
    }
    return text;
}

// "\o(\s\up 9(reading),text)" shows a phonetic guide above a text. Empty for any other equation.
static std::u16string PhoneticGuide(std::u16string_view instruction) {
    const size_t overstrike = instruction.find(u"\\o");
    const size_t raised = overstrike == npos ? npos : instruction.find(u"\\up", overstrike);
    const size_t open = raised == npos ? npos : instruction.find(u'(', raised);
    const size_t close = open == npos ? npos : instruction.find(u')', open);
    const size_t end = instruction.rfind(u')');
    if (close == npos || end < close + 2) return {};
    const size_t text = close + 2;  // after the separator of the list
    return std::u16string(instruction.substr(open + 1, close - open - 1)) +
           TextOfElements(instruction.substr(text, end - text));
}

std::u16string EquationText(std::u16string_view instruction) {
    if (std::u16string guide = PhoneticGuide(instruction); !guide.empty()) return guide;
    const size_t first = instruction.find(u'('), last = instruction.rfind(u'(');
    std::u16string text;
    // With \ac everything from the first parenthesis on is kept. With \ad it is the part from the
    // last opening one, with another put in front: "\ad(a(b))" gives "((b))".
    if (first != npos && instruction.find(u"\\ac") != npos)
        text = instruction.substr(first);
    else if (first != npos && instruction.find(u"\\ad") != npos)
        text = u'(' + std::u16string(instruction.substr(last));
    std::erase_if(text, [](char16_t code) { return code < u' '; });
    return text;
}

std::u16string PlainTextOf(const DocFile& file, CpRange range) {
    std::u16string text;
    const std::u16string_view source = file.textOf(range);
    for (size_t at = 0; at < source.size(); ++at) {
        const char16_t code = source[at];
        if (code >= u' ' || code == chTab) text += code;
        if (code == chParagraph || code == chLineBreak || code == chCell) text += u'\n';
        if (code != chFieldBegin) continue;
        if (const auto field = file.fields.find(range.start + static_cast<Cp>(at));
            field != file.fields.end())
            at = field->second.separator - range.start;
    }
    if (text.ends_with(u'\n')) text.pop_back();
    return text;
}

// Entries of an index or table are fields in the text that the file does not list.
static std::optional<FieldRecord> FindEntryField(const DocFile& file, Cp cp) {
    constexpr Cp kLongest = 1024;
    constexpr uint8_t kEntries[] = {fltXe, fltTc, fltRd, fltTa};
    const std::u16string_view text = file.textOf({cp + 1, cp + kLongest});
    const auto isSign = [](char16_t code) { return code < u' ' && code != chTab; };
    const auto end = static_cast<Cp>(std::ranges::find_if(text, isSign) - text.begin());
    // The first control character other than a tab must be the end mark. A nested field or a
    // separator before it, or no mark within the range searched, means that this is not an entry.
    if (end == text.size() || text[end] != chFieldEnd) return {};
    const FieldCode type = FieldCodeOf(Utf16ToUtf8(text.substr(0, end)));
    if (std::ranges::find(kEntries, type) == std::end(kEntries)) return {};
    // Separator and end coincide, so the whole entry is hidden and has no result. With cp 100 and
    // 8 characters of instruction, both are at 109.
    return FieldRecord{type, cp, cp + 1 + end, cp + 1 + end};
}

void FieldStack::beginField(const DocFile& file, Cp cp, bool inHeaderFooter) {
    // The end mark of a field ignored here does no harm, since endField compares positions and
    // does not count marks.
    if (m_open.size() == kDeepestField) return;
    const auto listed = file.fields.find(cp);
    const std::optional<FieldRecord> record =
        listed != file.fields.end() ? std::optional(listed->second) : FindEntryField(file, cp);
    if (!record) return;
    Open field{*record, record->separator};
    const std::u16string_view instruction = file.textOf({cp + 1, field.separator});
    field.isPageNumber = field.type == fltPage || (field.type == fltNumPages && inHeaderFooter);
    // The stored result is hidden as well, because a field of the model takes its place.
    if (field.isPageNumber) field.shownFrom = field.end;
    if (field.type == fltHyperlink) field.link = ParseLinkTarget(instruction);
    // A picture's address serves as a link only if no link surrounds it and it leads to the web.
    // The field is not on the stack yet, so link() sees just the outer ones.
    if (field.type == fltIncludePicture && !link()) {
        field.link = ParseLinkTarget(instruction);
        if (field.link && field.link->type != LinkType::web) field.link.reset();
    }
    if (const auto start = field.type == fltMacroButton ? ButtonTextStart(instruction) : std::nullopt)
        field.shownFrom = cp + 1 + static_cast<Cp>(*start);
    m_open.push_back(std::move(field));
}

// Inner fields whose end is in a table are never ended explicitly, so they are closed here.
std::optional<FieldStack::Open> FieldStack::endField(Cp cp) {
    std::optional<Open> ended;
    // With open fields ending at 50 and, inside, at 40, a mark at 50 drops the inner one and
    // returns the outer. The result stays empty if no open field ends exactly here.
    for (; !m_open.empty() && m_open.back().end <= cp; m_open.pop_back())
        if (m_open.back().end == cp) ended = std::move(m_open.back());
    return ended;
}

bool FieldStack::hides(Cp cp) const {
    // Outer fields count too: a result inside the instruction of another field stays hidden.
    return std::ranges::any_of(m_open, [&](const Open& field) { return cp < field.shownFrom; });
}

Cp FieldStack::nextChange(Cp cp) const {
    // The largest position means that no open field will change anything. The answer covers the
    // fields open now, so it has to be asked for again after one begins or ends.
    Cp next = UINT32_MAX;
    for (const Open& field : m_open)
        if (field.shownFrom > cp) next = std::min(next, field.shownFrom);
    return next;
}

// In a table of contents, a link to a place of the document is not shown as one.
static bool IsContentsEntry(const FieldStack::Open& field) {
    return !field.link || field.link->type == LinkType::bookmark;
}

FieldStack::Open* FieldStack::findKept() {
    // These are fields of the model, or cannot be restored from their instruction alone.
    constexpr uint8_t kOthers[] = {fltMacroButton,  fltControl,   fltFormCheckBox,
                                   fltFormDropDown, fltHyperlink, fltShape};
    if (m_open.empty() || m_open.back().fileMark != 0 || m_open.back().isPageNumber) return nullptr;
    const uint8_t type = m_open.back().type;
    // Links are normally kept as links, but one inside a table of contents that link() does not
    // report would be lost, so it is marked like other fields.
    const bool isEntry = type == fltHyperlink && find(fltToc) && IsContentsEntry(m_open.back());
    return isEntry || std::ranges::find(kOthers, type) == std::end(kOthers) ? &m_open.back() : nullptr;
}

FieldStack::Open* FieldStack::find(FieldCode type) {
    // Searches from the back to meet the innermost field first. The pointer is valid only until
    // the stack changes.
    const auto found =
        std::find_if(m_open.rbegin(), m_open.rend(), [&](const Open& field) { return field.type == type; });
    return found == m_open.rend() ? nullptr : &*found;
}

const LinkTarget* FieldStack::link() const {
    const LinkTarget* innermost = nullptr;
    bool isInContents = false;
    for (const Open& field : m_open) {
        // A table of contents cancels the links around it. Inside it bookmark links are passed
        // over, while a link of another type still counts.
        if (field.type == fltToc) innermost = nullptr;
        isInContents |= field.type == fltToc;
        if (field.link && !(isInContents && IsContentsEntry(field))) innermost = &*field.link;
    }
    return innermost;
}

}  // namespace kx::doc
