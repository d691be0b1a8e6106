// The ends of protected and moved ranges (ECMA-376 17.13.5, 17.13.7), and references to subdocuments
// (17.17.2.4). The model does not know them; a mark writes each again in its place. It has no partner, so it
// stays when the text around it is deleted.
#pragma once

#include <algorithm>
#include <optional>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/parts/empty_element.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::docx {

// Nothing for other elements.
inline std::optional<CTextChar> ReadPlaceMark(DocxModel& model, const ElementEvent& event) {
    constexpr std::string_view kPlaces[] = {
        "permStart",      "permEnd", "moveFromRangeStart", "moveFromRangeEnd", "moveToRangeStart",
        "moveToRangeEnd", "subDoc"};
    if (std::ranges::count(kPlaces, XmlLocalName(event.name)) == 0) return std::nullopt;
    const int32_t id = model.fileMarks.add(
        {.kind = word::FileMark::Kind::markup, .content = EmptyElement(event), .part = event.partName});
    return BookmarkMark(id, kBookmarkStart);
}

}  // namespace kx::docx
