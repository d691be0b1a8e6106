/*
 * Builds an XLSX package from a workbook, either from nothing or around what is taken over from
 * the package the workbook was read from; `source` is null in the first case, and much of the code
 * branches on that. The entry points describe where the package goes in a SaveTarget, and Save
 * recalculates, fills an XlsxWriter and hands the finished package to `store`. writePackage fixes
 * the order: the workbook part first, which writes the sheets on its way, then styles and shared
 * strings, then the document properties. The XlsxWriter carries the state these steps share, such
 * as the package, the formats and the numbers of other books. The target is not touched until the
 * parts are written and checked for loss.
 */
#include "engine/ooxml/xlsx_writer/xlsx_writer.h"

#include <functional>
#include <map>
#include <set>

#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/ooxml/writer/picture_part.h"
#include "engine/ooxml/writer/theme_writer.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/formula/table_reference.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/model/saved_layout.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

std::string PartType(std::string_view kind) {
    return OfficeContentType("spreadsheetml." + std::string(kind) + "+xml");
}

}  // namespace

// `source` stays null if the caller wants no parts taken over, and also if SourceParts::of finds
// nothing to take over. The rest of the writer treats both cases as a new file.
XlsxWriter::XlsxWriter(xlsWorkbook& workbook, bool takesOverParts)
    : workbook(workbook),
      source(takesOverParts ? SourceParts::of(workbook, packageWriter) : nullptr),
      bookType(PartType("sheet.main")) {
    // Runs before the default format is asked for, so that the file's own formats come ahead of
    // it. A styles part without cellXfs has no formats to keep.
    if (source && source->styles().child("cellXfs")) formats.keep(source->file().styles.formats);
    formats.numberOf(kDefaultXF);  // readers give the first to whatever names none
}

XlsxWriter::~XlsxWriter() = default;

// Writes one XML part and relates it to the part `source`, returning the id of that relationship
// for the caller to put into an r:id. An empty `source` means the package itself: the part is then
// the workbook, with `bookType` as its content type and officeDocument as its relationship, and
// `kind` is ignored.
std::string XlsxWriter::writePart(const std::string& source, const std::string& part, std::string_view kind,
                                  std::string_view rootName, const std::function<void(XmlWriter&)>& fill) {
    XmlWriter xml(packageWriter.openPart(part, source.empty() ? bookType : PartType(kind)), rootName);
    xml.root().addNamespace(DefaultNamespace::spreadsheet).addNamespace("xmlns:r");
    const std::string id =
        packageWriter.relate(source, OfficeRelationshipType(source.empty() ? "officeDocument" : kind), part);
    // `fill` only builds the tree, which goes out in xml.write() below. It may therefore call
    // writePart for other parts, as the workbook does for its sheets, and still use their ids in
    // its own elements.
    fill(xml);
    xml.write();
    YieldToNextTask();
    return id;
}

// Turns a compiled formula into text, in which other workbooks appear as numbers counted from 1.
// Asking for the number of a book can add to `otherBooks`, so formulas have to be written before
// the list of links is.
std::string XlsxWriter::formulaText(const xlsCompiledFormula& formula, const FormulaSite& site) {
    const auto numberOf = [this](const xlsExternBook& book) {
        const std::vector<XlsxExternalReference>& kept = workbook.externalReferences;
        const auto link = std::ranges::find(kept, &book, &XlsxExternalReference::book);
        // The links kept from the file come first and keep their places. With two kept links, the
        // second is number 2, while a book not among them gets 2 plus its number in `otherBooks`
        // plus 1.
        const auto index = link - kept.begin() + (link == kept.end() ? otherBooks.numberOf(&book) : 0);
        return static_cast<int32_t>(index) + 1;
    };
    return EscapedText(formulaToText(formula, site, numberOf, source != nullptr));
}

// For formulas that the workbook holds as text. No numbers are given to other books here, so this
// overload leaves the writer unchanged.
std::string XlsxWriter::formulaText(const RefString& formula, const FormulaSite& site) const {
    return EscapedText(WithTablesOfToday(formula, site, source != nullptr));
}

