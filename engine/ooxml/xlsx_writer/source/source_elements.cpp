/*
 * Rewrites XML from the file so that its ranges and formulas name the cells where they are today.
 * `ElementToday` and `RuleToday` pass an element of a sheet to `ElementMover`, which descends
 * through it and asks `SourceCells` where things went. `PartToday` picks by content type what to
 * do with a whole part. In the mover an empty text means that the element is gone, and a parent
 * that loses all of its children goes with them. The remaining functions carry attributes and
 * namespaces from the file over to elements that are written anew.
 */
#include "engine/ooxml/xlsx_writer/source/source_elements.h"

#include <algorithm>
#include <ranges>

#include "engine/common/text/utf8.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/ooxml/xlsx_writer/source/source_chart.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/model/cells/stored_formula.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

bool IsOneOf(std::string_view name, std::initializer_list<std::string_view> names) {
    return std::ranges::count(names, name) > 0;
}

// The cells of a rule. Its formulas are written for the first of them.
struct RuleCells {
    std::string text;  // today; empty when they are gone
    // In the file: the corner that comes before the others by `IsBefore`, even if its range is
    // gone, because the formulas were written for it.
    CellPosition first;
    // The corner of the range that leads `text`, for which the saved formulas have to be written.
    CellPosition firstToday;
    // A range that is still there, and its present place. The first range may be gone, or new.
    CellPosition kept;
    CellPosition keptToday;
    const xlsSheet* home = nullptr;  // where that is; null when it is gone
};

// No element of the format is as deep.
constexpr int32_t kDeepestElement = 64;

// Going from row 2, column 0 to row 5, column 1 shifts the formula by 3 rows and 1 column.
RefString MovedBetween(const RefString& formula, CellPosition from, CellPosition to) {
    return from == to ? formula : OffsetFormulaText(formula.view(), to.row - from.row, to.col - from.col);
}

// Whether formulas count from this cell rather than from the other one, of those that begin ranges.
bool IsBefore(CellPosition cell, CellPosition other) { return cell.transposed() < other.transposed(); }

// Moves one element with all that is in it. It holds only references, so the cells and both sheets
// must outlive it.
class ElementMover {
public:
    // The sheet must still exist here, as its pointer is dereferenced. The other constructor also
    // takes a source sheet that is gone.
    ElementMover(const SourceCells& cells, const SourceSheet& sheet)
        : ElementMover(cells, sheet, *sheet.sheet) {}
    // For what is on another sheet today.
    ElementMover(const SourceCells& cells, const SourceSheet& sheet, const xlsSheet& target)
        : m_cells(cells), m_sheet(sheet), m_target(target) {}

