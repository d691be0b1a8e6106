// The place and the outline of a shape (ECMA-376 20.1.7.6, 20.1.9).
#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/shape/preset/preset_dispatch.h"

namespace kx::drawingml {
namespace {

int32_t Rounded(double value) { return ToInt(RoundHalfAwayD(value)); }

void AddGuide(XmlElementNode& list, std::string_view name, const std::string& formula) {
    list.addChildElement("a:gd").addAttribute("name", name).addAttribute("fmla", formula);
}

// The list of adjusts is written even if it is empty. An adjust of 25000 becomes the formula "val
// 25000", a constant.
void writePresetGeometry(XmlElementNode& parent, const NamedPreset& preset) {
    XmlElementNode& values =
        parent.addChildElement("a:prstGeom").addAttribute("prst", preset.name).addChildElement("a:avLst");
    for (const auto& [name, value] : preset.adjusts) AddGuide(values, name, "val " + std::to_string(value));
}

// Indexed by PathCommand.
constexpr std::pair<const char*, size_t> kCommands[] = {
    {"a:moveTo", 1}, {"a:lnTo", 1}, {"a:cubicBezTo", 3}, {"a:close", 0}};

const char* PathCommandName(PathCommand command) { return kCommands[static_cast<size_t>(command)].first; }
size_t PointCountOf(PathCommand command) { return kCommands[static_cast<size_t>(command)].second; }

// Commands and points are separate lists read side by side, so the points must cover the sum of
// PointCountOf over the commands: a move, a curve and a close take 1 + 3 + 0 = 4.
void WritePath(XmlElementNode& list, const OutlinePath& path, VxPoint size) {
    // Indexed by PathFill.
    constexpr const char* kFills[] = {"norm", "none", "lightenLess", "lighten", "darkenLess", "darken"};
    // These span the path's own coordinate space, which the reader stretches over the shape. The
    // points can therefore stay in twips, without ToEmu.
    XmlElementNode& element =
        list.addChildElement("a:path").addIntAttribute("w", size.x).addIntAttribute("h", size.y);
    if (path.fill != PathFill::plain) element.addAttribute("fill", kFills[static_cast<size_t>(path.fill)]);
    if (!path.stroked) element.addAttribute("stroke", "0");
    auto point = path.points.begin();
    for (PathCommand command : path.commands) {
        XmlElementNode& segment = element.addChildElement(PathCommandName(command));
        for (size_t i = 0; i < PointCountOf(command); ++i, ++point)
            segment.addChildElement("a:pt")
                .addIntAttribute("x", Rounded(point->x))
                .addIntAttribute("y", Rounded(point->y));
    }
}

// Connectors can be attached to the end of each segment.
void writeConnectionList(XmlElementNode& geometry, const ShapeOutline& outline) {
    constexpr size_t kMostSites = 64;  // a pen stroke may have thousands of points
    XmlElementNode& sites = geometry.addChildElement("a:cxnLst");
    for (const OutlinePath& path : outline.paths) {
        size_t points = 0;
        for (PathCommand command : path.commands) {
            // A close has no point and so no site. Once there are 64 sites the count of points
            // stops too, which does no harm as it is not read again in this path.
            if (PointCountOf(command) == 0 || sites.children().size() == kMostSites) continue;
            // The last point of the command, past the control points of a curve: after a move and
            // a curve the count goes from 1 to 4, which selects the points 0 and 3.
            const ShapePoint& end = path.points[(points += PointCountOf(command)) - 1];
            XmlElementNode& place =
                sites.addChildElement("a:cxn").addIntAttribute("ang", 0).addChildElement("a:pos");
            // Sites are in the coordinates of the shape, not in those of a path, hence EMU: 100
            // twips are 63500.
            place.addIntAttribute("x", ToEmu(Rounded(end.x))).addIntAttribute("y", ToEmu(Rounded(end.y)));
        }
    }
}

// As proportions of the shape's size, so that it is scaled with the shape.
void WriteTextRect(XmlElementNode& geometry, XmlElementNode& guides, const ShapeRect& text, VxPoint size) {
    XmlElementNode& rect = geometry.addChildElement("a:rect");
    // An empty or inverted rectangle is replaced by the whole shape, through the built-in guides
    // l, t, r and b.
    const bool isGiven = text.right > text.left && text.bottom > text.top;
    for (auto [side, edge] : {std::pair<std::string, double>("l", text.left),
                              {"t", text.top},
                              {"r", text.right},
                              {"b", text.bottom}}) {
        const bool isAcross = side == "l" || side == "r";
        if (isGiven)
            AddGuide(guides, "text_" + side,
                     "*/ " + std::to_string(Rounded(edge)) + (isAcross ? " w " : " h ") +
                         std::to_string(isAcross ? size.x : size.y));
        rect.addAttribute(side, isGiven ? "text_" + side : side);
    }
}

}  // namespace

// Returns the element so that writeGroup can append the space of its members after the offset and
// extent.
XmlElementNode& WriteTransform(XmlElementNode& parent, const Transform& transform, std::string_view element) {
    XmlElementNode& place = parent.addChildElement(element);
    // An angle of -45 becomes 315 degrees, written as 18900000. Zero and whole turns are omitted.
    if (const int32_t angle = ToAngle(transform.rotation)) place.addIntAttribute("rot", angle);
    if (transform.flipH) place.addAttribute("flipH", "1");
    if (transform.flipV) place.addAttribute("flipV", "1");
    const VxRect& box = transform.box;
    place.addChildElement("a:off").addIntAttribute("x", ToEmu(box.left)).addIntAttribute("y", ToEmu(box.top));
    // An extent may not be negative, so an inverted box is written with a size of 0.
    place.addChildElement("a:ext")
        .addIntAttribute("cx", ToEmu(std::max(WrapSub(box.right, box.left), 0)))
        .addIntAttribute("cy", ToEmu(std::max(WrapSub(box.bottom, box.top), 0)));
    return place;
}

void WriteGeometry(XmlElementNode& parent, const ShapeGeometry& geometry) {
    const VxPoint size(geometry.width(), geometry.height());
    const std::optional<NamedPreset> preset =
        geometry.isPreset() ? FindNamedPreset(geometry.type(), size.x, size.y, geometry.adjusts())
                            : std::nullopt;
    // The outline is asked for after the search for a preset has failed. Without paths there is
    // nothing to write as a custom outline, and the shape becomes a plain rectangle.
    if (preset || geometry.outline().paths.empty())
        return writePresetGeometry(parent, preset.value_or(NamedPreset{"rect"}));
    writeCustomGeometry(parent, geometry.outline(), size);
}

void writeCustomGeometry(XmlElementNode& parent, const ShapeOutline& outline, VxPoint size) {
    // A horizontal line has a height of 0. At least 1 keeps the path space from being empty and
    // the guides of WriteTextRect from dividing by zero.
    size = {std::max(size.x, 1), std::max(size.y, 1)};
    XmlElementNode& geometry = parent.addChildElement("a:custGeom");
    geometry.addChildElement("a:avLst");
    // The schema wants the guides before the sites and the text rectangle, but WriteTextRect is
    // what fills them. The list is created in its place now, so this reference must stay valid
    // while siblings are added.
    XmlElementNode& guides = geometry.addChildElement("a:gdLst");
    geometry.addChildElement("a:ahLst");
    writeConnectionList(geometry, outline);
    WriteTextRect(geometry, guides, outline.text, size);
    XmlElementNode& paths = geometry.addChildElement("a:pathLst");
    for (const OutlinePath& path : outline.paths) {
        WritePath(paths, path, size);
        YieldToNextTask();
    }
}

void writeShapeProps(XmlElementNode& parent, std::string_view element, const DmlShapeProps& properties) {
    XmlElementNode& all = parent.addChildElement(element);
    if (properties.transform) WriteTransform(all, *properties.transform);
    if (properties.geometry) WriteGeometry(all, *properties.geometry);
    // The outline takes its size from the transform and is not written without one. It is tested
    // apart from `geometry`, so a caller must set just one of the two.
    if (properties.customGeometry && properties.transform) {
        const VxRect& box = properties.transform->box;
        writeCustomGeometry(all, *properties.customGeometry,
                            {WrapSub(box.right, box.left), WrapSub(box.bottom, box.top)});
    }
    if (properties.fill) writeFill(all, *properties.fill);
    if (properties.line) writeLine(all, *properties.line);
    if (properties.shadow) writeEffectList(all, *properties.shadow);
}

}  // namespace kx::drawingml