// The target is external: it is stored as an address in the relationship and no part is created
// for it. Only network paths get a scheme in front, and other addresses are passed on as they
// stand.
std::string XlsxWriter::relateAddress(const std::string& part, const xlsHyperlink& link) {
    const std::string scheme = link.kind == xlsHyperlink::kNetworkPath ? "file:///" : "";
    return packageWriter.relateExternal(part, OfficeRelationshipType("hyperlink"),
                                        scheme + Utf16ToUtf8(link.address));
}

// Returns the id by which `part` can refer to the picture, or an empty string if there is no such
// picture or its data is empty. Callers have to expect the empty result.
std::string XlsxWriter::relatePicture(const std::string& part, int32_t pictureIndex) {
    xlsBlip* picture = workbook.getBlip(pictureIndex);
    if (!picture) return {};
    const std::string type = OfficeRelationshipType("image"), ofFile = Utf16ToUtf8(picture->name);
    // A picture whose name is an item of the source package is copied from there, without loading
    // and storing its data anew.
    if (source && source->file().package->hasItem(ofFile))
        return packageWriter.relate(part, type, source->copyPart(ofFile));
    // Part names count from 1, so the picture with index 0 becomes xl/media/image1. The name
    // depends only on the index, which lets several sheets that show one picture arrive at the
    // same part.
    const std::string stem = "xl/media/image" + std::to_string(pictureIndex + 1);
    const SharedBytes file = picture->loadData();
    const std::string id = RelatePicture(packageWriter, part, stem, file.span());
    // An empty id with data present means that RelatePicture did not take the format, and only
    // then does the fallback below apply.
    if (!id.empty() || !file) return id;
    // Other programs may support the format.
    const std::string unknown = stem + ".bin";
    // The part is written for the first user of the picture only. Later ones find it in the
    // package and just add a relationship of their own.
    if (!packageWriter.hasPart(unknown))
        packageWriter.openPart(unknown, "image/unknown").write(file.data(), file.size());
    return packageWriter.relate(part, type, unknown);
}

