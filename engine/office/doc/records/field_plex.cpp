/*
 * Finds the code for an instruction's first word, and turns a plex of single marks back into whole
 * fields. The plex is a flat list, so a stack of open fields pairs an end with the latest begin
 * still waiting for one. Nested fields therefore reach the caller's map before the field around
 * them.
 */
#include "engine/office/doc/records/field_plex.h"

#include <algorithm>

#include "engine/common/text/wide_text.h"

namespace kx::doc {

FieldCode FieldCodeOf(std::string_view instruction) {
    constexpr uint8_t kExpression = 34, kAddIn = 81;
    // clang-format off
    constexpr std::pair<std::string_view, uint8_t> kCodes[] = {
        {"REF", 3}, {"XE", fltXe}, {"FTNREF", 5}, {"SET", 6}, {"IF", 7}, {"INDEX", 8}, {"TC", fltTc}, {"STYLEREF", 10},
        {"RD", fltRd}, {"SEQ", 12}, {"TOC", fltToc}, {"INFO", 14}, {"TITLE", 15}, {"SUBJECT", 16}, {"AUTHOR", 17},
        {"KEYWORDS", 18}, {"COMMENTS", 19}, {"LASTSAVEDBY", 20}, {"CREATEDATE", 21}, {"SAVEDATE", 22},
        {"PRINTDATE", 23}, {"REVNUM", 24}, {"EDITTIME", 25}, {"NUMPAGES", fltNumPages}, {"NUMWORDS", 27},
        {"NUMCHARS", 28}, {"FILENAME", 29}, {"TEMPLATE", 30}, {"DATE", 31}, {"TIME", 32}, {"PAGE", fltPage},
        {"QUOTE", 35}, {"INCLUDE", 36}, {"PAGEREF", 37}, {"ASK", 38}, {"FILLIN", 39}, {"DATA", 40}, {"NEXT", 41},
        {"NEXTIF", 42}, {"SKIPIF", 43}, {"MERGEREC", 44}, {"DDE", 45}, {"DDEAUTO", 46}, {"GLOSSARY", 47},
        {"PRINT", 48}, {"EQ", fltEq}, {"GOTOBUTTON", 50}, {"MACROBUTTON", fltMacroButton}, {"AUTONUMOUT", 52},
        {"AUTONUMLGL", 53}, {"AUTONUM", 54}, {"IMPORT", 55}, {"LINK", fltLink}, {"SYMBOL", 57}, {"EMBED", fltEmbed},
        {"MERGEFIELD", 59}, {"USERNAME", 60}, {"USERINITIALS", 61}, {"USERADDRESS", 62}, {"BARCODE", 63},
        {"DOCVARIABLE", 64}, {"SECTION", 65}, {"SECTIONPAGES", 66}, {"INCLUDEPICTURE", fltIncludePicture},
        {"INCLUDETEXT", 68}, {"FILESIZE", 69}, {"FORMTEXT", fltFormText}, {"FORMCHECKBOX", fltFormCheckBox},
        {"NOTEREF", 72}, {"TOA", 73}, {"TA", fltTa}, {"MERGESEQ", 75}, {"PRIVATE", 77}, {"DATABASE", 78},
        {"AUTOTEXT", 79}, {"COMPARE", 80}, {"ADDIN", kAddIn}, {"FORMDROPDOWN", fltFormDropDown}, {"ADVANCE", 84},
        {"DOCPROPERTY", 85}, {"CONTROL", fltControl}, {"HYPERLINK", fltHyperlink}, {"AUTOTEXTLIST", 89},
        {"LISTNUM", 90}, {"HTMLCONTROL", 91}, {"BIDIOUTLINE", 92}, {"ADDRESSBLOCK", 93}, {"GREETINGLINE", 94},
        {"SHAPE", fltShape}};
    // clang-format on
    instruction.remove_prefix(std::min(instruction.find_first_not_of(' '), instruction.size()));
    // A formula needs no space after its sign: "=1+2" must be caught before the name is cut.
    if (instruction.starts_with('=')) return static_cast<FieldCode>(kExpression);
    // A switch or quote may follow the name directly. An empty instruction gives an empty name,
    // which matches no row.
    const std::string_view name = instruction.substr(0, instruction.find_first_of(" \\\""));
    const auto found = std::ranges::find_if(
        kCodes, [&](std::string_view known) { return StrCaseCmp(known, name) == 0; },
        &std::pair<std::string_view, uint8_t>::first);
    return static_cast<FieldCode>(found == std::end(kCodes) ? kAddIn : found->second);
}

void ReadFieldPlex(ByteReader bytes, CpRange part, std::map<Cp, FieldRecord>& fields) {
    constexpr size_t kFldSize = 2;
    constexpr uint8_t kCharacterBits = 0x1F;

    const Plex plex(bytes, kFldSize);
    std::vector<FieldRecord> open;
    // Positions count from the start of the part. In a part from 100 to 150, a mark at 7 becomes
    // 107, and one at 50 ends the loop.
    for (size_t index = 0; index < plex.count() && plex.position(index) < part.end - part.start; ++index) {
        const Cp cp = part.start + plex.position(index);
        ByteReader fld = plex.entry(index);
        const char16_t mark = fld.u8() & kCharacterBits;
        if (mark == chFieldBegin) open.push_back({fld.u8(), cp});
        // Skips marks outside any field, and the begin mark just pushed. Past this line cp is at
        // least 1, so a separator of 0 can mean "not set yet".
        if (open.empty() || cp <= open.back().begin) continue;
        FieldRecord& field = open.back();
        // The field's first mark after its begin counts, even the end. Marks at 10, 15 and 20 give
        // separator 15; 10 and 20 alone give 20.
        if (field.separator == 0 || field.separator > cp) field.separator = cp;
        if (mark != chFieldEnd) continue;
        field.end = cp;
        fields.emplace(field.begin, field);
        open.pop_back();
    }
}

}  // namespace kx::doc
