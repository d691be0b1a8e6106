// The objects of a DrawingML drawing: shapes, pictures, connectors, graphic frames (graphic_frame.h) and
// groups of them. Each is the handler of its own element, and a plain record afterwards:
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

// For a shape that is turned by about 90 degrees, the binary formats have the box after rotation, not the one
// before it. The children of groups always get that box; a top-level group does too, except in the drawings
// of workbooks.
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
    ShapePropertiesHandler spPr;  // for a graphic frame, only the transform is used
    std::optional<ShapeStyleHandler> style;
    // What this one stands for in programs that lack something newer.
    std::unique_ptr<ShapeTreeElementHandler> original;

    const ShapeTransform& getTransform() const { return spPr.transform; }
    // Nothing for a placeholder that inherits its position from the layout.
    std::optional<VxRect> getRect() const;
    virtual const TextBodyHandler* getTextBody() const { return nullptr; }
    virtual const DmlBlipFill* getBlipFill() const { return nullptr; }

    bool isHidden() const { return nonVisual.hidden; }
    bool hasPlaceholder() const { return nonVisual.placeholder.has_value(); }
    bool takesPositionFromPlaceholder() const { return hasPlaceholder() && !spPr.transform.offset; }
    // Whether `wanted` can inherit from this object of a layout or master.
    bool matchesPlaceholder(const PlaceholderProps& wanted, PlaceholderMatch match) const;

    // For a top-level object. Only the first call has an effect.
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
    std::optional<ShapeTransform> txXfrm;  // the text rectangle in the shapes of diagrams; not placed
    std::shared_ptr<DmlFill> textPicture;  // of a text with formulas: see restoreFormulas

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

    // Text boxes with formulas come as filled with a picture of their text. They become what they are again,
    // with that picture beside the text.
    void restoreFormulas();
    // Sets the group's child box to the bounds of its children, unless the file gives one.
    virtual void fitChildBox();

    void startElement(ElementEvent& event) override;

protected:
    // Before the child's own elements are read, since it may use the group's fill.
    void adopt(std::unique_ptr<ShapeTreeElementHandler> child);

private:
    void followAlternatives(ElementEvent& event);

    int m_depth = 0;
    // The children that stand for newer markup until its fallback has any: from where, and how many.
    size_t m_choiceStart = 0;
    size_t m_choiceSize = 0;
};

// Creates the object that starts with sp, pic, cxnSp, grpSp or graphicFrame, and which gets the element's
// children. Returns null and does not change the event for any other element.
std::unique_ptr<ShapeTreeElementHandler> createShape(ElementEvent& event);

}  // namespace kx::dml
