/*
 * Gathers what the source file has for one sheet beyond the workbook's own model, brings it to
 * today's cells and copies the parts it needs. The constructor does this in a fixed order: the
 * text of the part, the shapes, the elements, rules that came from other sheets, and then the
 * links, which are chosen by the ids in the texts gathered so far. Tables come last, since they
 * decide about filters and bring their own links. Afterwards the writer fetches elements by name:
 * finished ones from m_today, and others from m_text as they were in the file.
 */
#include "engine/ooxml/xlsx_writer/source/source_sheet.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/comment_threads.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_table.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// What the workbook has no place for, of the root and of its children.
constexpr std::string_view kTakenOver[] = {
    "sheetCalcPr",      "sortState",   "protectedRanges",       "scenarios",       "dataConsolidate",
    "customSheetViews", "phoneticPr",  "conditionalFormatting", "sheetProtection", "dataValidations",
    "customProperties", "cellWatches", "ignoredErrors",         "smartTags",       "legacyDrawingHF",
    "webPublishItems",  "extLst"};

// No element refers to these parts, but they belong to the sheet all the same.
constexpr std::string_view kPivotTable = "/pivotTable";
// Compared with the end of a link's type, as is kThreads.
constexpr std::string_view kUnnamedLinks[] = {kPivotTable, "/queryTable", "/tableSingleCells"};
constexpr std::string_view kThreads = "/threadedComment";
// Elements that a copy of the sheet can have too. The others have names or ids that only one sheet may have.
constexpr std::string_view kCopied[] = {"sheetCalcPr",     "protectedRanges", "scenarios",
                                        "phoneticPr",      "sheetProtection", "conditionalFormatting",
                                        "dataValidations", "ignoredErrors",   "extLst"};

// An extension goes as a whole if it refers to a part. As copyLinks runs later, it does not bring
// over a link just for that extension.
std::string WithoutLinks(const std::string& extensions) {
    return XmlSource{extensions}.withChildren([](XmlSource extension) {
        const bool hasLink = extension.text.find(" r:id=") != std::string_view::npos;
        return hasLink ? std::string() : std::string(extension.text);
    });
}

// The list with these rules behind its own.
std::string WithRules(XmlSource list, const std::string& rules) {
    const std::string longer = list.withContent(std::string(list.content()) + rules);
    // Not every list states its count. Where it does, the children are counted anew: one rule
    // added to a list of two gives 3.
    if (!list.attribute("count")) return longer;
    return XmlSource{longer}.withNumber("count", std::ssize(XmlSource{longer}.children()));
}

// The same for a list that is in one of the extensions. Without it they get that of another sheet.
std::string WithRulesOfExtension(XmlSource extensions, XmlSource other, XmlSource listOfOther,
                                 const std::string& rules) {
    bool isThere = false;
    const std::string longer = extensions.withChildren([&](XmlSource extension) {
        return extension.withChildren([&](XmlSource list) {
            // The first list of that name gets the rules; any further one stays as it is, so that
            // they are not added twice.
            if (isThere || list.name() != listOfOther.name()) return std::string(list.text);
            isThere = true;
            return WithRules(list, rules);
        });
    });
    if (isThere) return longer;
    // The extension and the list of the other sheet serve as a frame, because their attributes are
    // needed around the rules. The list is emptied first, so that rules which stayed there do not
    // come along, and its count becomes that of the moved ones.
    const std::string none = listOfOther.withContent("");
    return extensions.withContent(std::string(extensions.content()) +
                                  other.withContent(WithRules({none}, rules)));
}

bool IsPivotTableThere(const SourceParts& source, const SourceSheet& sheet, const std::string& part) {
    OpcPackage& package = *source.file().package;
    if (!package.hasItem(part)) return false;
    const std::string text = ReadSourcePart(package, part);
    const XmlSource location = XmlSource::RootOf(text).child("location");
    const std::optional<xlsCellRange> before = ParseRangeName(location.attribute("ref").value_or(""));
    const auto today = before ? source.cells().placeOf(sheet, *before) : std::nullopt;
    // If the part names no readable range, nothing speaks against it and it stays. Otherwise a
    // pivot table must lie on exactly the range where the cells are today.
    return !before || (today && sheet.sheet &&
                       std::ranges::count(source.cells().pivotTablesOn(*sheet.sheet), today->range) > 0);
}

}  // namespace

