/*
 * Reads the placeholder properties of a shape and scores how well two placeholders fit each other.
 * The constructor turns type and size names into enums by their position in the name tables. On
 * top of the types, likeness compares roles, of which title and ctrTitle share one and the
 * isContent types another.
 */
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
    // Positions count from 1, which leaves 0 for unknown: "body" gives 1 and "title" gives 16. A
    // name added to the table needs its enum value at the same place.
    return NumberOfName<PlaceholderKind>(kKinds, name).value_or(PlaceholderKind::unknown);
}

PlaceholderProps::PlaceholderProps(const ElementEvent& event) {
    const AttributeReader attributes(event);
    // Without a type the placeholder stays a body; a name that is not in the table makes it
    // unknown instead.
    if (std::optional<std::string_view> name = attributes.find("type")) type = placeholderKindFromName(*name);
    SetIfGiven(sz, NumberOfName<Size>(kSizes, attributes.text("sz")));
    idx = attributes.number("idx");
    isVertical = attributes.find("orient").value_or("horz") != "horz";
    SetIfGiven(hasCustomPrompt, attributes.flag("hasCustomPrompt"));
}

bool PlaceholderProps::isContent() const {
    using enum PlaceholderKind;
    // The list names what is excluded, so unknown counts as content.
    return !isTitle() && type != dt && type != ftr && type != hdr && type != sldNum && type != sldImg;
}

int PlaceholderProps::likeness(const PlaceholderProps& wanted, PlaceholderMatch match) const {
    const bool hasType = type == wanted.type;
    const bool hasRole = hasType || (isTitle() && wanted.isTitle()) || (isContent() && wanted.isContent());
    // Ignores the index: 2 for the same type, 1 for the same role only, 0 otherwise.
    if (match == PlaceholderMatch::loose) return hasRole + hasType;
    // A missing index counts as 0, so two placeholders without one agree.
    const bool hasIndex = idx.value_or(0) == wanted.idx.value_or(0);
    // Generated slides may have no type if the index matches.
    if (!hasRole) return hasIndex && wanted.idx && wanted.type == PlaceholderKind::body;
    // Gives 5 for index and type, 4 for index and role, 3 for the type alone, 2 for title against
    // ctrTitle, and 0 for two different types of content.
    return hasIndex ? 4 + hasType : hasType ? 3 : isContent() ? 0 : 2;
}

}  // namespace kx::dml
