/*
 * Translates the words for alignment and number formats into the values of the model by looking
 * them up in constant tables. The two lookups treat an unlisted name differently: an alignment
 * stays empty, while a number format gets a fallback.
 */
#include "engine/ooxml/docx_reader/parts/values.h"

namespace kx::docx {

namespace {

// clang-format off
constexpr Named<ParaAlign> kJustifications[] = {
    {"left", ParaAlign::left}, {"start", ParaAlign::left}, {"right", ParaAlign::right}, {"end", ParaAlign::right},
    {"center", ParaAlign::center}, {"both", ParaAlign::justify}, {"distribute", ParaAlign::distribute},
    {"lowKashida", ParaAlign::justify}, {"mediumKashida", ParaAlign::justify}, {"highKashida", ParaAlign::justify},
    {"thaiDistribute", ParaAlign::justify}};

// Several names share one format, so the original name cannot be recovered from the result:
// "ganada" and "koreanLegal" both give hangulSyllable. "bullet" and "none" must be listed, or they
// would turn into decimal numbers.
constexpr Named<NumberFormat> kNumberFormats[] = {
    {"upperRoman", NumberFormat::upperRoman}, {"lowerRoman", NumberFormat::lowerRoman},
    {"upperLetter", NumberFormat::upperLetter}, {"lowerLetter", NumberFormat::lowerLetter},
    {"ganada", NumberFormat::hangulSyllable}, {"koreanDigital", NumberFormat::hangulSyllable},
    {"koreanDigital2", NumberFormat::hangulSyllable}, {"koreanLegal", NumberFormat::hangulSyllable},
    {"decimalEnclosedCircle", NumberFormat::circled}, {"chosung", NumberFormat::hangulConsonant},
    {"chineseCounting", NumberFormat::ideograph}, {"chineseCountingThousand", NumberFormat::ideograph},
    {"japaneseCounting", NumberFormat::ideograph}, {"taiwaneseCounting", NumberFormat::ideograph},
    {"taiwaneseCountingThousand", NumberFormat::ideograph}, {"ideographDigital", NumberFormat::ideograph},
    {"ideographTraditional", NumberFormat::heavenlyStem}, {"aiueo", NumberFormat::katakana},
    {"aiueoFullWidth", NumberFormat::katakana}, {"decimalFullWidth", NumberFormat::wideDigits},
    {"decimalFullWidth2", NumberFormat::wideDigits}, {"russianUpper", NumberFormat::upperCyrillic},
    {"russianLower", NumberFormat::lowerCyrillic}, {"numberInDash", NumberFormat::inDashes},
    {"decimalZero", NumberFormat::twoDigits}, {"ordinal", NumberFormat::ordinal},
    {"cardinalText", NumberFormat::cardinalWords}, {"ordinalText", NumberFormat::ordinalWords},
    {"bullet", NumberFormat::bullet}, {"none", NumberFormat::none}};
// clang-format on

}  // namespace

// An empty result for an unlisted word lets Overlay keep the alignment of the weaker level.
std::optional<ParaAlign> ReadJustification(const AttributeReader& attributes) {
    return attributes.choice("w:val", kJustifications);
}

// "decimal" has no entry of its own and gets its value from the fallback, just like an unknown
// name.
NumberFormat DocxNumberFormatCode(std::string_view name) {
    return ValueOfName(kNumberFormats, name).value_or(NumberFormat::decimal);
}

}  // namespace kx::docx
