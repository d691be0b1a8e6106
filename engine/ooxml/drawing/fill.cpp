/*
 * Reads fill elements into the subclasses of DmlFill. createDmlFill is the entry: MakeFill chooses
 * the class by the element's name and takes the attributes of that element, then the new object
 * becomes the handler of the children and collects colours, stops, rectangles or the picture
 * reference. Wrapper elements without data of their own are let through, so that their children
 * reach the same handler. The pattern table serves both directions, from name to number and back.
 */
#include "engine/ooxml/drawing/fill.h"

#include <algorithm>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

// clang-format off
constexpr Named<int32_t> kPatterns[] = {
    {"pct5", 1}, {"pct10", 2}, {"pct20", 3}, {"pct25", 4}, {"pct30", 5}, {"pct40", 6}, {"pct50", 7},
    {"pct70", 8}, {"dkHorz", 10}, {"dkVert", 11}, {"wdDnDiag", 12}, {"wdUpDiag", 13}, {"smCheck", 14},
    {"trellis", 15}, {"ltHorz", 16}, {"ltVert", 17}, {"ltDnDiag", 18}, {"ltUpDiag", 19}, {"smGrid", 20},
    {"pct60", 26}, {"pct75", 27}, {"pct80", 28}, {"pct90", 29}, {"lgCheck", 30}, {"lgGrid", 31},
    {"dotGrid", 32}, {"horzBrick", 33}, {"diagBrick", 34}, {"narVert", 35}, {"narHorz", 36}, {"dashVert", 37},
    {"dashHorz", 38}, {"dkDnDiag", 39}, {"dkUpDiag", 40}, {"dashDnDiag", 41}, {"dashUpDiag", 42},
    {"solidDmnd", 43}, {"openDmnd", 44}, {"dotDmnd", 45}, {"lgConfetti", 46}, {"smConfetti", 47},
    {"zigZag", 48}, {"divot", 49}, {"wave", 50}, {"shingle", 51}, {"weave", 52}, {"plaid", 53}, {"sphere", 54},
    {"horz", 16}, {"vert", 17}, {"dnDiag", 18}, {"upDiag", 19}, {"cross", 20}, {"diagCross", 20}};
// clang-format on

constexpr Named<TileFlip> kFlips[] = {{"x", TileFlip::x}, {"xy", TileFlip::xy}, {"y", TileFlip::y}};

// There is no entry for linear, which is the member's default and stays when the gradient has no
// path element.
constexpr Named<DmlGradientFill::Path> kPaths[] = {{"circle", DmlGradientFill::Path::circle},
                                                   {"rect", DmlGradientFill::Path::rect},
                                                   {"shape", DmlGradientFill::Path::shape}};

// A missing side is 0, so an element without attributes gives the whole box.
RelativeRect ReadRelativeRect(const AttributeReader& attributes) {
    auto side = [&](std::string_view name) { return attributes.percentage(name).value_or(0); };
    return {side("l"), side("t"), side("r"), side("b")};
}

DmlTile ReadTile(const AttributeReader& attributes) {
    DmlTile tile;
    SetIfGiven(tile.alignment, RectAlignmentFromName(attributes.text("algn")));
    attributes.update("flip", kFlips, tile.flip);
    SetIfGiven(tile.scaleX, attributes.percentage("sx"));
    SetIfGiven(tile.scaleY, attributes.percentage("sy"));
    SetIfGiven(tile.offsetX, ReadEmu(attributes, "tx"));
    SetIfGiven(tile.offsetY, ReadEmu(attributes, "ty"));
    return tile;
}

std::shared_ptr<DmlFill> MakeFill(std::string_view name, const AttributeReader& attributes) {
    if (name == "solidFill") return std::make_shared<DmlSolidFill>();
    // The base class is enough here, as a group fill has no data and skips its children.
    if (name == "grpFill") return std::make_shared<DmlFill>(DmlFill::Kind::group);
    if (name == "gradFill") {
        auto fill = std::make_shared<DmlGradientFill>();
        // A missing attribute counts as true here, unlike the member's default of false, which
        // applies to a gradient that is not made from an element.
        fill->rotateWithShape = attributes.flag("rotWithShape").value_or(true);
        attributes.update("flip", kFlips, fill->flip);
        return fill;
    }
    if (name == "blipFill") {
        auto fill = std::make_shared<DmlBlipFill>();
        fill->rotateWithShape = attributes.flag("rotWithShape").value_or(true);
        return fill;
    }
    if (name == "pattFill") {
        auto fill = std::make_shared<DmlPatternFill>();
        fill->pattern = attributes.choice("prst", kPatterns);
        return fill;
    }
    return nullptr;
}

}  // namespace

