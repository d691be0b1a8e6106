/*
 * Carries the differences between two states of an element over into its original text and keeps
 * the rest of that text. MergeElement settles the attributes, then takes the places of the element
 * in schema order and compares the children there. A place for one child goes to MergePlace, which
 * comes back to MergeElement or takes the new child whole; a place for a list goes to MergeList.
 * WithChild then puts the result in at its schema position. Elements are views into text, so after
 * a step has built a new string, children must be looked up in that one.
 */
#include "engine/ooxml/writer/xml_merge.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace kx {

namespace {

#define FILLS "noFill solidFill gradFill blipFill pattFill grpFill"
#define CHART_GROUPS                                                                                  \
    "barChart bar3DChart lineChart line3DChart areaChart area3DChart pieChart pie3DChart ofPieChart " \
    "doughnutChart scatterChart bubbleChart radarChart stockChart surfaceChart surface3DChart"

// The children of elements in the order of ECMA-376. Elements at the same position exclude each other, unless
// it begins with a "*".
struct Content {
    std::string_view elements;
    // Separated by "|", with blanks between the alternatives at one place. The "*" is a word of
    // its own and does not disturb the search for names: "* ser" still matches "ser".
    std::string_view places;
};
constexpr Content kContents[] = {
    {"presentation",
     "sldMasterIdLst|notesMasterIdLst|handoutMasterIdLst|sldIdLst|sldSz|notesSz|smartTags|embeddedFontLst|"
     "custShowLst|photoAlbum|custDataLst|kinsoku|defaultTextStyle|modifyVerifier|extLst"},
    {"sld notes", "cSld|clrMapOvr|transition|timing|extLst"},
    {"cSld", "bg|spTree|custDataLst|controls|extLst"},
    {"sp cxnSp pic", "nvSpPr nvCxnSpPr nvPicPr|blipFill|spPr|style|txBody|extLst"},
    {"graphicFrame contentPart", "nvGraphicFramePr nvContentPartPr|xfrm|graphic|extLst"},
    {"grpSp", "nvGrpSpPr|grpSpPr|sp cxnSp pic grpSp graphicFrame AlternateContent"},
    {"nvSpPr nvCxnSpPr nvPicPr nvGraphicFramePr", "cNvPr|cNvSpPr cNvCxnSpPr cNvPicPr cNvGraphicFramePr|nvPr"},
    {"cNvPr", "hlinkClick|hlinkHover|extLst"},
    {"spPr grpSpPr", "xfrm|custGeom prstGeom|" FILLS "|ln|effectLst effectDag|scene3d|sp3d|extLst"},
    {"xfrm", "off|ext|chOff|chExt"},
    {"ln", FILLS "|prstDash custDash|round bevel miter|headEnd|tailEnd|extLst"},
    {"blipFill", "blip|srcRect|tile stretch"},
    {"blip", "alphaModFix|clrChange|lum|grayscl|biLevel alphaBiLevel|duotone|extLst"},
    {"bodyPr", "prstTxWarp|noAutofit normAutofit spAutoFit|scene3d|sp3d flatTx|extLst"},
    {"normAutofit", "extLst"},  // whose reduced spacing stays with another size
    {"pPr",
     "lnSpc|spcBef|spcAft|buClrTx buClr|buSzTx buSzPct buSzPts|buFontTx buFont|buNone buAutoNum buChar "
     "buBlip|tabLst|defRPr|extLst"},
    {"r br fld", "rPr|pPr|t"},
    {"rPr endParaRPr",
     "ln|" FILLS "|effectLst effectDag|highlight|uLnTx uLn|uFillTx uFill|latin|ea|cs|sym|hlinkClick|"
     "hlinkMouseOver|rtl|extLst"},
    {"tc", "txBody|tcPr|extLst"},
    {"tcPr", "lnL|lnR|lnT|lnB|lnTlToBr|lnBlToTr|cell3D|" FILLS "|headers|extLst"},

    {"chartSpace",
     "date1904|lang|roundedCorners|AlternateContent style|clrMapOvr|pivotSource|protection|chart|spPr|txPr|"
     "externalData|printSettings|userShapes|extLst"},
    {"chart",
     "title|autoTitleDeleted|pivotFmts|view3D|floor|sideWall|backWall|plotArea|legend|plotVisOnly|"
     "dispBlanksAs|showDLblsOverMax|extLst"},
    {"title", "tx|layout|overlay|spPr|txPr|extLst"},
    {"view3D", "rotX|hPercent|rotY|depthPercent|rAngAx|perspective|extLst"},
    {"floor sideWall backWall", "thickness|spPr|pictureOptions|extLst"},
    {"plotArea", "layout|* " CHART_GROUPS "|* valAx catAx dateAx serAx|dTable|spPr|extLst"},
    {CHART_GROUPS,
     "wireframe|barDir|ofPieType|radarStyle|scatterStyle|grouping|varyColors|* ser|dLbls|bandFmts|gapWidth|"
     "overlap|dropLines|gapDepth|shape|hiLowLines|upDownBars|marker|smooth|firstSliceAng|holeSize|splitType|"
     "splitPos|custSplit|secondPieSize|* serLines|bubble3D|bubbleScale|showNegBubbles|sizeRepresents|* axId|"
     "extLst"},
    {"ser",
     "idx|order|tx|spPr|invertIfNegative|pictureOptions|marker|explosion|* dPt|dLbls|* trendline|* errBars|"
     "cat xVal|val yVal|bubbleSize|bubble3D|smooth|shape|extLst"},
    {"marker", "symbol|size|spPr|extLst"},
    {"dPt", "idx|invertIfNegative|marker|bubble3D|explosion|spPr|pictureOptions|extLst"},
    {"dLbls",
     "* dLbl|delete|numFmt|spPr|txPr|dLblPos|showLegendKey|showVal|showCatName|showSerName|showPercent|"
     "showBubbleSize|separator|showLeaderLines|leaderLines|extLst"},
    {"valAx catAx dateAx serAx",
     "axId|scaling|delete|axPos|majorGridlines|minorGridlines|title|numFmt|majorTickMark|minorTickMark|"
     "tickLblPos|spPr|txPr|crossAx|crosses crossesAt|crossBetween|auto|lblAlgn|lblOffset|tickLblSkip|"
     "tickMarkSkip|noMultiLvlLbl|baseTimeUnit|majorUnit|majorTimeUnit|minorUnit|minorTimeUnit|dispUnits|"
     "extLst"},
    {"scaling", "logBase|orientation|max|min|extLst"},
    {"legend", "legendPos|* legendEntry|layout|overlay|spPr|txPr|extLst"},
    {"upDownBars", "gapWidth|upBars|downBars|extLst"},
    {"majorGridlines minorGridlines dropLines hiLowLines serLines leaderLines upBars downBars", "spPr"},
};

#undef FILLS
#undef CHART_GROUPS

// Elements that must be written explicitly, since without them those of a style would apply.
constexpr std::string_view kNegations[] = {"<a:effectLst/>", "<a:headEnd type=\"none\"/>",
                                           "<a:tailEnd type=\"none\"/>", "<a:tabLst/>"};

// The added blanks make it match whole words: "ser" is not found in "* serLines".
bool HasWord(std::string_view words, std::string_view word) {
    return (' ' + std::string(words) + ' ').find(' ' + std::string(word) + ' ') != std::string::npos;
}

// Empty for an element that is only replaced as a whole.
std::vector<std::string_view> PlacesOf(std::string_view element) {
    std::vector<std::string_view> places;
    const Content* content =
        std::ranges::find_if(kContents, [&](const Content& each) { return HasWord(each.elements, element); });
    // The last place has no "|" after it, so min keeps the cut within the text: for "off|ext" the
    // first round removes 4 characters, the second 3 instead of 4.
    for (std::string_view rest = content != std::end(kContents) ? content->places : ""; !rest.empty();) {
        places.push_back(rest.substr(0, rest.find('|')));
        rest.remove_prefix(std::min(places.back().size() + 1, rest.size()));
    }
    return places;
}

XmlSource ChildAt(XmlSource parent, std::string_view place) {
    for (const XmlSource& child : parent.children())
        if (HasWord(place, child.name())) return child;
    return {};
}

std::string MergeAttributes(std::string text, const Change& change, std::string_view except) {
    // Both states are needed, as a removed attribute is found only in the old one and an added one
    // only in the new one. A removed one has no value below, which takes it out of the source.
    // With sz="1800" before and sz="2400" after, the source gets 2400 whatever it had.
    for (const XmlSource& state : {change.before, change.after})
        for (const XmlSource::Attribute& each : state.attributes()) {
            const auto value = change.after.attribute(each.name);
            if (value != change.before.attribute(each.name) && !HasWord(except, each.name))
                text = XmlSource{text}.withAttribute(each.name, value);
        }
    return text;
}

std::string MergePlace(XmlSource source, const Change& change) {
    if (!change.after) {
        // A removed effectLst becomes an empty one instead of vanishing, while a removed fill has
        // no entry here and leaves nothing.
        const std::string_view* negation = std::ranges::find(
            kNegations, change.before.name(), [](std::string_view each) { return XmlSource{each}.name(); });
        return negation != std::end(kNegations) ? std::string(*negation) : "";
    }
    const std::string_view name = change.after.name();
    // Merging needs the same element in both states and in the source: a solidFill that became a
    // gradFill has nothing to merge into. Only ln may be missing from the source. MergeElement
    // then starts from an empty one and writes just the differences, so the rest can still be
    // inherited.
    const bool isSameKind = change.before.name() == name && (source ? source.name() == name : name == "ln");
    // Additional data of the original picture, such as a version in another format, does not apply to a new
    // one.
    const bool isOtherPicture = change.before.attribute("r:embed") != change.after.attribute("r:embed");
    // An element without a row in kContents, such as solidFill, is taken whole from the new state.
    return isSameKind && !isOtherPicture && !PlacesOf(name).empty() ? MergeElement(source, change)
                                                                    : std::string(change.after.text);
}

std::vector<XmlSource> ChildrenAt(XmlSource parent, std::string_view place) {
    std::vector<XmlSource> found = parent.children();
    std::erase_if(found, [&](const XmlSource& child) { return !HasWord(place, child.name()); });
    return found;
}

// The n-th of a name is the n-th of that name everywhere. Where the model did not know them all, that says
// nothing, and its own take their place.
std::string MergeList(XmlSource source, const Change& change, std::string_view place) {
    const std::vector<XmlSource> own = ChildrenAt(source, place), before = ChildrenAt(change.before, place);
    // Compares how often each name occurs, not the order. If the source has two ser where the
    // model had three, they cannot be paired, and the new elements are all used as they are.
    const bool isKnown = std::ranges::is_permutation(own, before, {}, &XmlSource::name, &XmlSource::name);
    std::string merged;
    std::vector<std::string_view> seen;
    for (const XmlSource& after : ChildrenAt(change.after, place)) {
        const auto number = std::ranges::count(seen, after.name());
        seen.push_back(after.name());
        const auto ofSameName = [&](const std::vector<XmlSource>& list) {
            std::vector<XmlSource> same = list;
            std::erase_if(same, [&](const XmlSource& each) { return each.name() != after.name(); });
            return number < std::ssize(same) ? same[static_cast<size_t>(number)] : XmlSource();
        };
        const Change item{ofSameName(before), after};
        // An added element is written as the model has it, an unchanged one is copied from the
        // source, and a changed one is merged. Those of the source beyond the new number of that
        // name are never asked for and so drop out.
        merged += !isKnown || !item.before ? std::string(after.text)
                  : item.isNone()          ? std::string(ofSameName(own).text)
                                           : MergePlace(ofSameName(own), item);
    }
    return merged;
}

bool IsSameList(const Change& change, std::string_view place) {
    return std::ranges::equal(ChildrenAt(change.before, place), ChildrenAt(change.after, place), {},
                              &XmlSource::text, &XmlSource::text);
}

}  // namespace

std::string MergeElement(XmlSource source, const Change& change, std::string_view except) {
    // A removal is not carried out here, since there is no new element to merge into; MergePlace
    // handles it for children.
    if (change.isNone() || !change.after) return std::string(source.text);
    const std::string empty = '<' + std::string(change.after.qualifiedName()) + "/>";
    std::string text = MergeAttributes(source ? std::string(source.text) : empty, change, except);
    for (const std::string_view place : PlacesOf(change.after.name())) {
        if (place.starts_with('*')) {
            // The whole place serves as the name: HasWord finds "* ser" in itself, so WithChild
            // replaces all children at this place by the merged list at once.
            if (!IsSameList(change, place)) text = WithChild({text}, place, MergeList({text}, change, place));
            continue;
        }
        const Change part{ChildAt(change.before, place), ChildAt(change.after, place)};
        // A removed child has only its old name, which is needed to find its place and to check it
        // against `except`.
        const std::string_view name = (part.after ? part.after : part.before).name();
        if (!part.isNone() && !HasWord(except, name))
            text = WithChild({text}, name, MergePlace(ChildAt({text}, place), part));
    }
    // A new crop already counts how far the source stretched its picture beyond the shape.
    const XmlSource stretch = change.after.child("stretch");
    // This must come after the loop, which leaves the source's stretch alone when it is the same
    // before and after.
    if (stretch && !change.child("srcRect").isNone()) text = WithChild({text}, "stretch", stretch.text);
    // Without a source, a text that is still the bare element means that nothing was added, and
    // the caller gets no element to insert.
    return !source && text == empty ? "" : text;
}

std::string WithChild(XmlSource parent, std::string_view name, std::string_view child) {
    const std::vector<std::string_view> places = PlacesOf(parent.name());
    const auto placeOf = [&](std::string_view each) {
        return std::ranges::find_if(places, [&](std::string_view place) { return HasWord(place, each); });
    };
    // A name unknown to this parent gives the end. Then children of that name are replaced, or the
    // new one goes last.
    const auto own = placeOf(name);
    std::string content;
    for (const XmlSource& each : parent.children()) {
        const auto place = placeOf(each.name());
        const bool isReplaced = own != places.end() ? place == own : each.name() == name;
        // The child goes in before the first sibling at its own or a later place, and exchange
        // empties it so that it is written once. In an spPr with xfrm and ln, a new solidFill has
        // place 2 and ln place 3, so it lands before ln; an old gradFill shares place 2 and is
        // dropped.
        if (isReplaced || (place != places.end() && place > own)) content += std::exchange(child, {});
        if (!isReplaced) content += each.text;
    }
    return parent.withContent(content.append(child));
}

std::string WithMergedChild(XmlSource parent, std::string_view name, const Change& ofParent,
                            std::string_view except) {
    const XmlSource own = parent.child(name);
    const std::string merged = MergeElement(own, ofParent.child(name), except);
    // A child removed by the change stays, as MergeElement then returns the source text. Equal
    // texts give the parent back without rebuilding its content.
    return merged == own.text ? std::string(parent.text) : WithChild(parent, name, merged);
}

}  // namespace kx
