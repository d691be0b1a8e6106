#include "engine/ooxml/xlsx_writer/xlsx_writer.h"

#include <set>

#include "engine/common/task/task.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/writer/theme_writer.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/model/saved_layout.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::xlsx::writer {

using namespace sheet;

SaveState::SaveState(xlsWorkbook& workbook) : workbook(workbook) {
    formats.numberOf(kDefaultXF);  // readers give the first to whatever names none
}

std::string SaveState::writePart(const std::string& source, const std::string& part, std::string_view kind,
                                 std::string_view rootName, const std::function<void(XmlWriter&)>& fill) {
    XmlWriter xml(package.openPart(part, OfficeContentType("spreadsheetml." + std::string(kind) + "+xml")),
                  rootName);
    xml.root().addNamespace(DefaultNamespace::spreadsheet).addNamespace("xmlns:r");
    const std::string id =
        package.relate(source, OfficeRelationshipType(source.empty() ? "officeDocument" : kind), part);
    fill(xml);
    xml.write();
    YieldToNextTask();
    return id;
}

std::string SaveState::formulaText(const xlsCompiledFormula& formula, const FormulaSite& site) {
    const auto numberOf = [this](const xlsExternBook& book) {
        return static_cast<int32_t>(workbook.externalReferences.size()) + otherBooks.numberOf(&book) + 1;
    };
    return EscapedText(formulaToText(formula, site, numberOf));
}

