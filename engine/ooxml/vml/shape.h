// The elements of a VML drawing (ECMA-376 Part 4, 19.1), as word-processor documents and notes have them. One
// record serves all kinds; it reads its element with all that is in it, the members of a group included:
//
//     m_shape = vml::CreateShape(context, event);  // at the element's start; it is complete at its end
//
// shape_style.h gives a drawing object the looks of such a record. Groups within groups beyond a depth of 32
// are skipped.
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

// What a shape can take over from a v:shapetype.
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

// What the shapes of a document share, and what differs between the formats.
class Context {
public:
    explicit Context(ShapeTypes& documentTypes) : shapeTypes(documentTypes) {}
    virtual ~Context() = default;
    // The handler for the children of the shape's v:textbox, which the shape then owns. Null skips them.
    virtual std::unique_ptr<ElementHandler> createTextHandler(const Shape&) { return nullptr; }

    // Of numbers without a unit.
    LengthUnit styleUnit = LengthUnit::pixel;
    LengthUnit attributeUnit = LengthUnit::emu;
    bool showsHiddenMembers = true;  // of a group

    ShapeTypes& shapeTypes;
};

class Shape : public ElementHandler, public ShapeTemplate {
public:
    enum class Kind : uint8_t { shape, rect, roundRect, oval, line, polyline, group, shapeType, background };

    // `depth` counts the groups around it.
    Shape(Context& context, Kind shapeKind, const ElementEvent& event, int depth);

    const Kind kind;
    std::string part;  // whose relationships its pictures are found by
    std::string id;
    std::string spid;
    std::string href;
    std::u16string altText;
    Style style;
    bool hasOwnPath = false;      // else the path is that of its type
    double arcSize = 0.2;         // of a rounded rectangle: the radius, as a fraction of the shorter side
    std::vector<VxPoint> points;  // of a line or polyline, in twips or the group's coordinates
    std::optional<WrapMode> wrap;
    bool allowOverlap = true;
    bool anchorLock = false;

    Shadow shadow;
    std::optional<ImageData> imageData;
    std::optional<Extrusion> extrusion;
    std::u16string textPath;
    FrameInsets textInsets{113, 36, 113, 36};  // twips
    std::unique_ptr<ElementHandler> text;

    std::vector<std::unique_ptr<Shape>> members;  // of a group, as they are written

    bool hasImage() const { return imageData && !imageData->relationId.empty(); }
    // Before it is turned: from its anchor in twips, or in the coordinates of its group.
    VxRect box() const;
    // Of a group that covers `own`: what one of its members covers. An axis whose coordinate size is 0 is not
    // scaled.
    VxRect mapChild(const VxRect& own, const Shape& member) const;
    // The number at the end of o:spid, else of the id; 0 for none.
    int32_t shapeNumber() const;

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void takeType(std::string_view reference);
    void readAttributes(const AttributeReader& attributes);
    void readPoints(std::string_view list);
    void readTextBox(ElementEvent& event);

    LengthUnit lengthUnit() const { return m_depth > 0 ? LengthUnit::twip : m_context.styleUnit; }

    Context& m_context;
    int m_depth;
};

// The record that starts with this element. It gets the element's children, and the caller its end, at which
// he calls FinishShape. For any other element null; the event is then left as it was.
std::unique_ptr<Shape> CreateShape(Context& context, ElementEvent& event, int depth = 0);
// False for a v:shapetype, which shows nothing: the context has it from now on.
bool FinishShape(Context& context, const Shape& shape);

}  // namespace kx::vml
