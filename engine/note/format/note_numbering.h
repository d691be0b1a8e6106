// The numbering part, with the formats of a note's lists. Lines refer to a list by its position there, from
// 1.
#pragma once

#include <functional>

#include "engine/note/format/element.h"
#include "engine/xwp/drawing/image_pool.h"

namespace kx {
class CNumberingTable;
}

namespace kx::note {

class StyleTables;

// Bullets may be pictures, which the part refers to by the ids of relationships.
void buildNumbering(Element root, const StyleTables& styles,
                    const std::function<PooledImage(std::string_view id)>& pictureOf, CNumberingTable& table);
void writeNumberingPart(XmlElementNode& root, const CNumberingTable& table,
                        const std::function<std::string(CPictureData&)>& idOf);

}  // namespace kx::note
