// Reads the shapes, pictures and charts of an XLS file.
//
// The drawing of a sheet is one tree of OfficeArt records. It is divided into MsoDrawing records, with an Obj
// or TxO record after each shape that has one ([MS-XLS] 2.1.7.20.6). Both are collected, and converted to
// drawing objects at the end of the sheet. Content that the workbook does not support (controls, macros,
// links) is copied from the file when it is saved; for the older version, hasSkippedContent is set instead.
#pragma once

#include <map>
#include <vector>

#include "engine/common/memory/heap_allocator.h"
#include "engine/office/xls/drawing_group.h"
#include "engine/office/xls/list_purpose.h"
#include "engine/sheet/shapes/source_drawing.h"

namespace kx {
class GroupTransform;
}

namespace kx::art {
struct COfficeArtShape;
}

namespace kx::xls {

class BiffReader;

class BiffDrawingReader {
public:
    explicit BiffDrawingReader(BiffReader& file) : m_file(file) {}

    // To be called for each MsoDrawingGroup record, and after the last record of the globals.
    void readDrawingGroup();
    void finishGlobals();
    // The workbook's index for each entry of the blip store; -1 for an entry without a picture.
    std::span<const int32_t> pictures() const { return m_pictures; }
    const DrawingGroup& group() const { return *m_group; }

    // To be called for each record of a sheet that is not a cell or a setting, including the BOF of an
    // embedded chart.
    void readSheetRecord(sheet::xlsSheet& sheet);
    // Reads from after the BOF of a chart sheet, or of an embedded chart, to its EOF. Returns the chart's
    // drawing object, which the caller must position; null for a chart that is not supported.
    std::unique_ptr<sheet::xlsShapeBase> readChart(sheet::xlsSheet& sheet);
    // The same, for a chart sheet.
    void readChartSheet(sheet::xlsSheet& sheet);
    // To be called after the sheet's last record.
    void finishSheet(sheet::xlsSheet& sheet);

    // The drawing objects made from the top-level shapes and groups of a sheet, and the ids of these.
    struct ReadDrawing {
        sheet::SourceDrawing objects;
        std::vector<uint32_t> shapeIds;
    };
    // Null for a sheet that has none.
    const ReadDrawing* drawingOf(const sheet::xlsSheet& sheet) const;

private:
    // An Obj record with the records that belong to it.
    struct Object {
        sheet::ObjectType type = sheet::ObjectType::group;
        uint16_t id = 0;
        uint16_t flags = 0;
        ListPurpose list = ListPurpose::control;
        sheet::ShapeText text;
        std::unique_ptr<sheet::xlsShapeBase> chart;
        bool hasShape = false;
        std::optional<sheet::xlsClientAnchor> commentBox;
        std::optional<uint32_t> commentColor;
    };

    // Properties that a shape inherits from the groups around it.
    struct Surroundings {
        const GroupTransform* group = nullptr;
        double centre = 0;                        // of the outermost group, across the sheet
        const sheet::AnchorGrid* grid = nullptr;  // for the anchor of the outermost group
        sheet::Placement placement = sheet::Placement::moveAndSize;
        int32_t groupId = 0;
        bool visible = true;
    };

    void readDrawingBytes();
    void readObject();
    void readOlderObject(sheet::xlsSheet& sheet);
    void readEmbeddedChart(sheet::xlsSheet& sheet);
    void readText();
    void readBackground(sheet::xlsSheet& sheet);

    void addAnchored(sheet::xlsSheet& sheet, const art::COfficeArtShape& shape);
    void addMembers(sheet::xlsSheet& sheet, const art::COfficeArtShape& group, const ShapePose& pose,
                    Surroundings around);
    void addObject(sheet::xlsSheet& sheet, std::unique_ptr<sheet::xlsShapeBase> object);
    std::unique_ptr<sheet::xlsShapeBase> createObject(sheet::xlsSheet& sheet,
                                                      const art::COfficeArtShape& shape);
    Object* objectOf(const art::COfficeArtShape& shape);
    void finishComments(sheet::xlsSheet& sheet);

    BiffReader& m_file;
    std::vector<int32_t> m_pictures;
    std::shared_ptr<DrawingGroup> m_group = std::make_shared<DrawingGroup>();
    HeapVector<uint8_t> m_drawing;            // of the current sheet
    std::multimap<size_t, Object> m_objects;  // by the size of the drawing before them
    bool m_continuesDrawing = false;
    sheet::ShapeAnchor m_olderAnchor;  // of the last object
    int32_t m_groupCount = 0;
    std::map<const sheet::xlsSheet*, ReadDrawing> m_readDrawings;
};

}  // namespace kx::xls
