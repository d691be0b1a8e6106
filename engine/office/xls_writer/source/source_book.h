// The content that is copied from the workbook's original XLS file when it is saved as XLS: the records and
// streams that the workbook does not support, with updated cell references.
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
    // Null for a workbook from another source, or from the older version of the format. Formulas keep the
    // numbers of sheets and names in the file.
    static std::unique_ptr<SourceBook> of(sheet::xlsWorkbook& workbook, LinkWriter& links);

    // Something was too damaged to be copied: the file must not be overwritten.
    bool hasLoss() const { return m_hasLoss; }

    const KeptRecords& globals() const { return m_globals; }
    // Empty for a sheet that the file does not have.
    const KeptRecords& recordsOf(const sheet::xlsSheet& sheet) const;
    // The unread formula of a cell that still has its result; null for other cells.
    const UnreadFormula* unreadFormulaAt(const sheet::xlsSheet& sheet, sheet::CellPosition cell) const;
    // The records of a chart sheet after its BOF; empty if its chart has changed.
    const std::vector<RawRecord>& chartSheetOf(const sheet::xlsSheet& sheet) const;

    // ---- Drawings

    // Null for a sheet without one in the file.
    SourceShapes* shapesOf(const sheet::xlsSheet& sheet);
    // Returns these objects of the sheet, or the shapes of the file instead of unchanged ones.
    std::vector<DrawnItem> arrangeShapes(const sheet::xlsSheet& sheet,
                                         std::span<const sheet::xlsShapeBase* const> objects);
    // Whether the original shape is saved for this object.
    bool keeps(const sheet::xlsShapeBase& object) const { return m_keptObjects.contains(&object); }
    // The box of a comment whose text has not changed; null for others.
    SourceShape* boxOf(const sheet::xlsSheet& sheet, const sheet::CellCommentRecord& comment);
    // The pictures of all drawings, and the allocation of shape ids.
    const DrawingGroup& pictures() const { return m_file.drawings.group(); }
    std::vector<art::COfficeArtReader::IdCluster> idClusters() const;

    // A copy of the compound file with its other streams.
    WorkbookStorage openStorage() const;

    // ---- Formats used by the kept records

    // Whether the file has valid extensions of its cell formats.
    bool hasFormatExtensions() const { return m_hasFormatExtensions; }
    const std::set<sheet::XFIndex>& namedFormats() const { return m_namedFormats; }
    const std::set<sheet::ColorValue>& colors() const { return m_colors; }
    const sheet::SavedNumberFormats::Codes& numberFormats() const { return m_numberFormats; }

private:
    struct Sheet {
        const sheet::SourceSheet* source;  // null for a new sheet, to which cells of another were moved
        KeptRecords records;
        SourceShapes shapes;
        std::vector<RawRecord> chart;
        std::map<sheet::CellPosition, UnreadFormula> formulas;  // by their present positions
    };

    SourceBook(BiffReader& file, LinkWriter& links);
    bool staysDespiteDamage();
    void readGlobals(LinkWriter& links);
    void readNumberFormat(ByteReader data);
    // `position` is that of its records in the file. A copy of a sheet of the file gets the same records, but
    // not those of which there can be only one.
    void readSheet(const sheet::SourceSheet& source, size_t position, const SourceFormulas& formulas);
    void readMovedRules(const sheet::xlsSheet& target, const sheet::SourceSheet& origin,
                        const SourceFormulas& formulas);
    void readFormulas(Sheet& sheet, const SourceFormulas& formulas);
    void readShapes(Sheet& sheet, const SourceFormulas& formulas);
    void readChartSheet(Sheet& sheet, const SourceFormulas& formulas);
    const Sheet* find(const sheet::xlsSheet& sheet) const;
    std::vector<uint8_t> sheetIdsToday(ByteReader before) const;

    BiffReader& m_file;
    KeptRecords m_globals;
    std::map<const sheet::xlsSheet*, Sheet> m_sheets;
    std::set<const sheet::xlsShapeBase*> m_keptObjects;
    std::set<sheet::XFIndex> m_namedFormats;
    std::set<sheet::ColorValue> m_colors;
    sheet::SavedNumberFormats::Codes m_numberFormats;
    bool m_hasFormatExtensions = false;
    bool m_hasLoss = false;
};

}  // namespace kx::xls
