// The simple types of SpreadsheetML as text.
#pragma once

#include <string>

#include "engine/common/xml/xml_writer.h"
#include "engine/sheet/formula/operand.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::xlsx::writer {

// The shortest that reads back as the same number.
std::string NumberText(double number);
// Our sheets have more columns than those of the format. What lies wholly beyond them is not written.
constexpr bool IsOnSheet(const sheet::xlsCellRange& range) {
    return range.firstCol < sheet::kLargeGridColumns;
}
// "B3", or "B3:C9"; cut to the columns that the format has.
std::string RangeText(sheet::xlsCellRange range);
// How many rows further down a range ends in the file if it was `before` there: what ended below our grid
// still does.
int32_t RowsBelow(const sheet::xlsCellRange& range, std::string_view before);
std::string RangeText(const sheet::xlsCellRange& range, std::string_view before);
std::string CellText(sheet::CellPosition cell);
// ECMA-376 18.18.87 ST_UnsignedShortHex: the hash of a password.
std::string HashText(uint16_t hash);
// ECMA-376 22.9.2.19 ST_Xstring: what XML cannot hold becomes "_x0001_".
std::string EscapedText(std::u16string_view text);
inline std::string EscapedText(const RefString& text) { return EscapedText(text.view()); }

// An attribute that is false unless it says otherwise.
inline void AddFlag(XmlElementNode& element, std::string_view name, bool isSet) {
    if (isSet) element.addAttribute(name, "1");
}
// The same for an attribute whose default is true.
inline void AddUnless(XmlElementNode& element, std::string_view name, bool isSet) {
    if (!isSet) element.addAttribute(name, "0");
}
// Whether a reader would lose some of its blanks unless the element says xml:space="preserve".
bool MustKeepSpaces(std::string_view text);
// A child "t" with the text, its blanks kept.
void AddTextElement(XmlElementNode& parent, const RefString& text);
// A cell that has its value in place: its attribute "t", empty for a number, and the text of its child "v".
struct ValueText {
    std::string_view type;
    std::string content;
};
ValueText ValueTextOf(const sheet::xlsOperand& value);

}  // namespace kx::xlsx::writer
