#include "engine/ooxml/writer/pptx/form_controls.h"

#include <algorithm>
#include <map>
#include <optional>

namespace kx::pptx {

namespace {

// The embedded object that an element shows, if the file has it for older programs, too.
XmlSource EmbeddedObjectOf(XmlSource element) {
    const XmlSource data = element.child("graphic").child("graphicData");
    const XmlSource choice = data.child("AlternateContent").child("Choice");
    return (choice ? choice : data).child("oleObj");
}

// "_x0000_s1031" in the drawing, and often only 1031 on the slide.
std::string_view NumberOf(std::string_view shapeId) { return shapeId.substr(shapeId.rfind('s') + 1); }

using Controls = std::map<std::string, XmlSource, std::less<>>;

// Also those in groups.
void CollectControls(XmlSource shapes, Controls& controls) {
    for (const XmlSource& shape : shapes.children()) {
        if (shape.name() == "grpSp") CollectControls(shape, controls);
        const XmlSource control = FormControlOf(shape), choice = shape.child("Choice").child("control");
        if (const auto id = (choice ? choice : control).attribute("spid"))
            controls.emplace(NumberOf(*id), control.child("pic").child("spPr").child("xfrm"));
        if (const auto id = EmbeddedObjectOf(shape).attribute("spid"))
            controls.emplace(NumberOf(*id), shape.child("xfrm"));
    }
}

Controls ControlsByNumber(XmlSource shapes) {
    Controls controls;
    CollectControls(shapes, controls);
    return controls;
}

std::string WithPlace(XmlSource shape, XmlSource place) {
    constexpr int64_t kPoint = 12700;  // in EMU
    struct Length {
        std::string_view name, element, attribute;
    };
    constexpr Length kLengths[] = {
        {"left", "off", "x"}, {"top", "off", "y"}, {"width", "ext", "cx"}, {"height", "ext", "cy"}};
    std::string style;
    for (std::string_view rest = shape.attribute("style").value_or(""); !rest.empty();) {
        const std::string_view declaration = rest.substr(0, rest.find(';'));
        rest.remove_prefix(std::min(declaration.size() + 1, rest.size()));
        const std::string_view name = declaration.substr(0, declaration.find(':'));
        if (std::ranges::count(kLengths, name, &Length::name) == 0) style.append(declaration).append(";");
    }
    for (const auto& [name, element, attribute] : kLengths)
        style.append(name).append(":").append(
            std::to_string(place.child(element).number(attribute) / kPoint) + "pt;");
    return shape.withAttribute("style", style);
}

}  // namespace

XmlSource FormControlOf(XmlSource element) {
    if (element.name() == "control") return element;
    const XmlSource pictured = element.child("Fallback").child("control");
    return pictured ? pictured : element.child("Choice").child("control");
}

std::string ShapesOfSlide(std::string_view slide) {
    const XmlSource content = XmlSource::RootOf(slide).child("cSld"), tree = content.child("spTree");
    return tree.withContent(std::string(tree.content()).append(content.child("controls").content()));
}

std::string WithShapesOfSlide(std::string_view slide, XmlSource shapes) {
    std::string tree, controls;
    for (const XmlSource& shape : shapes.children()) (FormControlOf(shape) ? controls : tree) += shape.text;
    const XmlSource content = XmlSource::RootOf(slide).child("cSld");
    return Replaced(slide, content.text, content.withChildren([&](XmlSource child) {
        return child.name() == "spTree"     ? child.withContent(tree)
               : child.name() == "controls" ? child.withContent(controls)
                                            : std::string(child.text);
    }));
}

std::string WithControlsOf(std::string_view drawing, XmlSource before, XmlSource now) {
    const auto old = ControlsByNumber(before), left = ControlsByNumber(now);
    const XmlSource root = XmlSource::RootOf(drawing);
    return Replaced(drawing, root.text, root.withChildren([&](XmlSource shape) {
        const std::string_view id = shape.attribute("o:spid").value_or(shape.attribute("id").value_or(""));
        const auto was = old.find(NumberOf(id)), is = left.find(NumberOf(id));
        if (shape.name() != "shape" || was == old.end()) return std::string(shape.text);
        if (is == left.end()) return std::string();
        return was->second.text == is->second.text ? std::string(shape.text) : WithPlace(shape, is->second);
    }));
}

}  // namespace kx::pptx