SourceSheetPart::SourceSheetPart(SourceParts* source, const xlsSheet& sheet, const std::string& part)
    : m_source(source), m_file(source ? source->cells().find(sheet) : nullptr) {
    try {
        // Kept as a member, because the elements that find() gives are views into it.
        if (m_file) m_text = ReadSourcePart(*source->file().package, m_file->part);
        const XmlSource root = m_file ? XmlSource::RootOf(m_text) : XmlSource();
        // Must come before readElements, which has the shapes filter the lists of objects and
        // controls.
        m_legacyShapes = std::make_unique<SourceLegacyShapes>(source, sheet, root);
        readElements(root);
        // Also for a sheet that is not in the file, as cells may have been moved to a new one. It
        // follows readElements so that the rules end up behind the sheet's own.
        if (source) takeMovedRules(sheet);
    } catch (const DamagedData&) {
        NoteCaughtError("save");
        source->noteLoss();
        // From here on the sheet counts as one that is not in the file: find() gives nothing, and
        // the tables below are added as new parts.
        m_file = nullptr;
        m_today.clear();
        m_legacyShapes = std::make_unique<SourceLegacyShapes>(nullptr, sheet, XmlSource());
    }
    if (m_file) copyOthers(part);
    // The sheet is const here, while copyTables needs one that can be changed, so it is fetched
    // from the workbook by its index.
    if (source) copyTables(*sheet.workbook().getSheet(sheet.index()), part);
}

void SourceSheetPart::copyOthers(const std::string& part) {
    const auto isOfOne = [](const auto& element) { return std::ranges::count(kCopied, element.first) == 0; };
    // Comes before copyLinks, so that an element which goes does not keep its links.
    if (isCopy()) std::erase_if(m_today, isOfOne);
    if (const auto extensions = m_today.find("extLst"); isCopy() && extensions != m_today.end())
        extensions->second = WithoutLinks(extensions->second);
    copyLinks(part);
    if (!isCopy()) copyThreads(part);
}

void SourceSheetPart::readElements(XmlSource root) {
    // These lists lead to shapes in the VML part, so SourceLegacyShapes decides which of their
    // entries stay.
    constexpr std::string_view kListsOfShapes[] = {"oleObjects", "controls"};
    for (const XmlSource& element : root.children()) {
        // The texts are appended because an element such as "conditionalFormatting" can occur
        // several times. What has no cells left adds nothing.
        if (std::ranges::count(kTakenOver, element.name()) > 0)
            m_today[std::string(element.name())] += ElementToday(element, m_source->cells(), *m_file);
        // Either may be within a choice.
        for (const std::string_view list : kListsOfShapes)
            if (element.name() == list ||
                (element.name() == "AlternateContent" && !element.descendants(list).empty()))
                m_today[std::string(list)] += m_legacyShapes->listToday(element);
    }
}

