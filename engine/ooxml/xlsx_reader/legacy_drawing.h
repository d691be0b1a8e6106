// The VML drawing of a sheet, which has the boxes of its comments and its form controls.
#pragma once

#include <map>

#include "engine/ooxml/package/vml_shape.h"
#include "engine/sheet/layout/anchor.h"

namespace kx::sheet {
struct CellCommentRecord;
}

namespace kx::xlsx {

// From an offset in twips into a row or column, as both kinds of drawing have it.
struct AnchorMarker {
    sheet::CellPosition cell;
    VxPoint offset;
};
sheet::xlsClientAnchor AnchorBetween(const sheet::xlsSheet& sheet, const AnchorMarker& from,
                                     const AnchorMarker& to);
sheet::xlsClientAnchor AnchorOf(const sheet::xlsSheet& sheet, const VmlShapeReader& shape);

// Gives the comments that the sheet has their boxes.
class LegacyDrawingReader : public ElementHandler {
public:
    explicit LegacyDrawingReader(sheet::xlsSheet& sheet);

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    struct Box {
        VmlShapeReader place{""};
        std::optional<uint32_t> color;
        sheet::CellPosition cell{-1, -1};
        bool isVisible = false;
    };

    const sheet::xlsSheet& m_sheet;
    std::map<sheet::CellPosition, sheet::CellCommentRecord*> m_comments;
    Box m_box;
};

}  // namespace kx::xlsx
