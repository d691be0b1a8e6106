// Line spacing between the office formats and the word processor's model. A document's "single" line is as
// high as its font wants it, while the model counts percent of the font's size: a table of typefaces bridges
// the two, whether or not the device has the font. Lengths are twips.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx {

class CLine;
class CWpDocument;
struct CCharAttr;
struct CParaAttr;
struct CTextChar;
enum class LineRule : uint8_t;

// Files count proportional spacing in 240ths of a line.
constexpr int32_t kSingleLineSpacing = 240;

// The classes that stand for typefaces which the table lacks.
constexpr int32_t kLatinFontClass = 49;
constexpr int32_t kFarFontClass = 90;

// Which of a character attribute's two fonts is meant.
enum class FontScript : uint8_t { latin, eastAsian };

// The class of a typeface, by its exact name.
int32_t FontNameToNumber(std::u16string_view faceName, int32_t otherwise);
// The height of a single line in a class, in percent of the font's size.
double FontLineHeightPercent(int32_t number);
// Both steps, for the font of a character attribute.
double NaturalLineHeightPercent(const CWpDocument& document, const CCharAttr& attr, FontScript script);

// For writers: the paragraph's lineValue, which is in percent, as 240ths of a line in this font.
int32_t LineSpacingIn240ths(const CWpDocument& document, const CParaAttr& paragraph, int32_t charAttrIndex,
                            FontScript script);

// ---- Estimates for readers, of text that is not composed yet

// What line spacing adds to a line of this height.
double ImportLineSpacingExtra(LineRule rule, double value, int32_t height);
double ParaImportSpacingExtra(const CWpDocument& document, int32_t paraAttrIndex, int32_t height);
// In the size of the reference character, with the space before and after; at least that of its inline
// frames.
int32_t ImportLineHeight(const CWpDocument& document, const CLine& line, int32_t paraAttrIndex,
                         const CTextChar& reference);
int32_t MeasureCharWidth(const CWpDocument& document, char16_t code, const CCharAttr& attr);

}  // namespace kx