namespace {

// Adds the two lists of sheet names that the application properties carry. Their counts have to
// agree: with three sheets the heading pair says 3, the vector of titles has size 3 and three
// names follow. The first vector has size 2 because the label and its count are separate entries.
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

void writeBookView(XmlElementNode& root, const xlsWorkbook& workbook, XmlSource source) {
    XmlElementNode& view = root.addChildElement("bookViews").addChildElement("workbookView");
    AddUnless(view, "showSheetTabs", workbook.window.showSheetTabs);
    // The names listed here are not copied from the file, because the model decides them or they
    // depend on the old order of sheets. If the tabs are shown again, for example, the file's old
    // showSheetTabs must not come back.
    AddOtherAttributes(view, source.child("bookViews").child("workbookView"),
                       "showSheetTabs activeTab firstSheet visibility");
    // These sizes fill gaps only, so a window position that came from the file is kept.
    for (const auto& [name, twips] :
         {std::pair("xWindow", 360), {"yWindow", 30}, {"windowWidth", 25755}, {"windowHeight", 11595}})
        if (!view.findAttribute(name)) view.addIntAttribute(name, twips);
    // The active sheet can be negative in the model, and the index written here then becomes 0.
    view.addIntAttribute("activeTab", std::max(workbook.window.activeSheet, 0));
}

// Lists the sheets in the order of the model and writes the part of each one on the way, since the
// entry needs the relationship id that writeWorksheet returns.
void writeSheets(XmlElementNode& list, XlsxWriter& save) {
    const auto sourceOf = [&](const xlsSheet& sheet) {
        return save.source ? save.source->cells().find(sheet) : nullptr;
    };
    // The highest id in the file is found before any sheet is listed, so that new sheets cannot
    // get an id that a later one already has. If the file has the ids 1 and 4, its sheets keep
    // them and the first new sheet gets 5.
    int32_t lastId = 0;
    if (save.source)
        for (const SourceSheet& sheet : save.source->cells().sheets()) lastId = std::max(lastId, sheet.id);
    for (const auto& sheet : save.workbook.sheets()) {
        XmlElementNode& entry =
            list.addChildElement("sheet").addAttribute("name", EscapedText(sheet->name()));
        if (sheet->isHidden())
            entry.addAttribute("state",
                               sheet->visibility == SheetVisibility::hidden ? "hidden" : "veryHidden");
        const SourceSheet* source = sourceOf(*sheet);
        entry.addIntAttribute("sheetId", source && source->id > 0 ? source->id : ++lastId)
            .addAttribute("r:id", writeWorksheet(save, *sheet));
    }
}

// What the file says of each name beyond its formula, by its text in capitals and its sheet.
using NamedSources = std::map<std::pair<RefString, const xlsSheet*>, XmlSource>;
// A localSheetId is a position among the sheets as the file had them. It is turned into a pointer
// to the sheet here, so the entry is still found after sheets have been moved. Names for the whole
// workbook have a null sheet in the key.
NamedSources NamesOfSource(const XlsxWriter& save) {
    NamedSources names;
    if (!save.source) return names;
    const std::vector<SourceSheet>& sheets = save.source->cells().sheets();
    for (const XmlSource& name : save.source->workbook().child("definedNames").children()) {
        const bool isLocal = name.attribute("localSheetId").has_value();
        const int64_t sheet = name.number("localSheetId");
        // A position outside the file's list of sheets belongs to no sheet, so the name is passed
        // over and the model's own data for it is written without additions.
        if (isLocal && (sheet < 0 || sheet >= std::ssize(sheets))) continue;
        const RefString text = Utf8ToRefString(AttributeText(name, "name").value_or("")).toUpper();
        names[{text, isLocal ? sheets[static_cast<size_t>(sheet)].sheet : nullptr}] = name;
    }
    return names;
}

// Returns the element without attaching it, because the caller must write the external links
// between building the names and placing them. The list can be empty, and the caller then leaves
// it out.
std::unique_ptr<XmlElementNode> writeDefinedNames(XlsxWriter& save) {
    auto list = std::make_unique<XmlElementNode>("definedNames");
    const NamedSources sources = NamesOfSource(save);
    std::set<std::pair<int32_t, std::u16string>> written;
    for (int32_t index = 0; index < save.workbook.getNameCount(); ++index) {
        const xlsDefinedName& name = *save.workbook.getName(index);
        // A name with a compiled formula counts if that formula is usable, and one with only text
        // counts if the text is not empty. Others are skipped, as are names whose sheet number
        // lies beyond the last sheet.
        const bool isDefined = name.getFormula() ? name.isUsable() : !name.formulaText.isEmpty();
        if (!isDefined || name.getSheet() > save.workbook.sheetCount()) continue;
        // XLS files of some programs have built-in names also as ordinary ones, with the prefix.
        const std::string text = (name.builtInCode() ? "_xlnm." : "") + EscapedText(name.getNameText());
        // Names are unique per sheet regardless of case. Of two such as "Rate" and "RATE" on the
        // same sheet, the first is written and the second dropped, while the same name on another
        // sheet stays.
        if (!written.emplace(name.getSheet(), Utf8ToRefString(text).toUpper().view()).second) continue;

        FormulaSite site(save.workbook);
        XmlElementNode& entry = list->addChildElement("definedName");
        entry.addAttribute("name", text);
        // The model counts sheets from 1 and the format from 0, so a name of the third sheet gets
        // localSheetId 2. A name for the whole workbook has no such attribute.
        if (name.getSheet() != xlsDefinedName::kWholeWorkbook)
            entry.addIntAttribute("localSheetId", name.getSheet() - 1);
        AddFlag(entry, "hidden", name.options.hidden);
        const auto source = sources.find({Utf8ToRefString(*entry.findAttribute("name")).toUpper(),
                                          save.workbook.getSheet(name.getSheet() - 1)});
        if (source != sources.end()) AddOtherAttributes(entry, source->second, "localSheetId hidden");
        entry.addText(name.getFormula() ? save.formulaText(*name.getFormula(), site)
                                        : save.formulaText(name.formulaText, site));
    }
    return list;
}

// Attributes are mostly written only where a setting differs from the usual one, which a default
// CalculationSettings supplies for the comparison.
void writeCalculation(XmlElementNode& element, const XlsxWriter& save, XmlSource source) {
    const CalculationSettings& settings = save.workbook.calculation;
    element.addAttribute("calcId", AttributeText(source, "calcId").value_or("125725"));
    if (!settings.automatic) element.addAttribute("calcMode", "manual");
    AddFlag(element, "iterate", settings.iterate);
    const CalculationSettings usual;
    // The count is kept at 1 or more, so a setting of 0 that differs from the usual one is written
    // as 1.
    if (settings.iterationCount != usual.iterationCount)
        element.addIntAttribute("iterateCount", std::max(settings.iterationCount, 1));
    if (settings.maxChange != usual.maxChange)
        element.addAttribute("iterateDelta", NumberText(settings.maxChange));
    AddUnless(element, "fullPrecision", !settings.precisionAsDisplayed);
    AddUnless(element, "calcOnSave", settings.beforeSave);
    // The results are of cells that were not read, and are not in this file either.
    AddFlag(element, "fullCalcOnLoad", save.hasKeptResults && !save.workbook.wasCutOnReading);
    // The names listed are those that the code above leaves out when they have their usual value.
    // Copying them would bring back an old setting, such as a manual calcMode after the user has
    // switched to automatic.
    AddOtherAttributes(element, source,
                       "calcMode iterate iterateCount iterateDelta fullPrecision calcOnSave fullCalcOnLoad");
}

void addDigitWidth(XmlElementNode& list, int32_t pixels) {
    list.addChildElement("ext")
        .addAttribute("uri", kDigitWidthExtension)
        .addChildElement("kx:digitWidth")
        .addAttribute("xmlns:kx", kDigitWidthExtension)
        .addIntAttribute("val", pixels);
}

// Keeps the file's extensions except our own for the digit width, which is written afresh from the
// current value. Otherwise a second save would leave two of them. With the usual width and no
// other extensions the list is empty and is not added.
void writeExtensions(XmlElementNode& root, int32_t digitWidth, XmlSource source) {
    auto list = std::make_unique<XmlElementNode>("extLst");
    const XmlSource extensions = source.child("extLst");
    AddNamespacesOf(extensions, *list);
    for (const XmlSource& extension : extensions.children())
        if (extension.attribute("uri") != kDigitWidthExtension) AddSource(*list, extension.text);
    if (digitWidth != xlsCharMetrics::kXlsxDigitWidth) addDigitWidth(*list, digitWidth);
    if (!list->children().empty()) root.appendChild(std::move(list));
}

// Only for workbooks without a source, since otherwise the file's element is taken over whole.
// Nothing is written if there is neither a recommendation nor a password, even when an author is
// set.
void writeSharing(XmlElementNode& root, const FileSharing& sharing) {
    if (!sharing.recommendsReading && sharing.passwordHash == 0) return;
    XmlElementNode& element = root.addChildElement("fileSharing");
    AddFlag(element, "readOnlyRecommended", sharing.recommendsReading);
    if (!sharing.author.isEmpty()) element.addAttribute("userName", EscapedText(sharing.author));
    if (sharing.passwordHash != 0)
        element.addAttribute("reservationPassword", HashText(sharing.passwordHash));
}

// The children of the workbook element have a fixed sequence in the format, and the calls below
// follow it. An element that is added or taken over has to go to its place in that sequence, or
// readers may reject the file.
void writeWorkbook(XmlElementNode& root, XlsxWriter& save) {
    const xlsWorkbook& workbook = save.workbook;
    const XmlSource source = save.source ? save.source->workbook() : XmlSource();
    const auto takeOver = [&](std::initializer_list<std::string_view> names) {
        for (const std::string_view name : names) AddSource(root, source.child(name).text);
    };
    if (source) AddNamespacesOf(source, root);
    root.addChildElement("fileVersion")
        .addAttribute("appName", "xl")
        .addAttribute("lastEdited", "4")
        .addAttribute("lowestEdited", "4")
        .addAttribute("rupBuild", "4506");
    if (source)
        takeOver({"fileSharing"});
    else
        writeSharing(root, workbook.sharing);
    XmlElementNode& properties = root.addChildElement("workbookPr");
    AddFlag(properties, "date1904", workbook.dateSystem == DateSystem::from1904);
    AddOtherAttributes(properties, source.child("workbookPr"), "date1904 dateCompatibility");
    if (!properties.findAttribute("defaultThemeVersion"))
        properties.addAttribute("defaultThemeVersion", "124226");
    takeOver({"workbookProtection"});
    writeBookView(root, workbook, source);
    writeSheets(root.addChildElement("sheets"), save);
    takeOver({"functionGroups"});

    // The names come behind the links, and may be the first to need one.
    std::unique_ptr<XmlElementNode> names = writeDefinedNames(save);
    // By now the sheets and the names have been turned into text, so the books they refer to have
    // their numbers. The links have to be listed in the order of those numbers, because formulas
    // know a book only by its position.
    if (const std::vector<std::string> links = writeExternalLinks(save); !links.empty()) {
        XmlElementNode& list = root.addChildElement("externalReferences");
        for (const std::string& id : links)
            list.addChildElement("externalReference").addAttribute("r:id", id);
    }
    if (!names->children().empty()) root.appendChild(std::move(names));
    writeCalculation(root.addChildElement("calcPr"), save, source.child("calcPr"));
    takeOver({"oleSize", "customWorkbookViews", "pivotCaches", "smartTagPr", "smartTagTypes", "webPublishing",
              "fileRecoveryPr", "webPublishObjects"});
    writeExtensions(root, xlsCharMetrics::ofFile(workbook).digitWidth, source);
}

constexpr std::string_view kMacros = "/vbaProject";

// What the workbook's file says of itself, or else what all new ones say.
DocumentProperties propertiesOf(const XlsxWriter& save) {
    // This looks at the workbook's source and not at `save.source`, so the properties survive even
    // when no parts are taken over from the file.
    const auto* source = dynamic_cast<const PartialWorkbookSource*>(save.workbook.source());
    DocumentProperties properties = source ? source->properties() : DocumentProperties();
    if (properties.isEmpty()) properties.company = kDefaultCompany;
    if (properties.core.empty()) properties.core = DefaultCoreProperties();
    return properties;
}

// The program that made the file stays named in it, and a file that names none still does not: others go by
// that where an element leaves something open.
void writeAppProps(XlsxWriter& save, const DocumentProperties& properties) {
    // Only the lists of sheet titles are made anew. The other properties of a taken-over file are
    // copied as text, and if it has no such part, none is written.
    const auto addTitles = [&](XmlElementNode& properties) { addSheetTitles(properties, save.workbook); };
    if (!save.source) return WriteAppProperties(save.packageWriter, addTitles, properties);
    OpcPackage& source = *save.source->file().package;
    const std::string type = OfficeRelationshipType("extended-properties");
    const OpcRelationship* own = source.relationshipsOf().findFirstByType(type);
    if (!own || !source.hasItem(own->target)) return;

    const std::string document = ReadSourcePart(source, own->target);
    const XmlSource root = XmlSource::RootOf(document);
    std::string content = ElementText(addTitles);
    for (const XmlSource& property : root.children())
        if (property.name() != "HeadingPairs" && property.name() != "TitlesOfParts") content += property.text;
    // Made only to obtain the two namespace declarations. The new titles use the vt prefix, which
    // the root from the file may not declare or may bind differently, so both are set on it below.
    XmlElementNode declared("Properties");
    declared.addNamespace(DefaultNamespace::extendedProperties).addNamespace("xmlns:vt");
    std::string text = root.withContent(content);
    for (const char* name : {"xmlns", "xmlns:vt"})
        text = XmlSource{text}.withAttribute(name, *declared.findAttribute(name));
    const std::string part = "docProps/app.xml";
    // Just the root element is exchanged within the document, so whatever stands around it, such
    // as the XML declaration, is kept.
    text = Replaced(document, root.text, text);
    save.packageWriter.openPart(part, OfficeContentType("extended-properties+xml"))
        .write(text.data(), text.size());
    save.packageWriter.relate("", type, part);
}

// Copies the parts that the file has for the whole workbook and that we do not write.
void copyBookParts(XlsxWriter& save, bool withMacros) {
    // Types are compared by their endings, because what precedes them differs between the strict
    // and the transitional form of the format. Parts of these kinds are left out as the old ones
    // would not fit the changed workbook. Macros are left out as well unless `withMacros` is set.
    constexpr std::string_view kWritten[] = {"/worksheet", "/chartsheet", "/styles", "/sharedStrings",
                                             "/calcChain"};
    OpcPackage& package = *save.source->file().package;
    save.source->copyLinks(package.mainPart(), kWorkbookPart, [&](const OpcRelationship& link) {
        return std::ranges::none_of(kWritten, [&](auto kind) { return link.type.ends_with(kind); }) &&
               (withMacros || !link.type.ends_with(kMacros));
    });
    // What its author says of it. A signature or a small picture would no longer be true.
    save.source->copyLinks(
        "", "", [&](const OpcRelationship& link) { return link.type.ends_with("/custom-properties"); });
}

// A name such as "TAX2023" is a cell in the larger grid of this format, and has another text while the
// workbook is written. Formulas follow it.
class NamesForLargerGrid {
public:
    // Renames at once each name that reads as a cell within the larger grid, and remembers the old
    // text. TAX is column 13570 of 16384, so "TAX2023" is renamed, while "XYZ1" would be column
    // 16900 and stays.
    explicit NamesForLargerGrid(xlsWorkbook& workbook) : m_workbook(workbook) {
        for (int32_t index = 0; index < workbook.getNameCount(); ++index) {
            xlsDefinedName& name = *workbook.getName(index);
            const RefString own = name.getNameText();
            const std::optional<CellPosition> cell = ParseCellName(Utf8Text(own).str());
            if (!cell || cell->col >= kLargeGridColumns) continue;
            m_renamed.emplace_back(&name, own);
            name.setNameText(freeTextFor(own));
        }
    }
    // Also runs when writing ends with an exception, so the workbook has its own names back in
    // either case.
    ~NamesForLargerGrid() {
        for (const auto& [name, text] : m_renamed) name->setNameText(text);
    }
    NamesForLargerGrid(const NamesForLargerGrid&) = delete;
    NamesForLargerGrid& operator=(const NamesForLargerGrid&) = delete;

private:
    // Puts at least one underscore in front and adds more until no name has the text: "TAX2023"
    // becomes "_TAX2023", or "__TAX2023" if that exists. Names renamed earlier are seen with their
    // new text, so two of them cannot end up alike.
    RefString freeTextFor(const RefString& own) const {
        RefString text = own;
        do text = RefString("_") + text;
        while (isTaken(text));
        return text;
    }
    bool isTaken(const RefString& text) const {
        for (int32_t index = 0; index < m_workbook.getNameCount(); ++index)
            if (equalsIgnoreCase(m_workbook.getName(index)->getNameText().view(), text.view())) return true;
        return false;
    }

