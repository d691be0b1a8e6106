// The one place through which shapes, pictures and charts of an XLS file pass.
//
// The drawing of a sheet is one tree of OfficeArt records, cut into MsoDrawing records wherever an Obj or TxO
// record says more of the shape before it ([MS-XLS] 2.1.7.20.6). Both are gathered, and become drawing
// objects when the sheet ends. What the workbook cannot hold (controls, macros, links) stays in the file, and
// a save takes it from there; of the older version it sets hasSkippedContent.
#pragma once

#include <map>
#include <vector>

#include "engine/common/memory/heap_allocator.h"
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

    // Each MsoDrawingGroup record, and behind the last record of the globals.
    void readDrawingGroup();
    void finishGlobals();
    // The workbook's index for each entry of the blip store; -1 for one that holds no picture.
    std::span<const int32_t> pictures() const { return m_pictures; }

    // Gets each record of a sheet that is no cell and no setting, the BOF of an embedded chart included.
    void readSheetRecord(sheet::xlsSheet& sheet);
    // From behind the BOF of a chart sheet, or of an embedded chart, to its EOF. Gives the chart's drawing
    // object, which the caller places; null for one that is passed over.
    std::unique_ptr<sheet::xlsShapeBase> readChart(sheet::xlsSheet& sheet);
    // The same, for a chart sheet.
    void readChartSheet(sheet::xlsSheet& sheet);
    // Behind the sheet's last record.
    void finishSheet(sheet::xlsSheet& sheet);

    // What the outermost shapes and groups of a sheet have become, and their ids.
    struct ReadDrawing {
        sheet::SourceDrawing objects;
        std::vector<uint32_t> shapeIds;
    };
    // Null for a sheet that has none.
    const ReadDrawing* drawingOf(const sheet::xlsSheet& sheet) const;

private:
    // An Obj record with those that follow it.
    struct Object {
        sheet::ObjectType type = sheet::ObjectType::group;
        uint16_t id = 0;
        uint16_t flags = 0;
        sheet::ShapeText text;
        std::unique_ptr<sheet::xlsShapeBase> chart;
        bool hasShape = false;
        std::optional<sheet::xlsClientAnchor> commentBox;
    };

    // What a shape has from the groups around it.
    struct Surroundings {
        const GroupTransform* group = nullptr;
        const sheet::AnchorGrid* grid = nullptr;  // that the outermost is measured by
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
    HeapVector<uint8_t> m_drawing;            // of the globals, then of the sheet that is being read
    std::multimap<size_t, Object> m_objects;  // by how much of the drawing came before
    bool m_continuesDrawing = false;
    sheet::ShapeAnchor m_olderAnchor;  // of the last object
    int32_t m_groupCount = 0;
    std::map<const sheet::xlsSheet*, ReadDrawing> m_readDrawings;
};

}  // namespace kx::xls
