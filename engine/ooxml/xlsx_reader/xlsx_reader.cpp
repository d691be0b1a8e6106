/*
 * Reads a workbook in two stages. readWorkbook takes in what the sheets share: the book, theme,
 * styles, strings, linked books, tables and names. loadSheet later reads one sheet with its
 * comments, drawings and pivot tables. The map sheetParts ties the stages together: it holds the
 * sheets still to be read, each is erased once loaded, and the last one triggers the calculation
 * and frees the shared strings.
 */
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"

#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/xlsx_reader/book_part.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/comment_threads.h"
#include "engine/ooxml/xlsx_reader/comments_part.h"
#include "engine/ooxml/xlsx_reader/drawing_part.h"
#include "engine/ooxml/xlsx_reader/external_link_part.h"
#include "engine/ooxml/xlsx_reader/rich_text.h"
#include "engine/ooxml/xlsx_reader/sheet_part.h"
#include "engine/ooxml/xlsx_reader/styles_part.h"
#include "engine/ooxml/xlsx_reader/tables.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/cells/stored_formula.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

// Some writers leave out the sheet where a name belongs to it.
RefString WithSheet(const RefString& formula, const xlsSheet& home) {
    // In a name that belongs to the sheet Data, A1 becomes a reference to A1 of Data. A reference
    // that names its sheet or is marked as being elsewhere stays as it is.
    return RewriteReferences(formula.view(), [&](TextReference& reference) {
        if (reference.sheet.empty() && !reference.isElsewhere) reference.sheet = home.name().view();
    });
}

// The place of a pivot table, whose cells are in the sheet's part.
class PivotTableReader : public ElementHandler {
public:
    PivotTableReader(SourceCells& cells, const xlsSheet& sheet) : m_cells(cells), m_sheet(sheet) {}

    void startElement(ElementEvent& event) override {
        if (XmlLocalName(event.name) != "location") return;
        if (const auto cells = ParseRangeName(AttributeReader(event).text("ref")))
            m_cells.addPivotTable(m_sheet, *cells);
    }

private:
    SourceCells& m_cells;
    const xlsSheet& m_sheet;
};

}  // namespace

std::unique_ptr<xlsWorkbook> ReadXlsxWorkbook(std::unique_ptr<OpcPackage> package) {
    auto workbook = std::make_unique<xlsWorkbook>(xlsWorkbook::Origin::xlsx);
    auto file = std::make_unique<XlsxWorkbook>(*workbook, std::move(package));
    file->password = file->package->protection();
    file->readWorkbook();
    // The source is handed over only after reading has succeeded. If readWorkbook throws, the file
    // is destroyed before the workbook that it refers to.
    workbook->setSource(std::move(file));
    return workbook;
}

void XlsxWorkbook::readWorkbook() {
    if (package->mainPart().ends_with(".bin")) throw UnsupportedFile("a workbook of binary parts");
    XlsxBookHandler book(*this);
    if (!package->parseMainDocumentPart({&book}) || workbook.sheetCount() == 0)
        throw DamagedData("no workbook in the package");
    // Any of these parts may be missing. Of a damaged one, what came before the damage is kept.
    auto readPart = [&](ElementHandler& handler, std::string_view kind) {
        // A missing part leaves its handler untouched and does not count as a cut.
        std::string part = package->findPart({{kind}});
        if (package->hasItem(part) && !package->parseItem(part, {&handler})) workbook.wasCutOnReading = true;
    };
    package->parseMainChild({&theme}, "theme");
    // The palette needs the theme's colours before the styles are read, as fillPools resolves
    // colours against it.
    AppendThemeColors(theme, workbook.palette);
    XlsxStylesHandler stylesPart(workbook);
    readPart(stylesPart, "styles");
    styles = stylesPart.fillPools();
    workbook.finishReading(book.activeSheet());
    hasContentOfItsFormat = !package->findPart({{"vbaProject"}}).empty();

    SharedStringsHandler strings(*this);
    readPart(strings, "sharedStrings");
    for (const std::string& id : book.externalLinkIds()) {
        // Formulas name a linked book by its number, as in [1]Sheet1!A1, so the order of the ids
        // must be kept.
        workbook.externalReferences.push_back(ReadExternalLink(*package, id));
        AddLinkedBook(workbook.externalReferences.back(), workbook.getFormulaEngine());
    }
    for (const auto& sheet : workbook.sheets()) {
        if (const auto part = sheetParts.find(sheet.get()); part != sheetParts.end())
            filtersOfTables[sheet.get()] = ReadTables(*sheet, *package, part->second);
    }
    // Names come last, when the tables and linked books that they may mention are in place.
    for (int32_t index = 0; index < workbook.getNameCount(); ++index) {
        xlsDefinedName& name = *workbook.getName(index);
        RefString text = name.formulaText;
        // A name counts its sheet from 1, so 1 means the sheet at index 0. Where there is no such
        // sheet, the text stays unqualified.
        if (const xlsSheet* home = workbook.getSheet(name.getSheet() - 1)) text = WithSheet(text, *home);
        name.formulaText = NameForOurGrid(text.view());
        name.compileDeferred();
        // If the adapted text does not compile, the name goes back to the text from before
        // NameForOurGrid.
        if (!name.getFormula()) name.formulaText = text;
    }
}

