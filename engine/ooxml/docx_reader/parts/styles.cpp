/*
 * Reads the styles part into a list of styles and makes the formats of each complete. While
 * parsing, DocxStyleList creates the styles and DocxStyle and DocxFormats read their contents,
 * which hold just what a style states itself. resolve() must follow once the part is read, as it
 * adds what styles inherit from their base and from lists; find() then gives complete formats.
 * docDefaults stay separate and are not merged into the styles.
 */
#include "engine/ooxml/docx_reader/parts/styles.h"

#include <unordered_set>

#include "engine/office/common/office_styles.h"
#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

namespace {

constexpr Named<DocxStyle::Type> kTypes[] = {{"character", DocxStyle::Type::character},
                                             {"table", DocxStyle::Type::table},
                                             {"numbering", DocxStyle::Type::numbering}};
// clang-format off
constexpr Named<DocxStyle::Condition> kConditions[] = {
    {"band1Vert", DocxStyle::band1Vert}, {"band2Vert", DocxStyle::band2Vert}, {"band1Horz", DocxStyle::band1Horz},
    {"band2Horz", DocxStyle::band2Horz}, {"firstCol", DocxStyle::firstCol}, {"lastCol", DocxStyle::lastCol},
    {"firstRow", DocxStyle::firstRow}, {"lastRow", DocxStyle::lastRow}, {"nwCell", DocxStyle::nwCell},
    {"neCell", DocxStyle::neCell}, {"swCell", DocxStyle::swCell}, {"seCell", DocxStyle::seCell}};
// clang-format on

void inheritFrom(DocxStyle& style, const DocxStyle* base, const DocxNumbering& numbering) {
    // Completes one style in place. `base` must have been completed before, because just one step
    // of the chain is looked at.
    DocxNumPr& numPr = style.formats.paraProps.numPr;
    // A style may name a list without a level; the list then knows which of its levels belongs to
    // the style. This has to precede ApplyParaProps, which uses the level.
    if (auto list = numbering.resolveNumbering(numPr.numId.value_or(DocxNumPr::kNoList)); list && !numPr.ilvl)
        numPr.ilvl = list->levelOfStyle(style.styleId);

    DocxFormats formats = base ? base->formats : DocxFormats();
    // Paragraph properties are merged apart, because those of the list level belong between the
    // base and the style. applyOver below merges them too, but without the list, so its result is
    // replaced by this one.
    DocxParaProps paragraph = formats.paraProps;
    ApplyParaProps(paragraph, style.formats.paraProps, numbering);
    formats.applyOver(style.formats);
    formats.paraProps = std::move(paragraph);
    style.formats = std::move(formats);

    // A condition is inherited as a whole: a style with its own firstRow takes nothing from the
    // firstRow of its base. Inherited ones are shared, not copied.
    for (size_t i = 0; base && i < style.conditions.size(); ++i)
        if (!style.conditions[i]) style.conditions[i] = base->conditions[i];
}

}  // namespace

void DocxFormats::applyOver(const DocxFormats& source) {
    runProps.applyOver(source.runProps);
    paraProps.applyOver(source.paraProps);
    tableProps.applyOver(source.tableProps);
    rowProps.applyOver(source.rowProps);
    cellProps.applyOver(source.cellProps);
    hasTextFormats |= source.hasTextFormats;
    hasCellFormats |= source.hasCellFormats;
}

void DocxFormats::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // These flags record that such an element was present, even if it is empty.
    hasTextFormats |= name == "rPr" || name == "pPr";
    hasCellFormats |= name == "tcPr";
    // The contents go to the handler of that kind of properties. w:rPrDefault and w:pPrDefault
    // merely wrap w:rPr and w:pPr, so they are entered and the inner element arrives here.
    if (name == "rPr")
        HandChildrenTo(runProps, event);
    else if (name == "pPr")
        HandChildrenTo(paraProps, event);
    else if (name == "tblPr")
        HandChildrenTo(tableProps, event);
    else if (name == "trPr")
        HandChildrenTo(rowProps, event);
    else if (name == "tcPr")
        HandChildrenTo(cellProps, event);
    else if (name != "rPrDefault" && name != "pPrDefault")
        event.skip = true;
}

// Finds the conditional formats that apply to a cell, given the parts of the style that the table
// has switched on.
DocxStyle::Conditions DocxStyle::conditionsAt(const DocxTableProps& table, const CellPlace& place) const {
    const DocxTableLook look = table.look.value_or(DocxTableLook());
    const bool isFirstRow = look.firstRow && place.row == 0, isLastRow = look.lastRow && place.isInLastRow;
    const bool isFirstColumn = look.firstColumn && place.column == 0;
    const bool isLastColumn = look.lastColumn && place.isInLastColumn;
    // The heading row is left out of the bands only if the style formats it. With such a format
    // row 1 is the first of band 1; without it row 0 is, and row 1 belongs to band 2.
    const size_t headingRows = look.firstRow && conditions[firstRow] ? 1 : 0;
    const size_t headingColumns = look.firstColumn && conditions[firstCol] ? 1 : 0;
    // With a size of 2, indexes 0 and 1 are in the first band, 2 and 3 in the second, 4 and 5 in
    // the first again. Without a size a band is one row or column.
    const auto isSecondBand = [](size_t index, std::optional<int32_t> size) {
        return index / static_cast<size_t>(size.value_or(1)) % 2 != 0;
    };

    Conditions met;
    // A cell in the last column gets no column band if that column is switched on; the same holds
    // for the last row below.
    if (look.columnBands && place.column >= headingColumns && !isLastColumn)
        met.set(isSecondBand(place.column - headingColumns, table.columnBandSize) ? band2Vert : band1Vert);
    if (look.rowBands && place.row >= headingRows && !isLastRow)
        met.set(isSecondBand(place.row - headingRows, table.rowBandSize) ? band2Horz : band1Horz);
    met[firstCol] = isFirstColumn;
    met[lastCol] = isLastColumn;
    met[firstRow] = isFirstRow;
    met[lastRow] = isLastRow;
    met[nwCell] = isFirstRow && isFirstColumn;
    met[neCell] = isFirstRow && isLastColumn;
    met[swCell] = isLastRow && isFirstColumn;
    met[seCell] = isLastRow && isLastColumn;
    // Drops conditions that the style does not define, which lets formatsOfCell dereference the
    // rest without a check.
    for (size_t i = 0; i < met.size(); ++i) met[i] = met[i] && conditions[i];
    return met;
}

DocxFormats DocxStyle::formatsOfCell(const DocxTableProps& table, const CellPlace& place) const {
    DocxFormats result = formats;
    const Conditions met = conditionsAt(table, place);
    // Goes by rising value of Condition, so if two conditions set the same property, the one
    // declared later wins. The order of that enum therefore matters.
    for (size_t i = 0; i < met.size(); ++i)
        if (met[i]) result.applyOver(*conditions[i]);
    return result;
}

void DocxStyle::startElement(ElementEvent& event) {
    const std::string_view element = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (element == "name") {
        name = attributes.wideText("w:val");
        // Relies on isCustom, which DocxStyleList sets from the attributes of w:style before its
        // children are parsed.
        if (!isCustom) name = std::u16string(StyleNameInModel(name));
    } else if (element == "basedOn") {
        basedOn = attributes.text("w:val");
    } else if (element == "next") {
        next = attributes.text("w:val");
    } else if (auto condition = attributes.choice("w:type", kConditions);
               condition && element == "tblStylePr") {
        // A w:tblStylePr of unknown type does not get here but goes to formats, which skips it.
        conditions[*condition] = std::make_shared<DocxFormats>();
        HandChildrenTo(*conditions[*condition], event);
    } else {
        formats.startElement(event);
    }
}

void DocxStyleList::resolve(DocxNumbering& numbering) {
    docDefaults.paraProps.frameProps.reset();  // it would hold the whole text
    // A fallback for files that mark no default paragraph style: emplace leaves an existing entry
    // alone.
    for (const DocxStyle& style : m_styles)
        if (style.type == DocxStyle::Type::paragraph && style.name == u"Normal")
            m_defaults.emplace(style.type, &style);

    // Has to be finished before the styles inherit. Afterwards a derived style would also hold the
    // numId of its base and be linked to that list, and inheritFrom needs the links to find
    // levels.
    for (const DocxStyle& style : m_styles)
        if (style.formats.paraProps.numPr.numId && !style.styleId.empty())
            numbering.linkStyle(style.styleId, *style.formats.paraProps.numPr.numId);

    auto baseOf = [&](const DocxStyle& style) {
        // Null for a style without a base and for one whose base does not exist; both then start
        // from empty formats.
        auto base = style.basedOn.empty() ? m_byId.end() : m_byId.find(style.basedOn);
        return base == m_byId.end() ? nullptr : base->second;
    };
    std::unordered_set<const DocxStyle*> reached;
    for (DocxStyle& style : m_styles) {
        std::vector<DocxStyle*> chain;
        // Collects the style and its bases up to one that was reached before, and then completes
        // them from the far end. If C is based on B and B on A, and C is listed first, the order
        // is A, B, C, and the later turns of A and B find nothing to do. Styles based on each
        // other in a circle also end the loop, since a style is inserted once.
        for (DocxStyle* at = &style; at && reached.insert(at).second; at = baseOf(*at)) chain.push_back(at);
        for (auto at = chain.rbegin(); at != chain.rend(); ++at) inheritFrom(**at, baseOf(**at), numbering);
    }
}

const DocxStyle* DocxStyleList::find(const std::string& styleId, DocxStyle::Type type) const {
    // An unknown id falls back to the default style of `type`, and the result is null if there is
    // none. The type of a style found by its id is not compared. The empty id is excluded because
    // define() makes an entry for styles without one.
    if (auto named = m_byId.find(styleId); named != m_byId.end() && !styleId.empty()) return named->second;
    auto standard = m_defaults.find(type);
    return standard == m_defaults.end() ? nullptr : standard->second;
}

// Programs that let users change their own styles write such a style twice: the second one counts.
DocxStyle& DocxStyleList::define(const std::string& styleId) {
    // A reference into the map, so a new element is registered by the assignment. A second
    // definition reuses the element and clears it, which keeps pointers to it valid; styles
    // without an id get a new element each. The maps point into m_styles, so that container must
    // not move its elements as it grows.
    DocxStyle*& style = m_byId[styleId];
    if (!style || styleId.empty()) style = &m_styles.emplace_back();
    *style = DocxStyle();
    style->styleId = styleId;
    return *style;
}

void DocxStyleList::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "style") {
        const AttributeReader attributes(event);
        // define() resets the style, so the attributes are stored after it.
        DocxStyle& style = HandChildrenTo(define(std::string(attributes.text("w:styleId"))), event);
        attributes.update("w:type", kTypes, style.type);
        style.isCustom = attributes.flag("w:customStyle") == true;
        // Needs the type from above as its key. Among several defaults of a type the last one
        // counts.
        if (attributes.flag("w:default") == true) m_defaults[style.type] = &style;
    } else if (name == "docDefaults") {
        HandChildrenTo(docDefaults, event);
    } else if (name != "styles") {
        event.skip = true;
    }
}

// Lays `source` over `target` with the properties of the list level in between.
void ApplyParaProps(DocxParaProps& target, const DocxParaProps& source, const DocxNumbering& numbering) {
    const DocxNumPr& own = source.numPr;
    const int32_t inherited = target.numPr.numId.value_or(DocxNumPr::kNoList);
    // numId kNoList takes the paragraph out of an inherited list. The indents may come from that
    // list, so they are cleared; those that `source` gives itself are set again at the end.
    if (own.numId == DocxNumPr::kNoList && inherited != DocxNumPr::kNoList) {
        target.left = target.firstLine = target.leftChars = target.firstLineChars = 0;
    } else if (own.numId || own.ilvl) {
        // What `source` leaves out is inherited: a level of 1 alone, over list 3 at level 0,
        // selects level 1 of list 3. If it gives neither, the level is not applied again and
        // cannot undo indents set by the base.
        const std::optional<DocxList> list = numbering.resolveNumbering(own.numId.value_or(inherited));
        const DocxNumLevel* level =
            list ? list->level(own.ilvl.value_or(target.numPr.ilvl.value_or(0))) : nullptr;
        if (level) target.applyOver(level->paraProps);
    }
    // Comes last, so that indents stated directly win over those of the list.
    target.applyOver(source);
}

}  // namespace kx::docx
