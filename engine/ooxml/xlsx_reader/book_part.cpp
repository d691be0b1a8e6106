/*
 * Fills the workbook model from the elements of the workbook part. startElement passes an element
 * by its local name to a reader or sets a value directly, and endElement completes a defined name
 * with its text. Sheets are appended in the order of the file and must come before the names,
 * which refer to them by index. The ids of external links and the active sheet stay in the handler
 * for its owner to ask for.
 */
#include "engine/ooxml/xlsx_reader/book_part.h"

#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/style_names.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

constexpr Named<SheetVisibility> kStates[] = {{"hidden", SheetVisibility::hidden},
                                              {"veryHidden", SheetVisibility::veryHidden}};
constexpr std::string_view kBuiltInPrefix = "_xlnm.";
constexpr int32_t kMostIterations = 32767;
constexpr int32_t kWidestDigit = 400;  // pixels

}  // namespace

// With several workbookView elements the last one decides the active sheet. An ext with another
// uri is marked to be skipped, so its content is not taken for ours.
void XlsxBookHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    xlsWorkbook& workbook = m_file.workbook;
    if (name == "sheet")
        readSheet(attributes);
    else if (name == "definedName")
        readName(attributes);
    else if (name == "calcPr")
        readCalculation(attributes);
    else if (name == "externalReference")
        m_externalLinkIds.emplace_back(attributes.text("r:id"));
    else if (name == "workbookView")
        m_activeSheet = attributes.number("activeTab").value_or(0);
    else if (name == "fileSharing")
        // The hash of a newer password stays in the file.
        workbook.sharing = {
            attributes.flag("readOnlyRecommended").value_or(false) || !attributes.text("hashValue").empty(),
            static_cast<uint16_t>(attributes.hex("reservationPassword").value_or(0)),
            Utf8ToEngineString(attributes.text("userName"))};
    else if (name == "workbookPr" && attributes.flag("date1904").value_or(false))
        workbook.dateSystem = DateSystem::from1904;
    else if (name == "ext")
        event.skip = attributes.text("uri") != kDigitWidthExtension;
    else if (name == "digitWidth")
        workbook.digitWidth = attributes.number("val", 1, kWidestDigit);
    else
        FollowFallback(event);
}

void XlsxBookHandler::endElement(ElementEvent& event) {
    // readName has set m_name at the start of this same element; before the first name it is null.
    if (XmlLocalName(event.name) != "definedName") return;
    std::string_view definition = event.text;
    // "=Sheet1!$A$1" is kept as "Sheet1!$A$1".
    if (definition.starts_with('=')) definition.remove_prefix(1);
    m_name->formulaText = Utf8ToEngineString(definition);
}

void XlsxBookHandler::readSheet(const AttributeReader& attributes) {
    // Added even if it turns out to have no part, so the indexes of later sheets still match the
    // file.
    xlsSheet& sheet = m_file.workbook.addSheet();
    if (std::string_view name = attributes.text("name"); !name.empty())
        sheet.setName(Utf8ToEngineString(name));
    attributes.update("state", kStates, sheet.visibility);

    OpcPackage& package = *m_file.package;
    const OpcRelationship* link =
        package.relationshipsOf(package.mainPart()).findById(attributes.text("r:id"));
    // Modules of macros are listed without a part.
    if (!link && attributes.text("r:id").empty()) return;
    if (link && link->hasType(OfficeRelationshipType("chartsheet"))) {
        sheet.sheetKind = SheetKind::chartSheet;
        sheet.window.showGridLines = false;
    }
    // The map is keyed by the address of the sheet, so the workbook must not move its sheets. An
    // id without a relationship gives an empty part name.
    m_file.sheetParts[&sheet] = link ? link->target : std::string();
    m_file.cells.addSheet(
        {&sheet, m_file.sheetParts[&sheet], sheet.name(), attributes.number("sheetId", 0).value_or(0)});
    sheet.isLoaded = false;
}

void XlsxBookHandler::readName(const AttributeReader& attributes) {
    std::string_view text = attributes.text("name");
    // "_xlnm.Print_Area" becomes "Print_Area".
    if (text.starts_with(kBuiltInPrefix)) text.remove_prefix(kBuiltInPrefix.size());
    m_name = &m_file.workbook.appendName();
    m_name->setNameText(Utf8ToEngineString(text));
    m_name->options.hidden = attributes.flag("hidden").value_or(false);
    // The file counts sheets from 0, the name from 1: localSheetId 0 becomes sheet 1. An index
    // without a sheet gives the mark for a deleted one.
    if (std::optional<int32_t> index = attributes.number("localSheetId", 0, kMaxSheets))
        m_name->setSheet(m_file.workbook.getSheet(*index) ? *index + 1 : xlsDefinedName::kDeletedSheet);
}

void XlsxBookHandler::readCalculation(const AttributeReader& attributes) {
    CalculationSettings& settings = m_file.workbook.calculation;
    // Any other mode counts as automatic, also a missing one and "autoNoTable".
    settings.automatic = attributes.text("calcMode") != "manual";
    m_file.needsResults = !settings.automatic && attributes.flag("fullCalcOnLoad").value_or(false);
    // The attribute has the opposite sense: fullPrecision="0" gives true, and a missing one false.
    settings.precisionAsDisplayed = !attributes.flag("fullPrecision").value_or(true);
    SetIfGiven(settings.beforeSave, attributes.flag("calcOnSave"));
    SetIfGiven(settings.iterate, attributes.flag("iterate"));
    SetIfGiven(settings.iterationCount, attributes.number("iterateCount", 1, kMostIterations));
    SetIfGiven(settings.maxChange, attributes.real("iterateDelta"));
}

}  // namespace kx::xlsx