void AppendThemeColors(const dml::DmlTheme& theme, xlsPalette& palette) {
    // What a file without a theme means by its colours.
    constexpr uint32_t kUsualColors[dml::kColorSlotCount] = {0xFFFFFF, 0x000000, 0xEEECE1, 0x1F497D,
                                                             0x4F81BD, 0xC0504D, 0x9BBB59, 0x8064A2,
                                                             0x4BACC6, 0xF79646, 0x0000FF, 0x800080};
    // Every slot adds exactly one entry, from the theme or from the table above, since theme
    // colours are found by position. The table has red in the high byte already; a colour of the
    // theme needs red and blue exchanged first.
    for (size_t slot = 0; slot < dml::kColorSlotCount; ++slot) {
        std::optional<dml::ResolvedColor> color = theme.colorScheme.slots[slot].getColor({});
        palette.append(color ? SwapRedBlue(color->color) : kUsualColors[slot]);
    }
}

int32_t XlsxWorkbook::pictureIndexOf(std::string_view part, std::string_view relationId) {
    OpcImageSource* image = relationId.empty() ? nullptr : package->addImage(part, relationId);
    if (!image) return -1;
    // The same image pointer always yields the same index, so a picture used in several places is
    // added once. The source lambda keeps the bare pointer and fetches the data when called, so
    // the image must outlive the blip.
    const auto [entry, isNew] = m_pictures.try_emplace(image);
    if (isNew)
        entry->second =
            workbook.addBlip({.name = image->getName(), .source = [image] { return image->getData(); }});
    return entry->second;
}

void XlsxWorkbook::loadSheet(xlsSheet& sheet) {
    // A sheet can be loaded only once: its entry is erased below, and at() throws for a sheet
    // without one.
    const std::string part = sheetParts.at(&sheet);
    sheet.pageSetup = xlsPageSetup::ofFile();
    XlsxSheetHandler handler(*this, sheet);
    // Damage is only remembered here. What could be read stays in the sheet, the related parts are
    // still read, and the exception waits until sheetParts is up to date.
    bool isWhole = package->parseItem(part, {&handler});
    if (!sheet.autoFilterInfo) sheet.autoFilterInfo = filtersOfTables[&sheet];
    sheet.cells.compact();
    for (const std::string& comments : package->findParts(part, "comments")) {
        CellCommentReader reader(sheet.comments);
        package->parseItem(comments, {&reader});
        hasContentOfItsFormat |= reader.hasOtherLooks();
    }
    CommentThreadReader threads;
    for (const OpcRelationship& link : package->relationshipsOf(part).all())
        if (link.type.ends_with("/threadedComment")) package->parseItem(link.target, {&threads});
    // The threads work on the sheet's comments, so this must follow the loop that reads those, and
    // all thread parts must have been parsed.
    threads.sumUpIn(sheet.comments);
    LegacyDrawingReader boxes(sheet);
    for (const std::string& drawing : package->findParts(part, "vmlDrawing"))
        package->parseItem(drawing, {&boxes});
    PivotTableReader pivotTables(cells, sheet);
    for (const std::string& table : package->findParts(part, "pivotTable"))
        package->parseItem(table, {&pivotTables});
    XlsxDrawingReader drawings(*this, sheet);
    for (const std::string& drawing : package->findParts(part, "drawing"))
        hasSkippedContent |= !package->parseItem(drawing, {&drawings});
    for (const std::string& shapeId : handler.embeddedObjects()) drawings.addObjectPreview(part, shapeId);
    for (const std::string_view kind :
         {"control", "ctrlProp", "oleObject", "package", "pivotTable", "slicer", "timeline"})
        hasContentOfItsFormat |= !package->findPart(part, {{kind}}).empty();
    // One entry left means that it is this sheet. Calculating waits until then because formulas
    // may refer to any sheet, and it does not happen if the workbook was cut or this sheet is
    // damaged.
    const bool isLast = sheetParts.size() == 1;
    if (isLast && isWhole && needsResults && !workbook.wasCutOnReading)
        workbook.getFormulaEngine().calculate();
    sheetParts.erase(&sheet);
    // Swapping with an empty vector gives the memory back, which clear() need not do.
    if (sheetParts.empty()) HeapVector<RefString>().swap(sharedStrings);
    if (!isWhole) throw DamagedData("a sheet is missing or damaged");
}

void XlsxWorkbook::sheetWasCopied(const xlsSheet& original, xlsSheet& copy) {
    cells.addCopy(original, copy);
    const auto drawing = drawings.find(&original);
    if (drawing == drawings.end()) return;
    // The copy is complete before the insertion, which may rehash the map and invalidate the
    // iterator.
    SourceDrawing own = drawing->second.ofCopy(original, copy);
    drawings.insert_or_assign(&copy, std::move(own));
}

DocumentProperties XlsxWorkbook::properties() const { return ReadDocumentProperties(*package); }

}  // namespace kx::xlsx
