// Colours, borders, shading and alignments as a note writes them, in both directions.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/note/format/element.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/table/borders.h"

namespace kx::note {

// ---- Colours: 0x00BBGGRR in the model, RRGGBB or a name in the file

// "auto" is black, and an invalid colour white.
uint32_t ParseColourValue(std::string_view text);
XmlElementNode& AddColour(XmlElementNode& element, std::string_view attribute, uint32_t colour);

// ---- Borders. Lengths are twips.

CBorderLine ReadBorder(Element border);
int32_t ReadBorderSpace(Element border);
void WriteBorderElement(XmlElementNode& parent, std::string_view name, const CBorderLine& line,
                        int32_t space = 0);
// A thin black line: the default for each side of a cell.
constexpr CBorderLine kDefaultBorder{.width = 4};
constexpr bool IsDefaultBorder(const CBorderLine& line) { return line == kDefaultBorder; }

// ---- Shading, of a tv:shd

ParaShading paraShading(Element shading);
// The one colour behind a run.
uint32_t runShadingColour(Element shading);
void WriteShading(XmlElementNode& parent, const ParaShading& shading);

// ---- Alignment. In right-to-left text "left" and "right" are swapped.

std::optional<ParaAlign> ReadJustification(Element justification, bool isRightToLeft);
void WriteJustification(XmlElementNode& parent, ParaAlign align, bool isRightToLeft);

}  // namespace kx::note
