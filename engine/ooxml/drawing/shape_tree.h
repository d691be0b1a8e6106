// The objects of a DrawingML drawing: shapes, pictures, connectors, graphic frames (graphic_frame.h) and
// groups of them. Each reads its own element and is a plain record afterwards:
//
//     if (auto shape = dml::createShape(event)) m_shapes.push_back(std::move(shape));
//     ...
//     shape->place();  // when its element has ended: now it and all in it are in twips
//
// Groups within groups beyond a depth of 32 are skipped.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/ooxml/drawing/non_visual.h"
#include "engine/ooxml/drawing/shape_properties.h"
#include "engine/ooxml/drawing/text_body.h"

namespace kx::dml {

// The binary formats give a shape that lies on its side the box that it covers, not the one before turning.
// The children of groups always get that box; a group at the top does, but for the drawings of workbooks.
enum class TurnedGroupBox : uint8_t { covered, unturned };

class ShapeTreeElementHandler : public ElementHandler {
public:
    enum class Kind : uint8_t { shape = 1, picture, graphicFrame, connector, group };

    Kind kind() const { return m_kind; }
    // Null for an object of another kind.
    template <typename Shape>
    const Shape* as() const {
        return m_kind == Shape::kKind ? static_cast<const Shape*>(this) : nullptr;
    }
    template <typename Shape>
    Shape* as() {
        return m_kind == Shape::kKind ? static_cast<Shape*>(this) : nullptr;
    }

    NonVisualProperties nonVisual;
    ShapePropertiesHandler spPr;  // of a graphic frame only the transform
    std::optional<ShapeStyleHandler> style;

    const ShapeTransform& getTransform() const { return spPr.transform; }
    // Nothing for a placeholder that takes its place from the layout.
    std::optional<VxRect> getRect() const;
    virtual const TextBodyHandler* getTextBody() const { return nullptr; }
    virtual const DmlBlipFill* getBlipFill() const { return nullptr; }

    bool isHidden() const { return nonVisual.hidden; }
    bool hasPlaceholder() const { return nonVisual.placeholder.has_value(); }
    bool takesPositionFromPlaceholder() const { return hasPlaceholder() && !spPr.transform.offset; }
    // Whether this object of a layout or master is the one that a placeholder inherits from.
    bool matchesPlaceholder(const PlaceholderProps& wanted, PlaceholderMatch match) const;

    // For an object at the top of the tree. Only the first call counts.
    void place(TurnedGroupBox box = TurnedGroupBox::covered);

    void startElement(ElementEvent& event) override;

protected:
    explicit ShapeTreeElementHandler(Kind kind) : m_kind(kind) {}

private:
    // `group` is null at the top, and still in EMU.
    void placeInGroup(const ShapeTransform* group);

    Kind m_kind;
    bool m_placed = false;
};

class ShapeHandler : public ShapeTreeElementHandler {
public:
    static constexpr Kind kKind = Kind::shape;
    ShapeHandler() : ShapeTreeElementHandler(kKind) {}

    std::optional<TextBodyHandler> txBody;
    bool useBgFill = false;
    std::optional<ShapeTransform> txXfrm;  // where the shapes of diagrams have their text; not placed

    const TextBodyHandler* getTextBody() const override { return txBody ? &*txBody : nullptr; }
    void startElement(ElementEvent& event) override;
};

class PictureHandler : public ShapeTreeElementHandler {
public:
    static constexpr Kind kKind = Kind::picture;
    PictureHandler() : ShapeTreeElementHandler(kKind) {}

    std::shared_ptr<DmlFill> blipFill;

    const DmlBlipFill* getBlipFill() const override {
        return blipFill ? blipFill->as<DmlBlipFill>() : nullptr;
    }
    void startElement(ElementEvent& event) override;
};

class ConnectorHandler : public ShapeTreeElementHandler {
public:
    static constexpr Kind kKind = Kind::connector;
    ConnectorHandler() : ShapeTreeElementHandler(kKind) {}
};

// Also the handler of a slide's spTree and of a locked canvas.
class GroupShapeHandler : public ShapeTreeElementHandler {
public:
    static constexpr Kind kKind = Kind::group;
    GroupShapeHandler() : ShapeTreeElementHandler(kKind) {}

    std::vector<std::unique_ptr<ShapeTreeElementHandler>> children;  // from the back to the front

    // Makes the group's child box the one that its children cover.
    void fitChildBox();

    void startElement(ElementEvent& event) override;

private:
    int m_depth = 0;
};

// The object that starts with sp, pic, cxnSp, grpSp or graphicFrame, which gets the element's children. For
// any other element null; the event is then left as it was.
std::unique_ptr<ShapeTreeElementHandler> createShape(ElementEvent& event);

}  // namespace kx::dml