namespace {

void addSheetTitles(XmlElementNode& properties, const xlsWorkbook& workbook) {
    XmlElementNode& pairs = properties.addChildElement("HeadingPairs").addChildElement("vt:vector");
    pairs.addAttribute("size", "2").addAttribute("baseType", "variant");
    pairs.addChildElement("vt:variant").addChildElement("vt:lpstr").addText("WorkSheet");
    pairs.addChildElement("vt:variant")
        .addChildElement("vt:i4")
        .addText(std::to_string(workbook.sheetCount()));

    XmlElementNode& titles = properties.addChildElement("TitlesOfParts").addChildElement("vt:vector");
    titles.addIntAttribute("size", workbook.sheetCount()).addAttribute("baseType", "lpstr");
    for (const auto& sheet : workbook.sheets()) titles.addChildElement("vt:lpstr").addText(sheet->name());
}

void writeBookView(XmlElementNode& root, const xlsWorkbook& workbook) {
    XmlElementNode& view = root.addChildElement("bookViews").addChildElement("workbookView");
    AddUnless(view, "showSheetTabs", workbook.window.showSheetTabs);
    view.addAttribute("xWindow", "360")
        .addAttribute("yWindow", "30")
        .addAttribute("windowWidth", "25755")
        .addAttribute("windowHeight", "11595");
    view.addIntAttribute("activeTab", std::max(workbook.window.activeSheet, 0));
}

void writeSheets(XmlElementNode& list, SaveState& save) {
    for (const auto& sheet : save.workbook.sheets()) {
        XmlElementNode& entry =
            list.addChildElement("sheet").addAttribute("name", EscapedText(sheet->name()));
        if (sheet->isHidden())
            entry.addAttribute("state",
                               sheet->visibility == SheetVisibility::hidden ? "hidden" : "veryHidden");
        entry.addIntAttribute("sheetId", sheet->index() + 1)
            .addAttribute("r:id", writeWorksheet(save, *sheet));
    }
}

std::unique_ptr<XmlElementNode> definedNamesOf(SaveState& save) {
    auto list = std::make_unique<XmlElementNode>("definedNames");
    std::set<std::pair<int32_t, std::u16string>> written;
    for (int32_t index = 0; index < save.workbook.getNameCount(); ++index) {
        const xlsDefinedName& name = *save.workbook.getName(index);
        const bool isDefined = name.getFormula() ? name.isUsable() : !name.formulaText.isEmpty();
        if (!isDefined || name.getSheet() > save.workbook.sheetCount()) continue;
        if (!written.emplace(name.getSheet(), name.getNameText().toUpper().view()).second) continue;

        FormulaSite site(save.workbook);
        XmlElementNode& entry = list->addChildElement("definedName");
        entry.addAttribute("name", (name.builtInCode() ? "_xlnm." : "") + EscapedText(name.getNameText()));
        if (name.getSheet() != xlsDefinedName::kWholeWorkbook)
            entry.addIntAttribute("localSheetId", name.getSheet() - 1);
        AddFlag(entry, "hidden", name.options.hidden);
        entry.addText(name.getFormula() ? save.formulaText(*name.getFormula(), site)
                                        : EscapedText(name.formulaText));
    }
    return list;
}

void writeCalculation(XmlElementNode& element, const CalculationSettings& settings) {
    element.addAttribute("calcId", "125725");
    if (!settings.automatic) element.addAttribute("calcMode", "manual");
    if (settings.iterate) {
        element.addAttribute("iterate", "1")
            .addIntAttribute("iterateCount", std::max(settings.iterationCount, 1));
        element.addAttribute("iterateDelta", NumberText(settings.maxChange));
    }
    AddUnless(element, "fullPrecision", !settings.precisionAsDisplayed);
    AddUnless(element, "calcOnSave", settings.beforeSave);
}

void writeDigitWidth(XmlElementNode& root, int32_t pixels) {
    if (pixels == xlsCharMetrics::kXlsxDigitWidth) return;
    root.addChildElement("extLst")
        .addChildElement("ext")
        .addAttribute("uri", kDigitWidthExtension)
        .addChildElement("kx:digitWidth")
        .addAttribute("xmlns:kx", kDigitWidthExtension)
        .addIntAttribute("val", pixels);
}

void writeWorkbook(XmlElementNode& root, SaveState& save) {
    const xlsWorkbook& workbook = save.workbook;
    root.addChildElement("fileVersion")
        .addAttribute("appName", "xl")
        .addAttribute("lastEdited", "4")
        .addAttribute("lowestEdited", "4")
        .addAttribute("rupBuild", "4506");
    if (workbook.readOnlyRecommended)
        root.addChildElement("fileSharing").addAttribute("readOnlyRecommended", "1");
    AddFlag(root.addChildElement("workbookPr").addAttribute("defaultThemeVersion", "124226"), "date1904",
            workbook.dateSystem == DateSystem::from1904);
    writeBookView(root, workbook);
    writeSheets(root.addChildElement("sheets"), save);

    // The names come behind the links, and may be the first to need one.
    std::unique_ptr<XmlElementNode> names = definedNamesOf(save);
    if (const std::vector<std::string> links = writeExternalLinks(save); !links.empty()) {
        XmlElementNode& list = root.addChildElement("externalReferences");
        for (const std::string& id : links)
            list.addChildElement("externalReference").addAttribute("r:id", id);
    }
    if (!names->children().empty()) root.appendChild(std::move(names));
    writeCalculation(root.addChildElement("calcPr"), workbook.calculation);
    writeDigitWidth(root, xlsCharMetrics::ofFile(workbook).digitWidth);
}

}  // namespace
}  // namespace kx::xlsx::writer

namespace kx::xlsx {

bool XlsxFileSave(sheet::xlsWorkbook& workbook, const Utf8Text& target) {
    using namespace writer;
    workbook.recalculateForSave();
    SaveState save(workbook);
    save.writePart("", kWorkbookPart, "sheet.main", "workbook",
                   [&](XmlWriter& xml) { writeWorkbook(xml.root(), save); });
    WriteTheme(save.package, kWorkbookPart, "xl/theme/theme1.xml");
    writeStyles(save);
    writeSharedStrings(save);
    WriteCoreProperties(save.package);
    WriteAppProperties(save.package,
                       [&](XmlElementNode& properties) { addSheetTitles(properties, workbook); });
    const auto* source = dynamic_cast<const PartialWorkbookSource*>(workbook.source());
    save.package.commit(target, source ? source->password : u"");
    return std::ranges::none_of(
        workbook.sheets(), [](const auto& sheet) { return HasValuesBeyond(*sheet, kLargeGridColumns - 1); });
}

}  // namespace kx::xlsx