    // Returns the element as it should be saved, or an empty text if its cells are gone. `rule` is
    // the nearest element around it that lists cells, from which the formulas inside count; null
    // means that they count from no particular cell.
    std::string move(XmlSource element, const RuleCells* rule = nullptr, int32_t depth = 0) const {
        if (depth > kDeepestElement) return std::string(element.text);
        const std::string_view name = element.name();
        // Only a leaf holds the formula itself. In extensions `formula1` wraps an `f`, so it is
        // passed by here and its child is changed on the way down.
        if (IsOneOf(name, {"formula", "formula1", "formula2", "f"}) && element.children().empty())
            return element.withContent(EscapedXml(formulaToday(element.characters(), rule)));

        // The corners of an anchor are set by `withCornersToday` when their parent is visited.
        if (IsOneOf(name, {"from", "to"}) && element.child("row")) return std::string(element.text);

        std::string text = withLinkedCells(element);
        const std::optional<RuleCells> own = listedToday(element);
        if (own) {
            // Scenarios only name the cells of their results.
            if (own->text.empty() && name != "scenarios") return {};
            text = withListedCells({text}, own->text);
            // From here on the formulas count from this element's own cells, for its children too.
            // `own` lives until they are done, so the pointer stays valid.
            rule = &*own;
        }
        const std::string_view cells =
            IsOneOf(name, {"cellWatch", "inputCells", "singleXmlCell"}) ? "r" : "ref";
        if (const auto range = element.attribute(cells)) {
            // An element with a `ref` that leads to no cell on the target sheet is dropped with
            // all its content.
            const RuleCells today = rangesToday(*range, false);
            if (today.text.empty()) return {};
            text = XmlSource{text}.withAttribute(cells, today.text);
        }
        // The limit of a colour scale, data bar or icon set can be a formula, which counts from
        // the cells of the rule as those in `formula` do.
        if (const auto value = name == "cfvo" ? AttributeText(element, "val") : std::nullopt)
            text = XmlSource{text}.withAttribute("val", EscapedXml(formulaToday(*value, rule)));
        return withMovedChildren({text}, rule, depth + 1);
    }

private:
    // An anchor has its corners in cells, and a control its value and its list.
    std::string withLinkedCells(XmlSource element) const {
        std::string text =
            element.child("from").child("row") ? withCornersToday(element) : std::string(element.text);
        // These formulas belong to a control or shape and not to a rule, so they are passed on
        // without one. Empty attributes stay empty.
        for (const char* linked : {"textlink", "linkedCell", "listFillRange"})
            if (const auto formula = AttributeText(element, linked); formula && !formula->empty())
                text = XmlSource{text}.withAttribute(linked, EscapedXml(formulaToday(*formula, nullptr)));
        return text;
    }

    // The cells to which a rule applies. Extensions have them in a child instead of an attribute.
    std::optional<RuleCells> listedToday(XmlSource element) const {
        // Only these two can be copied along with cells and so apply to more ranges than the file
        // lists.
        const bool isRule = IsOneOf(element.name(), {"conditionalFormatting", "dataValidation"});
        if (const auto ranges = element.attribute("sqref")) return rangesToday(*ranges, isRule);
        if (const XmlSource ranges = element.child("sqref")) return rangesToday(ranges.characters(), isRule);
        return std::nullopt;
    }

    static std::string withListedCells(XmlSource element, const std::string& cells) {
        // Without any cells the attribute is removed, not left empty. This happens only to
        // `scenarios`, as `move` has dropped other elements by then.
        if (element.attribute("sqref"))
            return element.withAttribute(
                "sqref", cells.empty() ? std::nullopt : std::optional<std::string_view>(cells));
        return element.withChildren([&](XmlSource child) {
            return child.name() == "sqref" ? child.withContent(cells) : std::string(child.text);
        });
    }

    // ECMA-376 20.5.2.5: an anchor, which may have only its first corner in a cell.
    std::string withCornersToday(XmlSource anchor) const {
        const auto cellOf = [](XmlSource marker) {
            const auto indexOf = [&](std::string_view name, int32_t last) {
                // An index that is missing or out of bounds counts as 0. The numbers in anchors
                // begin at 0, so they serve as positions directly.
                return ParseBounded(marker.child(name).characters(), 0, last).value_or(0);
            };
            return CellPosition{indexOf("row", kLastRow), indexOf("col", kLastColumn)};
        };
        const XmlSource from = anchor.child("from"), to = anchor.child("to");
        // An anchor with only a first corner is treated as a box of one cell.
        const xlsCellRange box(cellOf(from), cellOf(to ? to : from));
        const xlsCellRange today = box.isInvalid() ? box : m_cells.boxToday(m_sheet, box);
        // Changes just the row and the column, so the offsets of the corner within its cell are
        // kept.
        const auto withCell = [](XmlSource marker, CellPosition cell) {
            return marker.withChildren([&](XmlSource child) {
                if (child.name() == "row") return child.withContent(std::to_string(cell.row));
                if (child.name() == "col") return child.withContent(std::to_string(cell.col));
                return std::string(child.text);
            });
        };
        return anchor.withChildren([&](XmlSource child) {
            if (child.name() == "from") return withCell(child, today.topLeft());
            if (child.name() == "to") return withCell(child, today.bottomRight());
            return std::string(child.text);
        });
    }

    // Moves the children and drops those that come back empty. If one of 3 goes, a `count` of 3
    // becomes 2; if all go, so does the element. One that had no children to begin with stays.
    std::string withMovedChildren(XmlSource element, const RuleCells* rule, int32_t depth) const {
        int32_t count = 0, left = 0;
        const std::string text = element.withChildren([&](XmlSource child) {
            // A `sqref` child already has its new cells from `withListedCells`.
            std::string moved = child.name() == "sqref" ? std::string(child.text) : move(child, rule, depth);
            ++count;
            left += !moved.empty();
            return moved;
        });
        if (count > 0 && left == 0) return {};
        return count != left && element.attribute("count") ? XmlSource{text}.withNumber("count", left) : text;
    }

    // Translates a list of ranges separated by spaces and gathers what `formulaToday` needs to
    // shift formulas. The text stays empty if no range is left on the target sheet.
    RuleCells rangesToday(std::string_view ranges, bool isRule) const {
        RuleCells rule;
        std::optional<CellPosition> first;
        for (const auto word : std::views::split(ranges, ' ')) {
            const std::string_view text(word.begin(), word.end());
            const std::optional<xlsCellRange> range = ParseRangeName(text);
            // Words that are no range are skipped, among them the empty ones between two spaces.
            if (!range) continue;
            // Taken before asking whether the range still exists, as the formulas in the file
            // count from it either way.
            if (!first || IsBefore(range->topLeft(), *first)) first = range->topLeft();
            for (const xlsCellRange& today : cellsToday(*range, isRule)) {
                if (!IsOnSheet(today)) continue;
                // Runs once, for the first range that still has a place. If no kept part of it is
                // found, its old and new corners serve instead, and `home` stays null.
                if (rule.text.empty()) {
                    const auto kept = m_cells.findKept(m_sheet, *range, m_target);
                    rule.kept = kept ? kept->before : range->topLeft();
                    rule.keptToday = kept ? kept->today : today.topLeft();
                    rule.home = kept ? kept->sheet : nullptr;
                }
                // Programs do not agree on what the formulas count from unless it is the first of the list.
                const bool isFirst = rule.text.empty() || IsBefore(today.topLeft(), rule.firstToday);
                // The earliest range must lead the list, so a new one that comes before goes to
                // the front: if "D4:D6" is there and A1:A2 follows, the text becomes "A1:A2
                // D4:D6".
                if (isFirst) rule.firstToday = today.topLeft();
                const std::string name = RangeText(today, text);
                rule.text = rule.text.empty() ? name
                            : isFirst         ? name + ' ' + rule.text
                                              : rule.text + ' ' + name;
            }
        }
        rule.first = first.value_or(CellPosition());
        return rule;
    }

    // A rule can have several places today, but anything else has at most one, and none if it went
    // to a sheet other than the target.
    std::vector<xlsCellRange> cellsToday(const xlsCellRange& range, bool isRule) const {
        if (isRule) return m_cells.cellsOfRule(m_sheet, range, m_target);
        const auto place = m_cells.placeOf(m_sheet, range);
        return place && place->sheet == &m_target ? std::vector{place->range} : std::vector<xlsCellRange>();
    }

    // Goes by way of a range whose old and new places are both known. If the first cell was in row
    // 0 and the kept range in row 4, the formula is shifted down by 4 rows and then updated there.
    // If the kept range is in row 6 today and the first one in row 2, it is shifted back up by 4.
    std::string formulaToday(std::string_view formula, const RuleCells* rule) const {
        RefString text = Utf8ToEngineString(formula);
        if (rule) text = MovedBetween(text, rule->first, rule->kept);
        // Left out only for a rule without a kept range whose sheet is gone too, as there is then
        // no place to update it from. Otherwise the formula is updated for the sheet of the kept
        // range, or for the target if there is none.
        if (!rule || rule->home || m_sheet.sheet)
            text = m_cells.formulaToday(text.view(), &m_sheet, rule && rule->home ? rule->home : &m_target);
        if (rule) text = MovedBetween(text, rule->keptToday, rule->firstToday);
        return EscapedText(text);
    }