void DmlFill::startElement(ElementEvent& event) { event.skip = true; }

void DmlSolidFill::startElement(ElementEvent& event) {
    // The holder sees the element only if FollowFallback has not taken it.
    if (!FollowFallback(event)) holder.startElement(event);
}

std::shared_ptr<DmlFill> MakeSolidFill(DmlColor color) {
    auto fill = std::make_shared<DmlSolidFill>();
    fill->holder.color = std::move(color);
    return fill;
}

bool DmlGradientFill::usesPlaceholderColor() const {
    return std::ranges::any_of(stops, [](const auto& stop) { return stop.holder.usesPlaceholderColor(); });
}

void DmlGradientFill::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "gs") {
        // The stop is added before its colour is known, and the holder inside the vector then gets
        // the children. Positions are cut to whole percent: 33333 becomes 33.
        stops.push_back({attributes.percentage("pos").value_or(0) / 1000, {}});
        HandChildrenTo(stops.back().holder, event);
    } else if (name == "lin") {
        // Assigned even when ang is missing, so the angle is then empty rather than 0.
        angle = ReadDegrees(attributes, "ang");
        SetIfGiven(scaled, attributes.flag("scaled"));
    } else if (name == "path") {
        attributes.update("path", kPaths, path);
    } else if (name == "fillToRect") {
        focusRect = ReadRelativeRect(attributes);
    } else if (name == "tileRect") {
        // gsLst is neither skipped nor handed on, so that its gs children arrive in this method.
        tileRect = ReadRelativeRect(attributes);
    } else if (name != "gsLst") {
        event.skip = true;
    }
}

void DmlPatternFill::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "fgClr")
        HandChildrenTo(foreground, event);
    else if (name == "bgClr")
        HandChildrenTo(background, event);
    else
        event.skip = true;
}

uint8_t DmlBlipFill::getAlpha() const {
    const DmlEffect* opacity = effects.find(DmlEffect::Kind::alphaModFix);
    // Clamping keeps the result within 0 to 255 and the product within 32 bits. An amount of 50000
    // gives 12750000 / 100000, cut to 127. Without the effect the picture is opaque.
    return opacity ? static_cast<uint8_t>(std::clamp(opacity->amount, 0, 100000) * 255 / 100000) : 255;
}

void DmlBlipFill::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "blip") {
        // A relationship id has a meaning only together with the part that contains it, so both
        // are stored.
        part = event.partName;
        relationId = attributes.text("r:embed");
        // An embedded picture is preferred; the link is used only when there is no embedded one.
        if (relationId.empty()) relationId = attributes.text("r:link");
        HandChildrenTo(effects, event);
    } else if (name == "srcRect") {
        sourceRect = ReadRelativeRect(attributes);
    } else if (name == "tile") {
        tile = ReadTile(attributes);
    } else if (name == "fillRect") {
        fillRect = ReadRelativeRect(attributes);
    } else if (name != "stretch") {
        // stretch is let through for the sake of its fillRect child.
        event.skip = true;
    }
}

std::shared_ptr<DmlFill> createDmlFill(ElementEvent& event) {
    std::shared_ptr<DmlFill> fill = MakeFill(XmlLocalName(event.name), AttributeReader(event));
    // The new fill handles events until its element ends, so the caller has to keep the returned
    // pointer for at least that long.
    if (fill) HandChildrenTo(*fill, event);
    return fill;
}

void DmlFillList::startElement(ElementEvent& event) {
    std::shared_ptr<DmlFill> fill = createDmlFill(event);
    event.skip = !fill;
    // Keeps the indices right: solidFill, noFill, gradFill are stored at 0, 1 and 2, with null at
    // 1. Any other unknown element adds no entry, as that would shift the later ones.
    if (fill || XmlLocalName(event.name) == "noFill") fills.push_back(std::move(fill));
}

std::string_view PatternName(int32_t pattern) {
    // Some numbers occur twice, and the first entry wins: 16 gives "ltHorz" and not "horz", 20
    // gives "smGrid" and not "cross". A number without an entry, such as 9, gives an empty name.
    for (const auto& [name, number] : kPatterns)
        if (number == pattern) return name;
    return {};
}

}  // namespace kx::dml
