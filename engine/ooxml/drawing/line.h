// The outline of a DrawingML shape or of its text (ECMA-376 20.1.2.2.24). Missing properties come from the
// line style of the theme.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/ooxml/drawing/fill.h"

namespace kx::dml {

struct DmlLineEnd {
    enum class Type : uint8_t { none, arrow, diamond, oval, stealth, triangle };
    enum class Size : uint8_t { large, medium, small };

    Type type = Type::none;
    Size length = Size::medium;
    Size width = Size::medium;
};

// In thousandths of a percent of the line's width.
struct DashStop {
    int32_t dash = 0;
    int32_t space = 0;
};
using DmlCustomDash = std::vector<DashStop>;

enum class PresetDash : uint8_t {
    dash = 1,
    dashDot,
    dot,
    lgDash,
    lgDashDot,
    lgDashDotDot,
    solid,
    sysDash,
    sysDashDot,
    sysDashDotDot,
    sysDot
};
enum class CompoundLine : uint8_t { doubled = 1, single, thickThin, thinThick, triple };

class DmlLineProperties : public ElementHandler {
public:
    enum class Cap : uint8_t { flat, round, square };
    enum class Join : uint8_t { miter, bevel, round };

    std::optional<int32_t> width;  // EMU
    std::shared_ptr<DmlFill> fill;
    bool noFill = false;
    std::optional<PresetDash> presetDash;
    DmlCustomDash customDash;
    std::optional<CompoundLine> compound;
    std::optional<DmlLineEnd> headEnd;
    std::optional<DmlLineEnd> tailEnd;
    Cap cap = Cap::flat;
    std::optional<Join> join;
    bool runsBack = false;  // the shape has the first end where the file has the last
    bool isInset = false;   // otherwise it is centred on the outline

    // Takes missing properties from the line of a style or of the placeholder.
    void inheritFrom(const DmlLineProperties& base);

    void startElement(ElementEvent& event) override;
};

// From the attributes of "ln", or of a table cell's border. The caller must pass it the children.
DmlLineProperties createDmlLineProperties(const ElementEvent& event);

class DmlLineStyleList : public ElementHandler {
public:
    std::vector<DmlLineProperties> lines;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml
