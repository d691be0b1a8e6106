/*
 * Turns the property elements of tables, rows and cells into records of mostly optional values,
 * and combines such records level by level. The startElement methods choose a field by the
 * element's local name and hand borders and margins on to their own handlers. The applyOver
 * methods then lay a stronger record over a weaker one, where an empty field lets the weaker value
 * show through; fields they leave out are not inherited. A tracked change takes two calls:
 * KeepChange at its start, then endElement, which collects the markup.
 */
#include "engine/ooxml/docx_reader/parts/table_props.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/ooxml/docx_reader/parts/tracked_change.h"
#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

namespace {

using Direction = DocxCellProps::Direction;

constexpr int32_t kWholeWidth = 5000;  // fiftieths of a percent
// The upper limit for spans, for skipped grid columns and for the sizes of both kinds of bands.
constexpr int32_t kMostColumns = 1024;
// Used by both startElement and endElement of a cell, so that each element whose markup is kept at
// its start has it taken at its end.
constexpr std::string_view kCellChanges[] = {"cellIns", "cellDel", "cellMerge", "tcPrChange"};

// clang-format off
constexpr Named<std::optional<int32_t> DocxCellMargins::*> kMarginSides[] = {
    {"left", &DocxCellMargins::left}, {"start", &DocxCellMargins::left}, {"top", &DocxCellMargins::top},
    {"right", &DocxCellMargins::right}, {"end", &DocxCellMargins::right}, {"bottom", &DocxCellMargins::bottom}};
constexpr Named<TextAnchor> kVerticalAlignments[] = {
    {"top", TextAnchor::top}, {"center", TextAnchor::middle}, {"bottom", TextAnchor::bottom}};
constexpr Named<Direction> kDirections[] = {
    {"lrTb", Direction::lrTb}, {"lrTbV", Direction::lrTbV}, {"tbRlV", Direction::tbRlV},
    {"tbRl", Direction::tbRl}, {"btLr", Direction::btLr}};
// clang-format on

std::optional<DocxTableWidth> ReadWidth(const AttributeReader& attributes) {
    const std::string_view type = attributes.text("w:type");
    // A percentage is handled as a fraction of the whole, limited to 2 and scaled back to
    // fiftieths: 0.5 becomes 2500, and no value exceeds 10000. Types other than "pct", "auto" and
    // "nil", even a missing one, are read as twips.
    DocxTableWidth width{.isPercent = type == "pct"};
    if (width.isPercent)
        width.value = ToInt(std::min(ParseFraction(attributes.text("w:w"), kWholeWidth).value_or(0), 2.0) *
                            kWholeWidth);
    else if (type != "auto" && type != "nil")
        SetIfGiven(width.value, ReadTwips(attributes, "w:w"));
    // Zero, negative, unreadable and automatic widths all end as no width, so they do not replace
    // one from a weaker level in applyOver.
    return width.value > 0 ? std::optional(width) : std::nullopt;
}

word::TablePosition ReadPosition(const AttributeReader& attributes) {
    auto length = [&](std::string_view name) { return ReadTwips(attributes, name).value_or(0); };
    // Missing offsets count as 0. The vertical base starts as the margin, and the anchor
    // attributes are applied on top of these starting values.
    word::Placement placement{{.offset = length("w:tblpX")},
                              {.base = word::AxisPlacement::Base::margin, .offset = length("w:tblpY")}};
    SetPlacementBase(placement.horizontal, attributes.text("w:horzAnchor"));
    SetPlacementBase(placement.vertical, attributes.text("w:vertAnchor"));
    SetPlacementAlignment(placement.horizontal, attributes.text("w:tblpXSpec"));
    SetPlacementAlignment(placement.vertical, attributes.text("w:tblpYSpec"));
    return {placement,
            {length("w:leftFromText"), length("w:topFromText"), length("w:rightFromText"),
             length("w:bottomFromText")}};
}

// Older files have only the bits of w:val instead of attributes (ECMA-376 Part 4, 14.3.12).
DocxTableLook ReadLook(const AttributeReader& attributes) {
    constexpr uint32_t kFirstRow = 0x20, kLastRow = 0x40, kFirstColumn = 0x80, kLastColumn = 0x100,
                       kNoRowBands = 0x200, kNoColumnBands = 0x400;
    // Each attribute wins over its bit, and the bits fill in only for attributes that are absent.
    // For example, 04A0 alone is 0x400 + 0x80 + 0x20: first row, first column and row bands are
    // on, column bands are off. The two band bits mean "no bands", hence the negation; with
    // neither bits nor attributes, both kinds of bands are on and the rest is off.
    const uint32_t bits = attributes.hex("w:val").value_or(0);
    return {.firstRow = attributes.flag("w:firstRow").value_or(bits & kFirstRow),
            .lastRow = attributes.flag("w:lastRow").value_or(bits & kLastRow),
            .firstColumn = attributes.flag("w:firstColumn").value_or(bits & kFirstColumn),
            .lastColumn = attributes.flag("w:lastColumn").value_or(bits & kLastColumn),
            .rowBands = !attributes.flag("w:noHBand").value_or(bits & kNoRowBands),
            .columnBands = !attributes.flag("w:noVBand").value_or(bits & kNoColumnBands)};
}

}  // namespace

// A value of 2500 with a whole of 9000 twips gives 9000 * 2500 / 5000 = 4500. A width in twips
// ignores `whole`.
int32_t DocxTableWidth::inTwips(int32_t whole) const {
    return isPercent ? MulDivRound(whole, value, kWholeWidth) : value;
}

void DocxCellMargins::applyOver(const DocxCellMargins& source) {
    // Left and right come up twice because the table lists two names for each; the second pass
    // just sets the same value again.
    for (const auto& [name, side] : kMarginSides) SetIfGiven(this->*side, source.*side);
}

void DocxCellMargins::startElement(ElementEvent& event) {
    event.skip = true;
    if (const auto side = ValueOfName(kMarginSides, XmlLocalName(event.name)))
        this->*(*side) = ReadTwips(AttributeReader(event), "w:w", 0);
}

void DocxTableProps::applyOver(const DocxTableProps& source) {
    // A generic lambda, so that one list of fields serves both the mutable target and the const
    // source and their order cannot differ. A new inheritable field must be added to it. Position
    // and look are replaced as a whole, while borders and margins are combined by their own
    // applyOver.
    auto values = [](auto& props) {
        return std::tie(props.width, props.hasFixedLayout, props.indent, props.justification, props.position,
                        props.bidiVisual, props.rowBandSize, props.columnBandSize, props.look);
    };
    Overlay(values(*this), values(source));
    borders.applyOver(source.borders);
    cellMargins.applyOver(source.cellMargins);
}

void DocxTableProps::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "tblStyle")
        styleId = attributes.text("w:val");
    else if (name == "tblW")
        width = ReadWidth(attributes);
    else if (name == "tblLayout")
        hasFixedLayout = attributes.text("w:type") == "fixed";
    else if (name == "tblInd")
        indent = ReadTwips(attributes, "w:w");
    else if (name == "jc")
        justification = ReadJustification(attributes);
    else if (name == "tblpPr")
        position = ReadPosition(attributes);
    else if (name == "bidiVisual")
        bidiVisual = ReadOnOff(attributes);
    else if (name == "tblStyleRowBandSize")
        rowBandSize = attributes.number("w:val", 1, kMostColumns);
    else if (name == "tblStyleColBandSize")
        columnBandSize = attributes.number("w:val", 1, kMostColumns);
    else if (name == "tblLook")
        look = ReadLook(attributes);
    else if (name == "tblBorders")
        HandChildrenTo(borders, event);
    else if (name == "tblCellMar")
        HandChildrenTo(cellMargins, event);
    else if (name == "tblPrChange")
        KeepChange(event);
    else
        event.skip = true;
}

void DocxTableProps::endElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "tblPrChange") changes = TakeMarkup(event.reader);
}

void DocxRowProps::applyOver(const DocxRowProps& source) {
    auto values = [](auto& props) {
        return std::tie(props.height, props.hasExactHeight, props.cantSplit, props.tblHeader);
    };
    Overlay(values(*this), values(source));
}

void DocxRowProps::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    // Set before the branches because KeepChange has to turn it off again for tracked changes,
    // whose content is still needed.
    event.skip = true;
    if (name == "trHeight") {
        // An automatic or unreadable height is stored as 0 instead of being left empty, so it
        // still overrides a weaker level: "auto" over an exact height of 400 gives 0 and not
        // exact.
        height = attributes.text("w:hRule") == "auto" ? 0 : ReadTwips(attributes, "w:val", 0).value_or(0);
        hasExactHeight = height > 0 && attributes.text("w:hRule") == "exact";
    } else if (name == "cantSplit") {
        cantSplit = ReadOnOff(attributes);
    } else if (name == "tblHeader") {
        tblHeader = ReadOnOff(attributes);
    } else if (name == "gridBefore") {
        SetIfGiven(gridBefore, attributes.number("w:val", 0, kMostColumns));
    } else if (name == "gridAfter") {
        SetIfGiven(gridAfter, attributes.number("w:val", 0, kMostColumns));
    } else if (name == "del" || name == "ins" || name == "trPrChange") {
        // Accumulates, since a row may have several of these elements and a later one must not
        // clear the deletion.
        deleted |= name == "del";
        if (name == "ins") inserted = std::make_shared<word::TrackedChange>(ReadTrackedChange(event));
        KeepChange(event);
    }
}

// Needs no check of the name as long as startElement asks for an end only through KeepChange. The
// markup is appended because insertion, deletion and changed properties can occur in the same row.
void DocxRowProps::endElement(ElementEvent& event) { changes += TakeMarkup(event.reader); }

void DocxCellProps::applyOver(const DocxCellProps& source) {
    auto values = [](auto& props) { return std::tie(props.vAlign, props.textDirection, props.shading); };
    Overlay(values(*this), values(source));
    borders.applyOver(source.borders);
    margins.applyOver(source.margins);
}

// Works by exchanging the roles: the record becomes a copy of `source`, and its former values are
// applied over that. The copy also brings the fields of `source` that are not inherited, so these
// must be put back one by one; a gridSpan of 3 here stays 3 whatever `source` has. Any new field
// that is not inherited has to be added to this list.
void DocxCellProps::applyUnder(const DocxCellProps& source) {
    DocxCellProps own = std::exchange(*this, source);
    applyOver(own);
    width = own.width;
    gridSpan = own.gridSpan;
    continuesBefore = own.continuesBefore;
    vMerge = own.vMerge;
    hidesMark = own.hidesMark;
    changes = own.changes;
}

// For both kinds of merging, a missing w:val means that the cell continues the one before it, and
// only "restart" begins a new merged cell. Merge::none therefore remains only where there is no
// vMerge element. An unreadable gridSpan keeps the default of 1.
void DocxCellProps::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "tcW")
        width = ReadWidth(attributes);
    else if (name == "tcBorders")
        HandChildrenTo(borders, event);
    else if (name == "shd")
        shading.emplace(attributes);
    else if (name == "vAlign")
        attributes.update("w:val", kVerticalAlignments, vAlign);
    else if (name == "gridSpan")
        SetIfGiven(gridSpan, attributes.number("w:val", 1, kMostColumns));
    else if (name == "hMerge")
        continuesBefore = attributes.text("w:val") != "restart";
    else if (name == "vMerge")
        vMerge = attributes.text("w:val") == "restart" ? Merge::restart : Merge::continuation;
    else if (name == "hideMark")
        hidesMark = ReadOnOff(attributes);
    else if (name == "tcMar")
        HandChildrenTo(margins, event);
    else if (name == "textDirection")
        attributes.update("w:val", kDirections, textDirection);
    else if (std::ranges::find(kCellChanges, name) != std::end(kCellChanges))
        KeepChange(event);
    else
        event.skip = true;
}

void DocxCellProps::endElement(ElementEvent& event) {
    if (std::ranges::find(kCellChanges, XmlLocalName(event.name)) != std::end(kCellChanges))
        changes += TakeMarkup(event.reader);
}

}  // namespace kx::docx