    xlsWorkbook& m_workbook;
    std::vector<std::pair<xlsDefinedName*, RefString>> m_renamed;
};

}  // namespace

// The temporary names have to last until the formulas are written, so they are set up first and
// live to the end. Styles follow the sheets because writing the sheets adds to them, for instance
// the looks of conditional formats.
void writePackage(XlsxWriter& save) {
    const NamesForLargerGrid names(save.workbook);
    save.writePart("", kWorkbookPart, "sheet.main", "workbook",
                   [&](XmlWriter& xml) { writeWorkbook(xml.root(), save); });
    // If the file has no theme, adding one would change the fonts of its shapes.
    if (!save.source) WriteTheme(save.packageWriter, kWorkbookPart, "xl/theme/theme1.xml");
    writeStyles(save);
    writeSharedStrings(save);
    const DocumentProperties properties = propertiesOf(save);
    writeCoreProps(save.packageWriter, save.source ? ChangedNow(properties.core) : MadeNow(properties.core));
    writeAppProps(save, properties);
    // With a source, the custom properties have already been copied as a part by copyBookParts,
    // and writing them here would add a second one.
    if (!save.source && !properties.custom.empty())
        WriteCustomPart(OpenCustomPart(save.packageWriter), properties.custom);
}

}  // namespace kx::xlsx::writer