// Cells that were cut on another sheet have brought them along.
void SourceSheetPart::takeMovedRules(const xlsSheet& sheet) {
    const SourceCells& cells = m_source->cells();
    for (const SourceSheet* origin : cells.originsOf(sheet)) {
        // Lives only for this round of the loop, so whatever is kept from it has to be a string of
        // its own.
        const std::string part = ReadSourcePart(*m_source->file().package, origin->part);
        const XmlSource root = XmlSource::RootOf(part);
        bool hasSome = false;
        const auto moved = [&](const std::vector<XmlSource>& rules) {
            std::string text;
            for (const XmlSource rule : rules) text += RuleToday(rule, cells, *origin, sheet);
            hasSome |= !text.empty();
            return text;
        };
        // These elements lie directly in the worksheet, one beside the other, and need no list
        // around them.
        m_today["conditionalFormatting"] += moved(root.children("conditionalFormatting"));
        const XmlSource validation = root.child("dataValidations");
        if (const std::string rules = moved(validation.children()); !rules.empty()) {
            std::string& list = m_today["dataValidations"];
            // The count of 0 is just a start: WithRules replaces it with the number of children,
            // so two moved rules give count="2".
            if (list.empty()) list = "<dataValidations count=\"0\"></dataValidations>";
            list = WithRules({list}, rules);
        }
        for (const XmlSource extension : root.child("extLst").children()) {
            for (const XmlSource list : extension.children()) {
                // Other content of the extensions does not move with the cells. Rules are looked
                // for in these two lists alone.
                const bool hasRules =
                    list.name() == "conditionalFormattings" || list.name() == "dataValidations";
                const std::string rules = hasRules ? moved(list.children()) : "";
                if (rules.empty()) continue;
                std::string& extensions = m_today["extLst"];
                if (extensions.empty()) extensions = "<extLst></extLst>";
                extensions = WithRulesOfExtension({extensions}, extension, list, rules);
            }
        }
        // The moved texts may use prefixes that were declared at the root of their own sheet. The
        // empty root keeps those declarations for addNamespaces.
        if (hasSome) m_otherRoots.push_back(root.withContent(""));
    }
}

void SourceSheetPart::copyLinks(const std::string& part) {
    // "pageSetup" is not in m_today but can refer to a part too, so its text is searched along
    // with the others.
    std::string named(find("pageSetup").text);
    for (const auto& [name, text] : m_today) named += text;
    m_source->copyLinks(m_file->part, part, [&](const OpcRelationship& link) {
        // This test comes first: a pivot table that is gone must not come back, although no
        // element has to name it.
        if (link.type.ends_with(kPivotTable) && !IsPivotTableThere(*m_source, *m_file, link.target))
            return false;
        // The quotes keep "rId1" from being found in "rId10". A copy of the sheet gets just the
        // links that its elements name, and not those that belong to the original.
        return named.find('"' + link.id + '"') != named.npos ||
               (!isCopy() &&
                std::ranges::any_of(kUnnamedLinks, [&](auto kind) { return link.type.ends_with(kind); }));
    });
}

// Newer programs keep what was said and answered beside the comment of the cell, which sums it up for others.
// A thread whose comment has been changed or deleted goes.
void SourceSheetPart::copyThreads(const std::string& part) {
    OpcPackage& package = *m_source->file().package;
    for (const OpcRelationship& link : package.relationshipsOf(m_file->part).all()) {
        if (!link.type.ends_with(kThreads) || !package.hasItem(link.target)) continue;
        const std::string document = ReadSourcePart(package, link.target);
        const XmlSource root = XmlSource::RootOf(document);
        int32_t count = 0;
        const std::string threads = root.withChildren([&](XmlSource entry) -> std::string {
            // Empty if the cell of the entry is gone. It then has no "ref", and isSummedUp refuses
            // it.
            const std::string today = ElementToday(entry, m_source->cells(), *m_file);
            if (!isSummedUp(root, entry, {today})) return {};
            ++count;
            return today;
        });
        // Without any thread left, the part is not copied at all.
        if (count > 0)
            m_source->copyLinks(
                m_file->part, part, [&](const OpcRelationship& each) { return &each == &link; },
                Replaced(document, root.text, threads));
    }
}

// By the comment where the entry is today, which has the id of the thread's first one for its author.
bool SourceSheetPart::isSummedUp(XmlSource threads, XmlSource entry, XmlSource today) const {
    // A reply names the first entry of its thread by "parentId", while the first entry has no such
    // attribute and is known by its own id.
    const std::string id = AttributeText(entry, "parentId").value_or(AttributeText(entry, "id").value_or(""));
    const std::optional<CellPosition> cell = ParseCellName(today.attribute("ref").value_or(""));
    const std::vector<CellCommentRecord>& comments = m_file->sheet->comments.comments;
    const auto comment = std::ranges::find_if(comments, [&](const CellCommentRecord& each) {
        // An entry without a readable cell matches no comment, as an empty optional equals no
        // position.
        return cell == each.cell && each.author == AuthorOfThread(Utf8ToRefString(id));
    });
    if (comment == comments.end()) return false;
    const RefString text = comment->text();
    // The comment must still contain the text of each entry in the thread. With "Check this" and
    // the answer "Done", deleting "Done" from the comment makes the test fail for both, so the
    // thread does not stay in part.
    return std::ranges::all_of(threads.children(), [&](XmlSource each) {
        const bool isOfThread = AttributeText(each, "id") == id || AttributeText(each, "parentId") == id;
        return !isOfThread ||
               text.view().find(Utf8ToUtf16(each.child("text").characters())) != std::u16string_view::npos;
    });
}

