// The elements of VML drawings (ECMA-376 Part 4, 19.1) in word-processor documents and notes. All kinds share
// one record, which reads its element with all children, including the members of a group:
//
//     m_shape = vml::CreateShape(context, event);  // at the element's start; it is complete at its end
//
// shape_style.h converts such a record to a drawing object. Groups within groups beyond a depth of 32 are
// skipped.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/ooxml/vml/paint.h"
#include "engine/ooxml/vml/style.h"

namespace kx::vml {

class Shape;

// The properties that a shape can inherit from a v:shapetype.
struct ShapeTemplate {
    static constexpr int32_t kNoType = 0;

    int32_t shapeType = kNoType;  // MSOSPT
    std::string path;
    std::vector<std::string> formulas;
    std::vector<std::optional<int32_t>> adjust;
    VxPoint coordOrigin;
    VxPoint coordSize{1000, 1000};
    Stroke stroke;
    Fill fill;
};

// By their id.
using ShapeTypes = std::unordered_map<std::string, ShapeTemplate>;

// Data shared by the shapes of a document, and settings that differ between the formats.
class Context {
public:
    explicit Context(ShapeTypes& documentTypes) : shapeTypes(documentTypes) {}
    virtual ~Context() = default;
    // Returns the handler for the children of the shape's v:textbox, which the shape will own. Null skips
    // them.
    virtual std::unique_ptr<ElementHandler> createTextHandler(const Shape&) { return nullptr; }

    // For numbers without a unit.
    LengthUnit styleUnit = LengthUnit::pixel;
    LengthUnit attributeUnit = LengthUnit::emu;
    bool showsHiddenMembers = true;  // of a group
    // Between the outline and the text of boxes that do not say it, in twips.
    FrameInsets textInsets{144, 72, 144, 72};

    ShapeTypes& shapeTypes;
};

class Shape : public ElementHandler, public ShapeTemplate {
public:
    enum class Kind : uint8_t {
        shape,
        rect,
        roundRect,
        oval,
        line,
        polyline,
        curve,
        arc,
        group,
        shapeType,
        background
    };

    // `depth` counts the groups around it.
    Shape(Context& context, Kind shapeKind, const ElementEvent& event, int depth);

    const Kind kind;
    std::string part;  // the part with the relationships of its pictures
    std::string id;
    std::string spid;
    std::string href;
    std::u16string altText;
    Style style;
    bool hasOwnPath = false;      // otherwise the path is that of its type
    double arcSize = 0.2;         // of a rounded rectangle: the radius, as a fraction of the shorter side
    std::vector<VxPoint> points;  // of a line, polyline or curve, in twips or the group's coordinates
    std::optional<WrapMode> wrap;
    WrapSide wrapSide = WrapSide::both;
    bool allowOverlap = true;
    bool isLaidOutInCell = true;
    bool anchorLock = false;
    int32_t ruleShare = 0;  // of the text's width, in thousandths, for a rule without one; 0 for all of it

    Shadow shadow;
    std::optional<ImageData> imageData;
    std::optional<Extrusion> extrusion;
    std::u16string textPath;
    FrameInsets textInsets;
    std::unique_ptr<ElementHandler> text;

    std::vector<std::unique_ptr<Shape>> members;  // of a group, in the order of the file

    bool isMember() const { return m_depth > 0; }  // of a group
    bool hasImage() const { return imageData && !imageData->relationId.empty(); }
    // The box before rotation: in twips from its anchor, or in the coordinates of its group.
    VxRect box() const;
    // For a group with the box `own`: the box of one of its members. An axis whose coordinate size is 0 is
    // not scaled.
    VxRect mapChild(const VxRect& own, const Shape& member) const;
    // The number at the end of o:spid, or else of the id; 0 for none.
    int32_t shapeNumber() const;

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void takeType(std::string_view reference);
    void readAttributes(const AttributeReader& attributes);
    void readPoints(std::string_view list);
    void setOwnPath(std::string drawn, const VxRect& coordinates);
    void readArc(const AttributeReader& attributes);
    void readTextBox(ElementEvent& event);

    LengthUnit lengthUnit() const { return m_depth > 0 ? LengthUnit::twip : m_context.styleUnit; }

    Context& m_context;
    int m_depth;
    std::optional<bool> m_isStroked;  // has priority over what v:stroke says
};

// Creates the record that starts with this element. It gets the element's children; the caller gets the end
// event, and must call FinishShape then. Returns null and does not change the event for any other element.
std::unique_ptr<Shape> CreateShape(Context& context, ElementEvent& event, int depth = 0);
// Returns false for a v:shapetype, which is invisible, and is added to the context.
bool FinishShape(Context& context, const Shape& shape);

}  // namespace kx::vml
