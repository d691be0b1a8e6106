/*
 * Builds frames for tables and cells, gives a table its lines, margins and shading, and finds a
 * table or the text around it. Table and cell frames come from one helper that sets id, page and
 * content, and the caller becomes their owner. A grid is filled row by row into a table that
 * already has its frame. Lines and margins are set from the first part onwards, so a table divided
 * over pages is formatted as one.
 */
#include "engine/xwp/table/table_build.h"

#include <algorithm>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {

static std::unique_ptr<CFrame> NewFrame(CWpDocument& document, FrameType type, CPage* page) {
    auto frame = std::make_unique<CFrame>(type);
    giveNewId(document, *frame);
    frame->m_pPage = page;
    frame->m_nPageNum = page ? page->m_nPageNumber : 0;
    frame->createContent();
    return frame;
}

std::unique_ptr<CFrame> createTableFrame(CWpDocument& document, CPage* page) {
    std::unique_ptr<CFrame> frame = NewFrame(document, FrameType::table, page);
    frame->getTable()->m_nId = document.newTableId();
    return frame;
}

std::unique_ptr<CFrame> createTableFrame(CWpDocument& document, CPage* page, VxRect rect, int32_t rows,
                                         int32_t columns) {
    // Moves the rectangle right and down just as far as it sticks out, keeping its size: a left
    // edge of -30 moves it by 30, one of 40 by 0.
    rect.offset(WrapSub(0, std::min(rect.left, 0)), WrapSub(0, std::min(rect.top, 0)));
    if (rows < 1 || columns < 1) return nullptr;
    // With less than one unit for each row or column, cells would be rounded down to nothing: a
    // width of 5 for 6 columns gives null.
    if (WrapSub(rect.bottom, rect.top) < rows || WrapSub(rect.right, rect.left) < columns) return nullptr;
    std::unique_ptr<CFrame> frame = createTableFrame(document, page);
    frame->setRect(buildTableGrid(document, *frame->getTable(), rect, rows, columns));
    return frame;
}

VxRect buildTableGrid(CWpDocument& document, CTable& table, const VxRect& rect, int32_t rows,
                      int32_t columns) {
    // The division drops the remainder: a width of 100 for 3 columns gives cells of 33 and a grid
    // of 99. The rectangle returned is therefore computed from the cells.
    const int32_t height = DivOrZero(WrapSub(rect.bottom, rect.top), rows);
    const int32_t width = DivOrZero(WrapSub(rect.right, rect.left), columns);
    for (int32_t r = 0; r < rows && columns > 0; ++r) {
        CTableRow* row = table.append(std::make_unique<CTableRow>(columns));
        VxRect place{rect.left, rect.top, rect.left + width, rect.top + height};
        place.offset(0, r * height);
        for (CTableCell& cell : *row) {
            cell.createFrame(document, table.getPage(), place);
            cell.m_nMinHeight = height;
            place.offset(width, 0);
        }
    }
    return {rect.left, rect.top, rect.left + columns * width, rect.top + rows * height};
}

std::unique_ptr<CFrame> createCellFrame(CWpDocument& document, CPage* page, const VxRect& rect) {
    std::unique_ptr<CFrame> frame = NewFrame(document, FrameType::cell, page);
    frame->m_rcFrame = rect;
    frame->m_rcTextInset = kDefaultCellMargins;
    return frame;
}

// ---- Formats

void applyFormatToTable(CTable& table, const TableLines& lines) {
    const CTable* first = &GetFirstTablePart(table);
    for (const CTable *part = first, *next; part; part = next) {
        // Fetched before the cells are visited, as its absence tells that this part has the lower
        // edge of the table. Of three parts, the first gets the upper line and the last the lower
        // one; edges at a page break get the inner horizontal line.
        next = GetNextTablePart(*part);
        const VxRect& outer = part->getRect();
        for (CTableCell* cell : part->getCells()) {
            CCellBorders& borders = cell->m_Borders;
            borders.left = cell->getLeft() == outer.left ? lines.left : lines.insideVertical;
            borders.right = cell->getRight() == outer.right ? lines.right : lines.insideVertical;
            borders.top = part == first && cell->getTop() == outer.top ? lines.top : lines.insideHorizontal;
            borders.bottom =
                !next && cell->getBottom() == outer.bottom ? lines.bottom : lines.insideHorizontal;
        }
    }
}

void setCellMargins(CTable& table, const FrameInsets& margins) {
    for (const CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part)) {
        for (CFrame* cell : part->getCellFrames()) cell->m_rcTextInset = margins;
    }
}

void setCellShading(CFrame& cell, uint32_t color) {
    constexpr uint32_t kTransparent = 0xFFFFFFFE;
    if (color == kNoColor || color == kTransparent) {
        // The shape stays and just its fill is switched off, so a later colour finds it with its
        // outline settings.
        if (cell.m_pShapeAttr) cell.m_pShapeAttr->m_Fill.kind = FillKind::none;
        return;
    }
    if (!cell.m_pShapeAttr) {
        cell.m_pShapeAttr = std::make_unique<CPresetShape>(CPresetShape::kRectangle);
        CStrokeAttr& outline = cell.m_pShapeAttr->m_Stroke;  // the table draws the cell's borders
        outline.style = {};
        outline.kind = 0;
    }
    CFillAttr& fill = cell.m_pShapeAttr->m_Fill;
    fill.kind = FillKind::solid;
    fill.color = fill.backColor = color;
}

uint32_t getCellShading(const CFrame& cell) {
    const bool isFilled = cell.m_pShapeAttr && cell.m_pShapeAttr->m_Fill.isVisible();
    return isFilled ? cell.m_pShapeAttr->m_Fill.color : kNoColor;
}

// ---- Finding

// Tables in cells are anchored in their text, so these, too, are in the document's list of frames.
static CFrame* FindTable(const CFrameList& frames, int32_t tableId) {
    for (CFrame& frame : frames) {
        CTable* table = frame.getTable();
        // The id may match a later part first, so the walk back makes the result the same
        // whichever part is met.
        if (table && table->getId() == tableId) return &GetFirstTablePart(*table).getFrame();
        if (CFrame* member = frame.getChildren() ? FindTable(*frame.getChildren(), tableId) : nullptr) {
            return member;
        }
    }
    return nullptr;
}

// The document's own frames win over those of the masters if both hold the id.
CFrame* findTableById(const CWpDocument& document, int32_t tableId) {
    CFrame* found = FindTable(document.m_Frames, tableId);
    return found ? found : FindTable(document.m_MasterFrames, tableId);
}

CFrame* findEnclosingTextFrame(const CTable& table) {
    constexpr int kMaxNesting = 100;  // in a damaged file a table may be anchored in itself
    const CFrame* frame = &table.getFrame();
    // Climbs from the table to its anchor line and the frame of that line; if this is a cell, it
    // goes on from the cell's table. A table in a cell of a table in a text frame takes two
    // rounds. Without an anchor line the result is null.
    for (int depth = 0; frame && frame->m_pAnchorLine && depth < kMaxNesting; ++depth) {
        CFrame* holder = frame->m_pAnchorLine->getFrame();
        if (!holder || !holder->m_pCell) return holder;
        frame = holder->m_pCell->getTableFrame();
    }
    return nullptr;
}

}  // namespace kx