void SourceSheetPart::copyTables(xlsSheet& sheet, const std::string& part) {
    OpcPackage& package = *m_source->file().package;
    const std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    const XmlSource own = find("autoFilter");
    const std::optional<xlsCellRange> ownRange = ParseRangeName(own.attribute("ref").value_or(""));
    const auto ownPlace = ownRange ? m_source->cells().placeOf(*m_file, *ownRange) : std::nullopt;
    // The sheet's filter today still touches the cells where its own filter from the file is now.
    const bool keepsOwnFilter = filter && ownPlace && filter->filterRange.intersects(ownPlace->range);
    // Without a filter of its own, the sheet showed that of its first table with one.
    bool isShownToCome = !own;
    std::string list;
    int32_t count = 0;
    for (const xlsTable& each : sheet.tables) {
        // A table that has no part in the file is passed over here.
        if (!package.hasItem(each.part)) continue;
        // A copied sheet or table has no links to look through, so it gets a new part below even
        // though it names that of the original.
        const std::vector<const OpcRelationship*> links =
            m_file && !isCopy() && !each.isCopy ? package.relationshipsOf(m_file->part)
                                                      .getRelationshipsByType(OfficeRelationshipType("table"))
                                                : std::vector<const OpcRelationship*>();
        const auto link = std::ranges::find_if(
            links, [&](const OpcRelationship* link) { return IsSamePart(link->target, each.part); });
        // False also for a table that was moved here from another sheet, since this sheet's part
        // has no link to it.
        const bool isAtHome = link != links.end();
        const std::string document = ReadSourcePart(package, each.part);
        const XmlSource root = XmlSource::RootOf(document);
        SourceTable table(root, each, sheet, m_source->cells(), isAtHome ? m_file : nullptr);
        // The table is no longer in the sheet and is not written. If its filter was the one that
        // the sheet showed, a later table must still not be taken for the first.
        if (!findTable(sheet, each.id)) {
            isShownToCome &= !table.isFilterShown();
            continue;
        }
        // Three cases: today's filter is that of this table and is saved in it; the file showed
        // this table's filter, but it is not the one of today, so it goes; or the table has a
        // filter while neither an earlier table nor the sheet's own has been kept, and it is
        // passed over.
        if (filter && filter->hasFilterRange() && table.takeFilter(*filter))
            m_hasFilterInTable = true;
        else if (table.isFilterShown() && isShownToCome)
            table.removeFilter();
        else if (table.hasFilter() && !m_hasFilterInTable && !keepsOwnFilter)
            table.passOverFilter();
        // Set after the test above, so that the first table with a shown filter still counts as
        // such in its own round.
        isShownToCome &= !table.isFilterShown();

        // The root is exchanged within the document, and what surrounds it stays. Copies need a
        // new number because two tables in a workbook must not have the same id; 0 stands for no
        // new one.
        const std::string text = Replaced(
            document, root.text, table.text(m_headings, each.isCopy ? m_source->nextTableNumber() : 0));
        std::string id = isAtHome ? (*link)->id : "";
        // At home, the link keeps its id and `text` takes the place of the part's content. The
        // filter picks this one link by its address, so `links` must point into the package.
        // Elsewhere the output makes a new part and gives the id.
        if (isAtHome)
            m_source->copyLinks(
                m_file->part, part, [&](const OpcRelationship& other) { return &other == *link; }, text);
        else
            id = m_source->addTable(part, each, text);
        list += "<tablePart r:id=\"" + id + "\"/>";
        ++count;
    }
    if (count > 0)
        m_today["tableParts"] =
            "<tableParts count=\"" + std::to_string(count) + "\">" + list + "</tableParts>";
}

