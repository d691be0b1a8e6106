// The numbering part, with the formats of a note's lists. Lines refer to a list by its position there, from
// 1.
#pragma once

#include "engine/note/format/element.h"

namespace kx {
class CNumberingTable;
}

namespace kx::note {

class StyleTables;

void buildNumbering(Element root, const StyleTables& styles, CNumberingTable& table);
void writeNumberingPart(XmlElementNode& root, const CNumberingTable& table);

}  // namespace kx::note
