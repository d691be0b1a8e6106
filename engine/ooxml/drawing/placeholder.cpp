#include "engine/ooxml/drawing/placeholder.h"

#include "engine/ooxml/drawing/measures.h"

namespace kx::dml {

namespace {

// In the order of their enums.
constexpr std::string_view kKinds[] = {"body",   "chart",    "clipArt", "ctrTitle", "dgm", "dt",
                                       "ftr",    "hdr",      "media",   "obj",      "pic", "sldImg",
                                       "sldNum", "subTitle", "tbl",     "title"};
constexpr std::string_view kSizes[] = {"full", "half", "quarter"};

}  // namespace

PlaceholderKind placeholderKindFromName(std::string_view name) {
    return NumberOfName<PlaceholderKind>(kKinds, name).value_or(PlaceholderKind::unknown);
}

PlaceholderProps::PlaceholderProps(const ElementEvent& event) {
    const AttributeReader attributes(event);
    if (std::optional<std::string_view> name = attributes.find("type")) type = placeholderKindFromName(*name);
    SetIfGiven(sz, NumberOfName<Size>(kSizes, attributes.text("sz")));
    idx = attributes.number("idx");
    isVertical = attributes.find("orient").value_or("horz") != "horz";
    SetIfGiven(hasCustomPrompt, attributes.flag("hasCustomPrompt"));
}

bool PlaceholderProps::serves(const PlaceholderProps& wanted, PlaceholderMatch match) const {
    using enum PlaceholderKind;
    if (isSameAs(wanted)) return true;
    const bool loose = match == PlaceholderMatch::loose;
    switch (wanted.type) {
        case unknown:
            return loose && wanted.idx >= 1 && type == body;
        case body:
            return loose && type == body;
        case ctrTitle:
            return loose && type == title;
        case subTitle:
            return type == (loose ? body : subTitle);
        case dt:
        case ftr:
        case sldNum:
            return type == wanted.type;
        default:
            return false;
    }
}

}  // namespace kx::dml