    const SourceCells& m_cells;
    const SourceSheet& m_sheet;
    // The sheet on which the element is saved, which need not be the one it was read from.
    const xlsSheet& m_target;
};

// ---- Parts

std::string WithRoot(const std::string& document, const std::function<std::string(XmlSource)>& change) {
    // `root` refers to the text of `document`, so what surrounds the root element can be kept as
    // it is.
    const XmlSource root = XmlSource::RootOf(document);
    return Replaced(document, root.text, change(root));
}

// A pivot table, or the cells that an XML map fills.
std::string SheetPartToday(const XlsxWorkbook& file, const std::string& part, std::string_view kind,
                           const std::string& document) {
    const auto& sheets = file.cells.sheets();
    // The part doesn't say on which sheet it is, so the sheet is found by its links of this kind.
    const auto home = std::ranges::find_if(sheets, [&](const SourceSheet& sheet) {
        const std::vector<std::string> parts = file.package->findParts(sheet.part, kind);
        return std::ranges::any_of(parts, [&](const std::string& each) { return IsSamePart(each, part); });
    });
    // Without a sheet today there is no place to move to, and `ElementMover` could not be made.
    if (home == sheets.end() || !home->sheet) return document;
    return WithRoot(document, [&](XmlSource root) {
        return root.withChildren([&](XmlSource child) {
            if (child.name() == "singleXmlCell") return ElementMover(file.cells, *home).move(child);
            if (child.name() != "location") return std::string(child.text);
            const std::string moved = ElementMover(file.cells, *home).move(child);
            // A mapped cell may vanish, but a pivot table must have a `location`, so the old one
            // stays when its cells are gone.
            return moved.empty() ? std::string(child.text) : moved;
        });
    });
}

// Updates range and sheet name together, as the cells may have moved to another sheet or their
// sheet may have a new name. A source that is given by a name instead of a `ref`, or whose cells
// are gone, stays as it is.
std::string PivotSourceToday(const XlsxWorkbook& file, const std::string& document) {
    return WithRoot(document, [&](XmlSource root) {
        return root.withDescendants("worksheetSource", [&](XmlSource source) {
            const std::string name = AttributeText(source, "sheet").value_or("");
            const SourceSheet* sheet = file.cells.findByName(Utf8ToEngineString(name).view());
            const auto range = ParseRangeName(source.attribute("ref").value_or(""));
            const auto place = sheet && range ? file.cells.placeOf(*sheet, *range) : std::nullopt;
            if (!place) return std::string(source.text);
            const std::string moved =
                source.withAttribute("ref", RangeText(place->range, source.attribute("ref").value_or("")));
            return XmlSource{moved}.withAttribute("sheet", EscapedXml(EscapedText(place->sheet->name())));
        });
    });
}

}  // namespace

std::string ElementToday(XmlSource element, const SourceCells& cells, const SourceSheet& sheet) {
    // Copied rules have more cells than the file lists even if nothing has moved. `extLst` is
    // included because extensions hold rules of their own.
    const bool mayHaveRules =
        IsOneOf(element.name(), {"conditionalFormatting", "dataValidation", "dataValidations", "extLst"});
    return cells.areInPlace() && !(mayHaveRules && cells.haveCopiedRules())
               ? std::string(element.text)
               : ElementMover(cells, sheet).move(element);
}

// Has no shortcut for cells in place, since the target may be another sheet than that of the file.
std::string RuleToday(XmlSource rule, const SourceCells& cells, const SourceSheet& sheet,
                      const xlsSheet& target) {
    return ElementMover(cells, sheet, target).move(rule);
}