namespace kx::xlsx {

namespace {

// `store` takes the finished package.
using Store = std::function<void(OpcWriter&)>;

// What the workbook's part is in a file that is new.
enum class BookKind : uint8_t { workbook, templateForOthers };

// `isOwnFile` means that the result takes the place of the workbook's file: macros and the content
// type are kept, and a loss of content is an error instead of being accepted.
struct SaveTarget {
    bool isOwnFile;
    BookKind kind;
    Store store;
};

// Makes one attempt with a writer of its own. Returns whether the sheets fit the format: the
// result is false if one has values beyond the last column of the larger grid, although the file
// has been stored by then.
bool Save(sheet::xlsWorkbook& workbook, const SaveTarget& target, bool takesOverParts) {
    using namespace writer;
    XlsxWriter save(workbook, takesOverParts);
    if (target.kind == BookKind::templateForOthers) save.bookType = PartType("template.main");
    if (save.source) {
        // A template stays one, and macros need a file that is called for them.
        OpcPackage& package = *save.source->file().package;
        copyBookParts(save, target.isOwnFile);
        const std::string type = package.contentTypes().getContentType(package.mainPart());
        // Comes after the choice by `kind` and overrides it, so a template or a workbook with
        // macros that is saved to its own file keeps its type.
        if (target.isOwnFile && !type.empty()) save.bookType = type;
    }
    writePackage(save);
    // Without a source, a workbook that was read from an XLSX file counts as having a loss, since
    // nothing of its parts has been taken over. The check comes before `store`, so a refused save
    // leaves the target as it was.
    const bool hasLoss = save.source ? save.source->hasLoss()
                                     : dynamic_cast<const XlsxWorkbook*>(workbook.source()) != nullptr;
    if (hasLoss && target.isOwnFile)
        throw EngineError(kErrorCannotWriteFile, "the file holds content that cannot be taken over");
    target.store(save.packageWriter);
    return std::ranges::none_of(
        workbook.sheets(), [](const auto& sheet) { return HasValuesBeyond(*sheet, kLargeGridColumns - 1); });
}

// Tries first with the parts of the workbook's file and, if one of them proves damaged, once more
// without them. The second attempt starts with an empty package and reports false even if it
// succeeds. For the own file of an XLSX workbook it throws, because leaving out the parts is a
// loss.
bool Save(sheet::xlsWorkbook& workbook, const SaveTarget& target) {
    workbook.recalculateForSave();
    try {
        return Save(workbook, target, true);
    } catch (const DamagedData&) {
        NoteCaughtError("save");  // a part of the workbook's file cannot be read
    }
    Save(workbook, target, false);
    return false;
}

}  // namespace

// The kind follows from the extension of the target, but Save lets it count only where the type of
// the workbook's own file does not take precedence.
bool XlsxFileSave(sheet::xlsWorkbook& workbook, const Utf8Text& target) {
    const auto* source = dynamic_cast<const sheet::PartialWorkbookSource*>(workbook.source());
    const bool isTemplate = PartKey(getExtension(target.str())) == "xltx";
    return Save(workbook, {.isOwnFile = sheet::IsFileOf(workbook, target),
                           .kind = isTemplate ? BookKind::templateForOthers : BookKind::workbook,
                           .store = [&](OpcWriter& package) {
                               package.commit(target, source ? source->password : u"");
                           }});
}

// The stream is treated like the workbook's own file, so macros and the type are kept and content
// that cannot be taken over makes the call throw before anything is written to the stream.
bool XlsxFileWrite(sheet::xlsWorkbook& workbook, CStream& target) {
    return Save(workbook, {.isOwnFile = true, .kind = BookKind::workbook, .store = [&](OpcWriter& package) {
                               package.write(target);
                           }});
}

}  // namespace kx::xlsx
