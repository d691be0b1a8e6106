// Extracting, searching and changing texts, and conversions between numbers and texts.
#include <algorithm>

#include "engine/common/text/code_page.h"
#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/text/locale.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {
namespace {

using Text = std::u16string_view;

// The unit of positions and lengths. A character beyond Latin-1 counts as two bytes, as in East Asian code
// pages.
enum Measure { kUnits, kBytes };

// Measures UTF-16 units, so a surrogate pair counts 2 in units and 4 in bytes, as each of its
// halves lies above 0xFF.
template <Measure kMeasure>
size_t widthOf(char16_t unit) {
    return kMeasure == kBytes && unit > 0xFF ? 2 : 1;
}

template <Measure kMeasure>
int32_t lengthOf(Text text) {
    size_t length = 0;
    for (char16_t unit : text) length += widthOf<kMeasure>(unit);
    return static_cast<int32_t>(length);
}

// How many whole characters fit into that length.
template <Measure kMeasure, typename Iterator>
size_t unitsWithin(Iterator first, Iterator end, size_t length) {
    size_t count = 0;
    // The width is compared before it is subtracted, so the unsigned length cannot wrap. A
    // two-byte character that meets a remaining length of 1 ends the count: in bytes, "€b" gives 0
    // for length 1, 1 for length 2 and 2 for length 3.
    for (; first != end && widthOf<kMeasure>(*first) <= length; ++first, ++count)
        length -= widthOf<kMeasure>(*first);
    return count;
}

// Counts from the front. Right passes reverse iterators to the overload above instead, to count
// from the end.
template <Measure kMeasure>
size_t unitsWithin(Text text, size_t length) {
    return unitsWithin<kMeasure>(text.begin(), text.end(), length);
}

// The same, including a character that the length covers only partly.
template <Measure kMeasure>
size_t unitsReachedBy(Text text, size_t length) {
    // Whatever fits into length - 1 ends before the last byte of the length, so the next character
    // holds that byte. In bytes, "€b" gives 1 for the lengths 1 and 2, and 2 for length 3. The
    // test for 0 keeps length - 1 from wrapping, and the minimum covers a text shorter than the
    // length.
    return length == 0 ? 0 : std::min(unitsWithin<kMeasure>(text, length - 1) + 1, text.size());
}

size_t countAt(FunctionCall& call, size_t index, int32_t fallback = 0) {
    if (call.number(index, fallback) < 0) call.fail(index, CellError::Value);
    return std::max(call.integer(index, fallback), 0);
}

// The offset for a position that counts from 1.
size_t offsetAt(FunctionCall& call, size_t index, int32_t fallback = 0) {
    // The default fallback of 0 is itself below 1, so a position without a usable fallback is an
    // error; Find passes 1 to start at the beginning.
    const int32_t position = call.integer(index, fallback);
    if (position < 1) call.fail(index, CellError::Value);
    return std::max(position, 1) - 1;
}

// ---- Cutting and joining

template <Measure kMeasure>
xlsEvaluator Len(FunctionCall& call) {
    return lengthOf<kMeasure>(call.text(0).view());
}

template <Measure kMeasure>
xlsEvaluator Left(FunctionCall& call) {
    const RefString text = call.text(0);
    // A character that the count covers only by half is left out: LEFTB of "€b" with 1 is an empty
    // text.
    return TextResult(text.view().substr(0, unitsWithin<kMeasure>(text.view(), countAt(call, 1, 1))));
}

template <Measure kMeasure>
xlsEvaluator Right(FunctionCall& call) {
    // Keeps the string alive as long as the view into it is used.
    const RefString held = call.text(0);
    const Text text = held.view();
    return TextResult(
        text.substr(text.size() - unitsWithin<kMeasure>(text.rbegin(), text.rend(), countAt(call, 1, 1))));
}

// Both ends leave out a character that they cut. For MIDB of "€bc" from 2 with length 2, the
// offset is 1, first is 1 and end is the units within 3 bytes, 2, which gives "b".
template <Measure kMeasure>
xlsEvaluator Mid(FunctionCall& call) {
    const RefString text = call.text(0);
    const size_t offset = offsetAt(call, 1);
    const size_t first = unitsReachedBy<kMeasure>(text.view(), offset);
    const size_t end = unitsWithin<kMeasure>(text.view(), offset + countAt(call, 2));
    // The end can lie before the start: MIDB of "€b" from 2 with length 0 has first 1 and end 0.
    // The maximum turns this into an empty text instead of a wrapped length.
    return TextResult(text.view().substr(first, std::max(first, end) - first));
}

// The reverse of Mid: a character that either end cuts is replaced as a whole. REPLACEB of "€bc"
// from 2 with length 1 has first 0 and end 1, so the new text takes the place of "€". For a start
// beyond the text both are the size, and the new text is appended.
template <Measure kMeasure>
xlsEvaluator Replace(FunctionCall& call) {
    xlsStringBuffer text(call.text(0).view());
    const size_t offset = offsetAt(call, 1);
    const size_t first = unitsWithin<kMeasure>(text, offset);
    const size_t end = unitsReachedBy<kMeasure>(text, offset + countAt(call, 2));
    return TextResult(text.replace(first, end - first, call.text(3).view()));
}

xlsEvaluator Concatenate(FunctionCall& call) {
    xlsStringBuffer text;
    for (size_t index = 0; index < call.count(); ++index) text += call.text(index).view();
    return TextResult(text);
}

xlsEvaluator Rept(FunctionCall& call) {
    const RefString text = call.text(0);
    const size_t count = countAt(call, 1);
    // An empty text would pass the length test below with any count, and the loop would then run
    // that often for nothing.
    if (text.isEmpty()) return text;
    if (count * text.view().size() > xlsCell::kMaxTextLength) return CellError::Value;
    xlsStringBuffer repeated;
    for (size_t i = 0; i < count; ++i) repeated += text.view();
    return TextResult(repeated);
}

// ---- Searching

size_t findExactly(Text text, size_t from, Text wanted) { return text.find(wanted, from); }

size_t findPattern(Text text, size_t from, Text pattern) {
    // An empty pattern matches where the search starts, as string_view::find has it for
    // findExactly.
    if (pattern.empty()) return from;
    const std::optional<WildcardMatch> match = findWildcard(text, from, pattern);
    return match ? match->position : text.npos;
}

// Search works on indexes of units; only the start and the result are converted to and from the
// measure. It has to return npos if there is no match.
template <size_t (*Search)(Text, size_t, Text), Measure kMeasure>
xlsEvaluator Find(FunctionCall& call) {
    const RefString wanted = call.text(0);
    const RefString held = call.text(1);
    const Text text = held.view();
    const size_t from = unitsWithin<kMeasure>(text, offsetAt(call, 2, 1));
    // A start at or beyond the end finds nothing, even for an empty wanted text. unitsWithin stops
    // at the size, so from cannot exceed it.
    const size_t found = from < text.size() ? Search(text, from, wanted.view()) : text.npos;
    if (found == text.npos) return CellError::Value;
    // Measures the text before the match: for "b" in "€b", FIND gives 1 + 1 = 2 and FINDB gives 2
    // + 1 = 3.
    return lengthOf<kMeasure>(text.substr(0, found)) + 1;
}

xlsEvaluator Substitute(FunctionCall& call) {
    const RefString held = call.text(0);
    const RefString old = call.text(1);
    const RefString replacement = call.text(2);
    const bool replacesAll = call.count() < 4;
    // The number of matches to leave alone before the one that is replaced: 2 for the third.
    size_t toPass = replacesAll ? 0 : offsetAt(call, 3);
    // An empty text is found at 0 each time and removes nothing from the rest, so the loop below
    // would not advance.
    if (old.isEmpty()) return held;

    xlsStringBuffer result;
    Text rest = held.view();
    // Each round removes the match from the rest, so matches do not overlap and replacements are
    // not searched again. The size test bounds the growth from a long replacement.
    for (size_t at; (at = rest.find(old.view())) != rest.npos && result.size() < xlsCell::kMaxTextLength;) {
        // After the chosen match toPass wraps to the largest size_t, so no later match meets 0.
        // For the second "a" of "aaa" it is 1, 0 and then the largest value, and only the middle
        // one is replaced.
        result.append(rest.substr(0, at)).append((replacesAll || toPass-- == 0 ? replacement : old).view());
        rest.remove_prefix(at + old.view().size());
    }
    return TextResult(result.append(rest));
}

xlsEvaluator Exact(FunctionCall& call) { return call.text(0) == call.text(1); }

// ---- Characters

template <void (*Change)(xlsStringBuffer&)>
xlsEvaluator Changed(FunctionCall& call) {
    xlsStringBuffer text(call.text(0).view());
    Change(text);
    return TextResult(text);
}

// Makes Changed return its argument as text without a change of width, for ASC, JIS, JUNJA and
// DBCS.
void keep(xlsStringBuffer&) {}

// Unicode has control characters there, and the signs of the Western code page, such as "€", elsewhere.
constexpr bool isWindowsCode(int32_t code) { return code >= 0x80 && code < 0xA0; }

xlsEvaluator Char(FunctionCall& call) {
    const int32_t code = call.integer(0);
    if (code < 1 || code > 0xFFFF) return CellError::Value;
    const char byte = static_cast<char>(code);
    // Only codes from 0x80 to 0x9F go through the code page. Others are taken as UTF-16 units, so
    // 65 is "A".
    if (isWindowsCode(code)) return RefString(MultiByteToWide(kCodePageWestern, {&byte, 1}));
    return RefString(static_cast<char16_t>(code));
}

xlsEvaluator Code(FunctionCall& call) {
    const char16_t first = call.text(0).at(0);
    if (first == 0) return CellError::Value;
    if (first <= 0xFF) return int32_t{first};
    const std::string byte = WideToMultiByte(kCodePageWestern, {&first, 1});
    // The cast to uint8_t comes first because char may be signed, and a byte from 0x80 on would
    // become negative.
    const int32_t code = byte.size() == 1 ? static_cast<uint8_t>(byte[0]) : 0;
    // Accepts only the codes that Char sends through the code page. Any other byte gives 0, as
    // would a "?" put in for a character that the page lacks.
    return isWindowsCode(code) ? code : 0;
}

// ---- Numbers

xlsEvaluator Value(FunctionCall& call) {
    const xlsOperand value = call.value(0);
    if (value.isBoolean()) return CellError::Value;
    if (!value.isText() || !call.usesTransitionRules()) return call.number(0);
    xlsString text(value.getText().view());
    const std::optional<double> number = text.parseNumber();
    // The number has to be the whole text: "12abc" leaves a rest and is an error.
    if (!number || !text.atEnd()) return CellError::Value;
    return *number;
}

xlsEvaluator formatted(FunctionCall& call, const xlsOperand& value, Text code) {
    // The code is text of the user: a "/" in a date is not replaced by the locale's separator.
    const std::optional<xlsNumberFormat> format = xlsNumberFormat::parse(code, CodeTextMode::localised);
    xlsFormattedText shown;
    // The same date number means different days in different date systems, so the workbook's own
    // is passed.
    if (!format || !format->formatValue(value, shown, call.workbook().dateSystem)) return CellError::Value;
    const xlsStringBuffer text = shown.withBlanks();
    if (text.size() > xlsCell::kMaxTextLength) return CellError::Value;
    return TextResult(text);
}

xlsEvaluator FormatText(FunctionCall& call) {
    xlsOperand value = call.value(0);
    if (value.isError()) return value;
    const xlsOperand number = call.interpreter().conversions().coerceNumber(value);
    // A text that reads as a number is formatted as one, so "12" with "0.00" gives "12.00".
    // Booleans, and texts that are no numbers, keep their own value.
    if (number.isNumber() && !value.isBoolean()) value = number;
    const RefString code = call.text(1);
    return code.isEmpty() && value.isNumber() ? code : formatted(call, value, code.view());
}

// Formats the number with the decimals of the second argument. In the code, "@" stands for the decimals.
xlsEvaluator withDecimals(FunctionCall& call, xlsStringBuffer code) {
    constexpr int32_t kMostDecimals = 127;
    const double number = call.number(0);
    const int32_t decimals = call.integer(1, xlsLocale::currencyDecimals);
    // Tested before the string of zeros is built, which bounds its size.
    if (decimals > kMostDecimals) return CellError::Value;
    // With 2 decimals "0@" becomes "0.00"; with 0 or fewer the "@" vanishes, so no lone point is
    // left.
    replaceText(code, u"@", decimals > 0 ? u"." + xlsStringBuffer(decimals, '0') : u"");
    // A format code cannot round to the left of the point, so negative decimals are applied to the
    // number first: 1234 with -2 is shown as "1,200".
    return formatted(call, decimals < 0 ? roundToDecimals(number, decimals) : number, code);
}

xlsEvaluator Fixed(FunctionCall& call) { return withDecimals(call, call.boolean(2) ? u"0@" : u"#,##0@"); }
// The second section is for negative numbers and puts them in parentheses: -5 with 2 decimals
// gives "($5.00)". Both sections need their own "@".
xlsEvaluator Dollar(FunctionCall& call) { return withDecimals(call, uR"("$"#,##0@;\("$"#,##0@\))"); }

// The two numbers before "V" are the fewest and the most arguments. A handler reads those up to
// the fewest without a fallback, so lowering that number means changing the handler too. Rows that
// share a number, such as DOLLAR and WON, are names of one function and share its handler.
constexpr xlsFunctionDef kFunctions[] = {
    {"ASC", 214, 1, 1, "V", Changed<keep>},
    {"CHAR", 111, 1, 1, "V", Char},
    {"CLEAN", 162, 1, 1, "V", Changed<removeNonPrintable>},
    {"CODE", 121, 1, 1, "V", Code},
    {"CONCATENATE", 336, 1, kMostArguments, "V", Concatenate},
    {"DOLLAR", 13, 1, 2, "V", Dollar},
    {"EXACT", 117, 2, 2, "V", Exact},
    {"FIND", 124, 2, 3, "V", Find<findExactly, kUnits>},
    {"FINDB", 205, 2, 3, "V", Find<findExactly, kBytes>},
    {"FIXED", 14, 1, 3, "V", Fixed},
    {"JIS", 215, 1, 1, "V", Changed<keep>},
    {"JUNJA", 215, 1, 1, "V", Changed<keep>},
    {"DBCS", 215, 1, 1, "V", Changed<keep>},
    {"LEFT", 115, 1, 2, "V", Left<kUnits>},
    {"LEFTB", 208, 1, 2, "V", Left<kBytes>},
    {"LEN", 32, 1, 1, "V", Len<kUnits>},
    {"LENB", 211, 1, 1, "V", Len<kBytes>},
    {"LOWER", 112, 1, 1, "V", Changed<toLower>},
    {"MID", 31, 3, 3, "V", Mid<kUnits>},
    {"MIDB", 210, 3, 3, "V", Mid<kBytes>},
    {"PROPER", 114, 1, 1, "V", Changed<properCase>},
    {"REPLACE", 119, 4, 4, "V", Replace<kUnits>},
    {"REPLACEB", 207, 4, 4, "V", Replace<kBytes>},
    {"REPT", 30, 2, 2, "V", Rept},
    {"RIGHT", 116, 1, 2, "V", Right<kUnits>},
    {"RIGHTB", 209, 1, 2, "V", Right<kBytes>},
    {"SEARCH", 82, 2, 3, "V", Find<findPattern, kUnits>},
    {"SEARCHB", 206, 2, 3, "V", Find<findPattern, kBytes>},
    {"SUBSTITUTE", 120, 3, 4, "V", Substitute},
    {"TEXT", 48, 2, 2, "V", FormatText},
    {"TRIM", 118, 1, 1, "V", Changed<trimSpaces>},
    {"UPPER", 113, 1, 1, "V", Changed<toUpper>},
    {"USDOLLAR", 204, 1, 2, "V", Dollar},
    {"VALUE", 33, 1, 1, "V", Value},
    {"WON", 13, 1, 2, "V", Dollar},
};

}  // namespace

// The array has static storage, so the result stays valid even if it only refers to the rows.
FunctionTable TextFunctions() { return kFunctions; }

}  // namespace kx::sheet