// Filters number their columns from the left edge of their range. In B1:D10 the number 2 means
// column 1 + 2 = 3, so D1:D10 is looked up, and the answer is its column on the sheet today, not a
// number within the filter. The function keeps references to `cells` and `sheet`, which must
// outlive it.
FilterColumns ColumnsToday(XmlSource filter, const SourceCells& cells, const SourceSheet& sheet) {
    const std::optional<xlsCellRange> range = ParseRangeName(filter.attribute("ref").value_or(""));
    return [range, &cells, &sheet](int32_t number) -> std::optional<int32_t> {
        if (!range) return std::nullopt;
        const int32_t col = range->firstCol + number;
        const auto place = cells.placeOf(sheet, {range->firstRow, col, range->lastRow, col});
        return place ? std::optional(place->range.firstCol) : std::nullopt;
    };
}

// Nothing means that the part can be copied unchanged.
std::optional<std::string> PartToday(const XlsxWorkbook& file, const std::string& part) {
    const std::string type = file.package->contentTypes().getContentType(part);
    // Charts come before the check for moved cells, because their cached values can be out of date
    // even when every cell is in place.
    if (type.ends_with("drawingml.chart+xml")) return ChartToday(file, part);
    if (file.cells.areInPlace()) return std::nullopt;
    for (const std::string kind : {"pivotTable", "tableSingleCells"})
        if (type.ends_with(kind + "+xml"))
            return SheetPartToday(file, part, kind, ReadSourcePart(*file.package, part));
    if (type.ends_with("pivotCacheDefinition+xml"))
        return PivotSourceToday(file, ReadSourcePart(*file.package, part));
    return std::nullopt;
}

// A file may have chosen another prefix.
std::optional<std::string> AttributeText(XmlSource element, std::string_view name) {
    for (const XmlSource::Attribute& each : element.attributes()) {
        // Prefixes are ignored only if both names have one: "r:id" also finds "rel:id", but "id"
        // does not find "r:id".
        const bool isIt =
            each.name == name || (name.find(':') != name.npos && each.name.find(':') != name.npos &&
                                  XmlLocalName(each.name) == XmlLocalName(name));
        // The raw value is wrapped in an element so that reading its characters resolves entities
        // such as `&lt;`.
        if (isIt) return XmlSource{"<text>" + std::string(each.value) + "</text>"}.characters();
    }
    return std::nullopt;
}

// Lets the XML writer escape the text as an attribute and cuts the raw value out again, so the
// result can be put into attributes and content alike.
std::string EscapedXml(std::string_view text) {
    const std::string element =
        ElementText([&](XmlElementNode& root) { root.addChildElement("text").addAttribute("val", text); });
    return std::string(XmlSource{element}.attribute("val").value_or(""));
}

// `known` lists names separated by spaces, which the caller handles itself. Attributes that the
// element already has are not overwritten.
void AddOtherAttributes(XmlElementNode& element, XmlSource source, std::string_view known) {
    // The spaces at both ends let whole names be compared, so that a known "idx" does not hide an
    // "id".
    const std::string words = ' ' + std::string(known) + ' ';
    for (const XmlSource::Attribute& each : source.attributes()) {
        const bool isKnown = words.find(' ' + std::string(each.name) + ' ') != words.npos;
        if (!isKnown && !element.findAttribute(each.name))
            element.addAttribute(each.name, AttributeText(source, each.name).value_or(""));
    }
}

// Elements copied as text need the prefixes of their old root. `mc:Ignorable` comes along with the
// declarations, as it refers to prefixes by name. What the new root already has takes precedence.
void AddNamespacesOf(XmlSource sourceRoot, XmlElementNode& root) {
    for (const XmlSource::Attribute& each : sourceRoot.attributes()) {
        const bool isNeeded = each.name.starts_with("xmlns") || each.name == "mc:Ignorable";
        if (isNeeded && !root.findAttribute(each.name)) root.addAttribute(each.name, each.value);
    }
}

}  // namespace kx::xlsx::writer
