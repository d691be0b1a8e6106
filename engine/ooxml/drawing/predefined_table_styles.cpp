/*
 * Writes the markup of a built-in table style from nothing but its id. PredefinedTableStyle looks
 * up the first group of the id in kIds, where the row gives the family and the column the accent.
 * LookOf composes the parts of that family from small markup helpers, and StyleXml wraps the parts
 * that have content in a style element with the caller's id. Colors stay names of the theme's
 * scheme, so the result holds no fixed colors.
 */
#include "engine/ooxml/drawing/predefined_table_styles.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <initializer_list>

namespace kx::dml {

namespace {

// The values are the row numbers of kIds, and PredefinedTableStyle casts a row to a Family. The
// light families must also stay first, because the choice of text color compares with light3.
enum Family : uint8_t {
    light1,
    light2,
    light3,
    medium1,
    medium2,
    medium3,
    medium4,
    dark1,
    dark2,  // each of the accents 1, 3 and 5 together with the next
    themed1,
    themed2
};

constexpr uint32_t kNothingId = 0x2D5ABB26;  // plain text
constexpr uint32_t kGridId = 0x5940675A;     // black lines only

// The first groups of the ids, by family: of the style without an accent, and of those for accents 1 to 6.
constexpr uint32_t kIds[][7] = {
    {0x9D7B26C5, 0x3B4B98B0, 0x0E3FDE45, 0xC083E6E3, 0xD27102A9, 0x5FD0F851, 0x68D230F3},
    {0x7E9639D4, 0x69012ECD, 0x72833802, 0xF2DE63D5, 0x17292A2E, 0x5A111915, 0x912C8C85},
    {0x616DA210, 0xBC89EF96, 0x5DA37D80, 0x8799B23B, 0xED083AE6, 0xBDBED569, 0xE8B1032C},
    {0x793D81CF, 0xB301B821, 0x9DCAF9ED, 0x1FECB4D8, 0x1E171933, 0xFABFCF23, 0x10A1B5D5},
    {0x073A0DAA, 0x5C22544A, 0x21E4AEA4, 0xF5AB1C69, 0x00A15C55, 0x7DF18680, 0x93296810},
    {0x8EC20E35, 0x6E25E649, 0x85BE263C, 0xEB344D84, 0xEB9631B5, 0x74C1A8A3, 0x2A488322},
    {0xD7AC3CCA, 0x69CF1AB2, 0x8A107856, 0x0505E3EF, 0xC4B1156A, 0x22838BEF, 0x16D9F66E},
    {0xE8034E78, 0x125E5076, 0x37CE84F3, 0xD03447BB, 0xE929F9F4, 0x8FD4443E, 0xAF606853},
    {0x5202B0CA, 0x0660B408, 0x0660B408, 0x91EBBBCC, 0x91EBBBCC, 0x46F890A9, 0x46F890A9},
    {kNothingId, 0x3C2FFA5D, 0x284E427A, 0x69C7853C, 0x775DCB02, 0x35758FB7, 0x08FB837D},
    {kGridId, 0xD113A9D2, 0x18603FDC, 0x306799F8, 0xE269D01E, 0x327F97BB, 0x638B1855}};

// A point has 12700 EMU, so these are 1, 2 and 3 points.
constexpr int kThin = 12700, kThick = 25400, kThickest = 38100;  // EMU

// Each is the content of a part of a style.
struct Look {
    // LookOf fills these by position, so a new or moved field changes the meaning of each of its
    // returns. An empty string means that the style does not have the part.
    std::string whole;
    std::string bands;
    std::string outerColumns;
    std::string lastRow;
    std::string firstRow;
    std::string background = {};  // of the table
};

// The change is markup for inside the color element, such as a tint or an alpha; when empty, the
// scheme color is used as it is.
std::string Solid(const std::string& color, const std::string& change = {}) {
    return "<solidFill><schemeClr val='" + color + "'>" + change + "</schemeClr></solidFill>";
}

std::string Fill(const std::string& color, const std::string& change = {}) {
    return "<fill>" + Solid(color, change) + "</fill>";
}

std::string Text(const std::string& color) {
    return "<tcTxStyle><schemeClr val='" + color + "'/></tcTxStyle>";
}

std::string BoldText(const std::string& color) {
    return "<tcTxStyle b='on'><schemeClr val='" + color + "'/></tcTxStyle>";
}

// Gives each side its own element with a complete line in it. The sides stand directly in the part
// of the style, with no element around them as a group.
std::string Lines(std::initializer_list<const char*> sides, int width, const std::string& color) {
    std::string lines;
    // Copying each name into a string is what lets the + below join it to a literal.
    for (const std::string side : sides)
        lines +=
            "<" + side + "><ln w='" + std::to_string(width) + "'>" + Solid(color) + "</ln></" + side + ">";
    return lines;
}

std::string Grid(const std::string& color) {
    return Lines({"left", "top", "right", "bottom", "insideH", "insideV"}, kThin, color);
}

// The markup of border lines with the line style of the theme.
std::string ThemedLines(std::initializer_list<const char*> sides, int style, const std::string& color) {
    // Unlike Lines, this writes no width: idx refers to a line style of the theme, and the color
    // is passed along for that style to use.
    std::string lines;
    for (const std::string side : sides)
        lines += "<" + side + "><lnRef idx='" + std::to_string(style) + "'><schemeClr val='" + color +
                 "'/></lnRef></" + side + ">";
    return lines;
}

std::string DoubleTop(const std::string& color) {
    // 50800 EMU are 4 points. createDmlLineProperties reads this cmpd value as
    // CompoundLine::doubled.
    return "<top><ln w='50800' cmpd='dbl'>" + Solid(color) + "</ln></top>";
}

// Returns the parts of one family, in the order of the fields of Look. For a style without an
// accent the caller passes the same name as plain and accent, which dark1 and dark2 test for.
Look LookOf(Family family, const std::string& plain, const std::string& accent) {
    const std::string bold = "<tcTxStyle b='on'/>", heading = BoldText("lt1") + Fill(accent),
                      text = Text(plain);
    // The values are thousandths of a percent. A tint is the share of the color that remains
    // beside white, so pale, at 20 percent, is lighter than paler, at 40.
    const std::string clear = "<alpha val='20000'/>", pale = "<tint val='20000'/>",
                      paler = "<tint val='40000'/>";
    switch (family) {
        case light1:
            return {text + Lines({"top", "bottom"}, kThin, accent), Fill(accent, clear), bold,
                    bold + Lines({"top"}, kThin, accent), bold + Lines({"bottom"}, kThin, accent)};
        case light2:
            return {text + Lines({"left", "top", "right", "bottom"}, kThin, accent),
                    Lines({"top", "bottom"}, kThin, accent), bold, bold + DoubleTop(accent),
                    BoldText("bg1") + Fill(accent)};
        case light3:
            return {text + Grid(accent), Fill(accent, clear), bold, bold + DoubleTop(accent),
                    BoldText(accent) + Lines({"bottom"}, kThick, accent)};
        case medium1:
            return {text + Lines({"left", "top", "right", "bottom", "insideH"}, kThin, accent) + Fill("lt1"),
                    Fill(accent, pale), bold, bold + DoubleTop(accent) + Fill("lt1"), heading};
        case medium2:
            return {text + Grid("lt1") + Fill(accent, pale), Fill(accent, paler), heading,
                    heading + Lines({"top"}, kThickest, "lt1"),
                    heading + Lines({"bottom"}, kThickest, "lt1")};
        case medium3:
            return {text + Lines({"top", "bottom"}, kThick, "dk1") + Fill("lt1"), Fill("dk1", pale), heading,
                    BoldText("dk1") + DoubleTop("dk1") + Fill("lt1"),
                    heading + Lines({"bottom"}, kThick, "dk1")};
        case medium4:
            return {text + Grid(accent) + Fill(accent, pale), Fill(accent, paler), bold,
                    bold + Lines({"top"}, kThick, accent) + Fill(accent, pale),
                    BoldText(accent) + Fill(accent, pale)};
        case dark1: {
            // Without an accent the body is a light tint of the plain color with plain text; with
            // one it is the full accent with lt1 text, and shades set off the bands and outer
            // columns.
            if (accent == plain)
                return {text + Fill(plain, pale), Fill(plain, paler), bold, heading, heading};
            const std::string dark = BoldText("lt1") + Fill(accent, "<shade val='60000'/>");
            return {Text("lt1") + Fill(accent), Fill(accent, "<shade val='60000'/>"), dark,
                    BoldText("lt1") + Lines({"top"}, kThick, "lt1") + Fill(accent, "<shade val='40000'/>"),
                    BoldText("lt1") + Lines({"bottom"}, kThick, "lt1") + Fill("dk1")};
        }
        case dark2: {
            std::string next = accent;
            // Advances the last digit, so "accent1" becomes "accent2" for the heading. Each pair
            // shares one id in kIds and the search finds its first column, so the accent is 1, 3
            // or 5 and the digit stops at 6. The test keeps "dk1" from turning into "dk2".
            if (accent != plain) ++next.back();
            return {text + Fill(accent, pale), Fill(accent, paler), bold,
                    bold + DoubleTop("dk1") + Fill(accent, pale), BoldText("lt1") + Fill(next)};
        }
        case themed1:
            return {text + ThemedLines({"left", "top", "right", "bottom", "insideH", "insideV"}, 1, accent),
                    Fill(accent, "<alpha val='40000'/>"), bold, bold + ThemedLines({"top"}, 2, accent),
                    heading};
        // The one family that sets a background: the fill belongs to the table as a whole, and the
        // bands lay lt1 at 20 percent opacity over it.
        case themed2:
            return {Text("lt1") + ThemedLines({"left", "top", "right", "bottom"}, 1, accent),
                    Fill("lt1", clear),
                    bold,
                    bold + ThemedLines({"top"}, 2, "lt1"),
                    bold + ThemedLines({"bottom"}, 3, "lt1"),
                    "<fillRef idx='3'><schemeClr val='" + accent + "'/></fillRef>"};
    }
    return {};
}

std::string StyleXml(std::string_view id, const Look& look) {
    // Bands and outer columns are each written twice, for rows and columns and for first and last.
    // The pairs refer to the strings of the look without copying them.
    const std::pair<const char*, const std::string&> parts[] = {
        {"tblBg", look.background}, {"wholeTbl", look.whole},        {"band1H", look.bands},
        {"band1V", look.bands},     {"firstCol", look.outerColumns}, {"lastCol", look.outerColumns},
        {"lastRow", look.lastRow},  {"firstRow", look.firstRow}};
    std::string xml = "<tblStyle styleId='" + std::string(id) + "'>";
    // Parts without content are left out, so the plain text style consists of wholeTbl alone.
    for (const auto& [name, content] : parts)
        if (!content.empty()) xml += "<" + std::string(name) + ">" + content + "</" + name + ">";
    return xml + "</tblStyle>";
}

}  // namespace

// Only the first group decides the style; the rest of the id is checked for its characters and
// copied to the result. For an id that starts with {5C22544A the group is in row 4, column 1,
// which gives medium2 with accent1 and the text color dk1.
std::string PredefinedTableStyle(std::string_view styleId) {
    constexpr size_t kLength = 38, kGroupLength = 8;
    // The id comes from a file, and goes into markup.
    const bool isId = styleId.find_first_not_of("{-}0123456789ABCDEFabcdef") == styleId.npos;
    // 38 characters are 32 digits, 4 hyphens and 2 braces. The length must be checked before the
    // group is read, which takes 8 characters after the brace without looking at the size.
    if (styleId.size() != kLength || !isId) return {};
    uint32_t group = 0;
    std::from_chars(styleId.data() + 1, styleId.data() + 1 + kGroupLength, group, 16);
    // Both ids also stand in the first column of the themed rows. They must be handled before the
    // search, which would give them a themed look.
    if (group == kNothingId) return StyleXml(styleId, {.whole = Text("tx1")});
    if (group == kGridId) return StyleXml(styleId, {.whole = Text("tx1") + Grid("tx1")});
    for (size_t family = 0; family < std::size(kIds); ++family) {
        const auto id = std::ranges::find(kIds[family], group);
        if (id == std::end(kIds[family])) continue;
        // The column is the number of the accent, with 0 for none.
        const auto accent = id - std::begin(kIds[family]);
        const std::string plain = family <= light3 ? "tx1" : "dk1";
        return StyleXml(styleId, LookOf(static_cast<Family>(family), plain,
                                        accent == 0 ? plain : "accent" + std::to_string(accent)));
    }
    return {};
}

}  // namespace kx::dml
