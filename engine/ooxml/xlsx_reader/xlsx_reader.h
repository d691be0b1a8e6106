// Reads an XLSX workbook (ECMA-376 Part 1, 18): at once what all sheets share, and each sheet when the
// workbook asks for it.
//
// The first font of the file becomes font 0 and its first cell format kDefaultXF. A formula that the engine
// cannot compile stays in its cell as a StoredFormula. Values beyond our grid are dropped, and the workbook
// then counts as cut.
#pragma once

#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/ooxml/drawing/theme.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/xlsx_reader/marked_texts.h"
#include "engine/ooxml/xlsx_reader/styles_part.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/model/source_cells.h"
#include "engine/sheet/shapes/source_drawing.h"
#include "engine/sheet/style/palette.h"

namespace kx::xlsx {

// Throws DamagedData where the package holds no workbook.
std::unique_ptr<sheet::xlsWorkbook> ReadXlsxWorkbook(std::unique_ptr<OpcPackage> package);

// Adds the theme's colours to a new palette, where their indexes begin with kFirstThemeColor.
void AppendThemeColors(const dml::DmlTheme& theme, sheet::xlsPalette& palette);

struct RichText {
    // Stands for a run that has the font of its cell.
    static constexpr uint16_t kFontOfCell = UINT16_MAX;

    RefString text;
    sheet::RichRuns runs;
    std::shared_ptr<const Phonetics> phonetics;  // null unless the file says how it is read
    std::map<uint16_t, sheet::RichRuns> runsInCells = {};

    // The runs for a cell with this font, which all such cells share.
    sheet::RichRuns runsInCell(uint16_t font);
};

// What metadata (ECMA-376 18.9) the file has for a cell with a formula, by numbers from 1 on; 0 is none. The
// first says that an array formula grows with its result, the second what its value stands for.
struct MarkedFormula {
    const sheet::SourceSheet* sheet;
    sheet::CellPosition cell;  // in the file
    RefString text;
    int32_t cellMetadata;
    int32_t valueMetadata;
};

// What the sheets need of the package and of the parts that they share. The workbook owns it.
class XlsxWorkbook : public sheet::PartialWorkbookSource {
public:
    XlsxWorkbook(sheet::xlsWorkbook& workbook, std::unique_ptr<OpcPackage> package)
        : PartialWorkbookSource(workbook), workbook(workbook), package(std::move(package)) {}

    sheet::xlsWorkbook& workbook;
    std::unique_ptr<OpcPackage> package;
    dml::DmlTheme theme;
    HeapVector<RefString> sharedStrings;   // until all sheets have been read
    std::map<size_t, RichText> richTexts;  // those of them that are more than plain text
    StyleIndexes styles;
    std::vector<MarkedFormula> markedFormulas;
    MarkedTexts markedTexts;
    std::unordered_map<const sheet::xlsSheet*, sheet::SourceDrawing> drawings;
    // Those that sheets without a filter of their own show.
    std::unordered_map<const sheet::xlsSheet*, std::optional<sheet::xlsAutoFilter>> filtersOfTables;
    // The parts of the sheets that have not been read yet.
    std::unordered_map<const sheet::xlsSheet*, std::string> sheetParts;
    bool needsResults = false;  // although the user calculates by hand

    sheet::XFIndex mapCellFormat(int32_t index) const {
        return index >= 0 && index < std::ssize(styles.formats) ? styles.formats[index] : sheet::kDefaultXF;
    }

    // Among the workbook's pictures, which gets it once; -1 for one that the package lacks.
    int32_t pictureIndexOf(std::string_view part, std::string_view relationId);

    void readWorkbook();
    void loadSheet(sheet::xlsSheet& sheet) override;
    DocumentProperties properties() const override;
    void sheetWasCopied(const sheet::xlsSheet& original, sheet::xlsSheet& copy) override;

private:
    std::unordered_map<const OpcImageSource*, int32_t> m_pictures;
};

}  // namespace kx::xlsx
