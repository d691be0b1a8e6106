// What a save as XLS takes over from the XLS file that the workbook came from: the records and streams that
// the workbook has no place for, with today's cells in them.
#pragma once

#include <map>
#include <memory>
#include <set>

#include "engine/office/art/art_reader.h"
#include "engine/office/storage/workbook_storage.h"
#include "engine/office/xls/xls_reader.h"
#include "engine/office/xls_writer/source/kept_shapes.h"
#include "engine/sheet/style/saved_number_formats.h"

namespace kx::xls {

class SourceBook {
public:
    // Null for a workbook that came from elsewhere, or from the older version of the format. Its formulas
    // keep the numbers that the file has for sheets and names.
    static std::unique_ptr<SourceBook> of(sheet::xlsWorkbook& workbook, LinkWriter& links);

    // Something was too damaged to be taken over: the file must not be overwritten.
    bool hasLoss() const { return m_hasLoss; }

    const KeptRecords& globals() const { return m_globals; }
    // Empty for a sheet that the file does not have.
    const KeptRecords& recordsOf(const sheet::xlsSheet& sheet) const;
    // Of a cell that still has its result; null for another.
    const UnreadFormula* unreadFormulaAt(const sheet::xlsSheet& sheet, sheet::CellPosition cell) const;
    // The records of a chart sheet behind its BOF; none where its chart has changed.
    const std::vector<RawRecord>& chartSheetOf(const sheet::xlsSheet& sheet) const;

    // ---- Drawings

    // Null for a sheet without one in the file.
    SourceShapes* shapesOf(const sheet::xlsSheet& sheet);
    // These objects of the sheet, or the shapes of the file in their place.
    std::vector<DrawnItem> arrangeShapes(const sheet::xlsSheet& sheet,
                                         std::span<const sheet::xlsShapeBase* const> objects);
    // Whether the file's own form of it is saved.
    bool keeps(const sheet::xlsShapeBase& object) const { return m_keptObjects.contains(&object); }
    // The box of a comment whose text nobody has changed; null for another.
    SourceShape* boxOf(const sheet::xlsSheet& sheet, const sheet::CellCommentRecord& comment);
    // The pictures of all drawings, and who has which shape ids.
    const std::vector<art::CBlipEntry>& pictures() const { return m_drawingGroup.blips; }
    std::vector<art::COfficeArtReader::IdCluster> idClusters() const;

    // With the other streams of the file.
    WorkbookStorage openStorage() const;

    // ---- What the kept records need of the formats

    // Whether the file's extensions of its cell formats belong to these.
    bool hasFormatExtensions() const { return m_hasFormatExtensions; }
    const std::set<sheet::XFIndex>& namedFormats() const { return m_namedFormats; }
    const std::set<sheet::ColorValue>& colors() const { return m_colors; }
    const sheet::SavedNumberFormats::Codes& numberFormats() const { return m_numberFormats; }

private:
    struct Sheet {
        const sheet::SourceSheet* source;
        KeptRecords records;
        SourceShapes shapes;
        std::vector<RawRecord> chart;
        std::map<sheet::CellPosition, UnreadFormula> formulas;  // by where they are today
    };

    SourceBook(BiffReader& file, LinkWriter& links);
    bool staysDespiteDamage();
    void readGlobals(LinkWriter& links);
    void readNumberFormat(ByteReader data);
    void readDrawingGroup();
    void readSheet(size_t index, const SourceFormulas& formulas);
    void readFormulas(Sheet& sheet, const SourceFormulas& formulas);
    void readShapes(Sheet& sheet, const SourceFormulas& formulas);
    void readChartSheet(Sheet& sheet, const SourceFormulas& formulas);
    const Sheet* find(const sheet::xlsSheet& sheet) const;
    std::vector<uint8_t> sheetIdsToday(ByteReader before) const;

    BiffReader& m_file;
    KeptRecords m_globals;
    std::map<const sheet::xlsSheet*, Sheet> m_sheets;
    HeapVector<uint8_t> m_drawingGroupBytes;
    art::COfficeArtReader m_drawingGroup;
    std::set<const sheet::xlsShapeBase*> m_keptObjects;
    std::set<sheet::XFIndex> m_namedFormats;
    std::set<sheet::ColorValue> m_colors;
    sheet::SavedNumberFormats::Codes m_numberFormats;
    bool m_hasFormatExtensions = false;
    bool m_hasLoss = false;
};

}  // namespace kx::xls
