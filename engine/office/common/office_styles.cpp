/*
 * Finds built-in styles in one constant table, by name or by number. Both lookups go through Find,
 * which turns a missing entry into null, and StyleNameInModel uses the lookup by name to bring a
 * name into the table's spelling. The pointers returned lead into the table, so they stay valid
 * for the whole run and nobody has to free them.
 */
#include "engine/office/common/office_styles.h"

#include <algorithm>
#include <iterator>

#include "engine/common/text/characters.h"

namespace kx {

// clang-format off
constexpr OfficeStyle kOfficeStyles[] = {
    {u"Normal", 0}, {u"heading 1", 1}, {u"heading 2", 2}, {u"heading 3", 3}, {u"heading 4", 4}, {u"heading 5", 5},
    {u"heading 6", 6}, {u"heading 7", 7}, {u"heading 8", 8}, {u"heading 9", 9}, {u"index 1", 10}, {u"index 2", 11},
    {u"index 3", 12}, {u"index 4", 13}, {u"index 5", 14}, {u"index 6", 15}, {u"index 7", 16}, {u"index 8", 17},
    {u"index 9", 18}, {u"toc 1", 19}, {u"toc 2", 20}, {u"toc 3", 21}, {u"toc 4", 22}, {u"toc 5", 23}, {u"toc 6", 24},
    {u"toc 7", 25}, {u"toc 8", 26}, {u"toc 9", 27}, {u"Normal Indent", 28}, {u"footnote text", 29},
    {u"annotation text", 30}, {u"header", 31}, {u"footer", 32}, {u"index heading", 33}, {u"caption", 34},
    {u"table of figures", 35}, {u"envelope address", 36}, {u"envelope return", 37}, {u"footnote reference", 38},
    {u"annotation reference", 39}, {u"line number", 40}, {u"page number", 41}, {u"endnote reference", 42},
    {u"endnote text", 43}, {u"table of authorities", 44}, {u"macro", 45}, {u"toa heading", 46}, {u"List", 47},
    {u"List Bullet", 48}, {u"List Number", 49}, {u"List 2", 50}, {u"List 3", 51}, {u"List 4", 52}, {u"List 5", 53},
    {u"List Bullet 2", 54}, {u"List Bullet 3", 55}, {u"List Bullet 4", 56}, {u"List Bullet 5", 57},
    {u"List Number 2", 58}, {u"List Number 3", 59}, {u"List Number 4", 60}, {u"List Number 5", 61}, {u"Title", 62},
    {u"Closing", 63}, {u"Signature", 64}, {u"Default Paragraph Font", 65}, {u"Body Text", 66},
    {u"Body Text Indent", 67}, {u"List Continue", 68}, {u"List Continue 2", 69}, {u"List Continue 3", 70},
    {u"List Continue 4", 71}, {u"List Continue 5", 72}, {u"Message Header", 73}, {u"Subtitle", 74},
    {u"Salutation", 75}, {u"Date", 76}, {u"Body Text First Indent", 77}, {u"Body Text First Indent 2", 78},
    {u"Note Heading", 79}, {u"Body Text 2", 80}, {u"Body Text 3", 81}, {u"Body Text Indent 2", 82},
    {u"Body Text Indent 3", 83}, {u"Block Text", 84}, {u"Hyperlink", 85}, {u"FollowedHyperlink", 86},
    {u"Strong", 87}, {u"Emphasis", 88}, {u"Document Map", 89}, {u"Plain Text", 90}};
// clang-format on

template <typename Test>
static const OfficeStyle* Find(const Test& test) {
    // Takes the entries in order, so of two with the same name or number only the first could be
    // found.
    const auto found = std::ranges::find_if(kOfficeStyles, test);
    return found == std::end(kOfficeStyles) ? nullptr : found;
}

const OfficeStyle* FindOfficeStyle(std::u16string_view name) {
    return Find([&](const OfficeStyle& style) {
        // Both sides are lowered, so "HEADING 1" finds "heading 1". Names of different length
        // never match, so a part of a name does not count.
        return std::ranges::equal(style.name, name, {}, ToLowerCode, ToLowerCode);
    });
}

const OfficeStyle* FindOfficeStyle(uint16_t sti) {
    // Compares the stored number, so the order of the table does not matter. From 91 on the result
    // is null.
    return Find([&](const OfficeStyle& style) { return style.sti == sti; });
}

std::u16string_view StyleNameInModel(std::u16string_view name) {
    const OfficeStyle* builtIn = FindOfficeStyle(name);
    // "NORMAL" becomes "Normal". Another name comes back as the caller's own view, which is valid
    // only as long as the caller's text.
    return builtIn ? builtIn->name : name;
}

}  // namespace kx
