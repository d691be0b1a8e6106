// What a part of the text has at one of its characters. The modifiers of a paragraph have the index of its
// style before them.
#pragma once

#include "engine/office/doc/writer/part_text.h"

namespace kx::doc {

// Also true for the marks that end cells, pages and columns.
bool IsParagraphMark(char16_t code);
// Whether the paragraph has text that is seen in front of the character.
bool HasTextBefore(std::u16string_view text, Cp end);
// Whether a character tells a field what to do.
bool IsInInstruction(std::u16string_view text, Cp cp);

const PartText::Run& RunAt(const std::vector<PartText::Run>& runs, Cp cp);
Grpprl ChpxAt(const PartText& part, Cp cp);
// The ShapeNumber of a shape's sign.
uint32_t ShapeAt(const PartText& part, Cp cp);
// Empty within a paragraph.
Grpprl PapxAt(const PartText& part, Cp cp);
uint16_t StyleAt(const PartText& part, Cp cp);

// ---- Of a paragraph

bool HasModifier(Grpprl papx, SprmCode code);
// False within a paragraph.
bool EndsRow(Grpprl papx);
// Whether it is a row, or in a table that floats.
bool IsPlaced(Grpprl papx);
bool HaveSameList(Grpprl a, Grpprl b);
// Rows that stand elsewhere are those of another table.
bool HaveSamePlace(Grpprl a, Grpprl b);

}  // namespace kx::doc
