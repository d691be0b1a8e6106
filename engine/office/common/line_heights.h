// The heights of lines for readers and writers of office files. Lengths are twips.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/xwp/text/line_spacing.h"

namespace kx {

class CLine;
class CWpDocument;
struct CCharAttr;
struct CParaAttr;
struct CTextChar;
enum class LineRule : uint8_t;

// ---- For writers

// Whether nobody has changed the line spacing since it was read.
bool IsSpacedAsInFile(const CParaAttr& paragraph);
// The paragraph's line spacing in the form of files. A proportional one is in lines of its largest text.
FileLineSpacing GetFileLineSpacing(const CWpDocument& document, const CParaAttr& paragraph,
                                   const CCharAttr& largest, FontScript script);

// ---- Estimates for readers, before the text is laid out

// The height that line spacing adds to a line of this height.
double ImportLineSpacingExtra(LineRule rule, double value, int32_t height);
double ParaImportSpacingExtra(const CWpDocument& document, int32_t paraAttrIndex, int32_t height);
// For the size of the reference character, including the space before and after; at least the height of its
// inline frames.
int32_t ImportLineHeight(const CWpDocument& document, const CLine& line, int32_t paraAttrIndex,
                         const CTextChar& reference);
int32_t MeasureCharWidth(const CWpDocument& document, char16_t code, const CCharAttr& attr);

}  // namespace kx