// Looks among the children of the root first, and then one level below them. "sheetView" is found
// within "sheetViews" in this way. Elements from kTakenOver are not searched inside, since they go
// over as a whole.
XmlSource SourceSheetPart::find(std::string_view name) const {
    if (!m_file) return {};
    const std::vector<XmlSource> children = XmlSource::RootOf(m_text).children();
    const auto own = std::ranges::find(children, name, &XmlSource::name);
    if (own != children.end()) return *own;
    for (const XmlSource& child : children) {
        const bool hasParts = std::ranges::count(kTakenOver, child.name()) == 0;
        if (const XmlSource found = hasParts ? child.child(name) : XmlSource()) return found;
    }
    return {};
}

std::map<int32_t, XmlSource> SourceSheetPart::columns() const {
    std::map<int32_t, XmlSource> today;
    for (const XmlSource& column : find("cols").children("col")) {
        // The file counts columns from 1 and has the last one included: min="2" max="4" becomes 1
        // to 3. Ranges that are reversed or leave the sheet are skipped.
        const auto first = static_cast<int32_t>(column.number("min") - 1);
        const auto last = static_cast<int32_t>(column.number("max") - 1);
        if (first < 0 || first > last || last > kLastColumn) continue;
        // Columns that were deleted or are now on another sheet are left out. The others are
        // entered under their first column of today, and the first element stays if two meet
        // there.
        const auto place = m_source->cells().placeOf(*m_file, xlsCellRange::wholeColumns(first, last));
        if (place && place->sheet == m_file->sheet) today.emplace(place->range.firstCol, column);
    }
    return today;
}

// By the top left cell of today, for links whose cells are still on this sheet. The elements are
// views into m_text and must not outlive this object.
std::map<CellPosition, XmlSource> SourceSheetPart::links() const {
    std::map<CellPosition, XmlSource> today;
    for (const XmlSource& link : find("hyperlinks").children("hyperlink")) {
        const std::optional<xlsCellRange> range = ParseRangeName(link.attribute("ref").value_or(""));
        const auto place = range ? m_source->cells().placeOf(*m_file, *range) : std::nullopt;
        if (place && place->sheet == m_file->sheet) today.emplace(place->range.topLeft(), link);
    }
    return today;
}

FilterColumns SourceSheetPart::filterColumns() const {
    if (m_file) return ColumnsToday(find("autoFilter"), m_source->cells(), *m_file);
    // Without the file, no column has a counterpart there.
    return [](int32_t) { return std::nullopt; };
}

void SourceSheetPart::addNamespaces(XmlElementNode& root) const {
    if (m_file) AddNamespacesOf(XmlSource::RootOf(m_text), root);
    // Rules from other sheets may use prefixes that this sheet's own root does not declare.
    for (const std::string& other : m_otherRoots) AddNamespacesOf({other}, root);
}

void SourceSheetPart::addOtherAttributes(XmlElementNode& element, std::string_view known) const {
    // Macros know the sheet by it.
    AddOtherAttributes(element, find(element.name()), std::string(known) + (isCopy() ? " codeName" : ""));
}

void SourceSheetPart::addOtherChildren(XmlElementNode& element,
                                       std::initializer_list<std::string_view> names) const {
    // The children are taken from the file's element of the same name, with their text unchanged.
    for (const std::string_view name : names) AddSource(element, find(element.name()).child(name).text);
}

void SourceSheetPart::addElements(XmlElementNode& root, std::initializer_list<std::string_view> names) const {
    // The elements are written in the order of `names`, and the caller has to give them in the one
    // that the format asks for.
    for (const std::string_view name : names)
        if (const auto today = m_today.find(name); today != m_today.end()) AddSource(root, today->second);
}

}  // namespace kx::xlsx::writer
