// A shape of a slide, in one form for both formats: all properties inherited from masters, layouts and themes
// are resolved. Fill, line and shadow are the records that engine/shape draws.
//
// Lengths are twips, colours 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/image/bitmap/stored_bytes.h"
#include "engine/ppt/model/slide_text.h"
#include "engine/shape/effect3d/effect_records.h"
#include "engine/shape/geometry/group_transform.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/xwp/model/slide_info.h"

namespace kx {
class PictureSource;
}

namespace kx::ppt {

// The bytes of a picture file, or a source that draws the picture of a chart. The loader owns the source.
struct SlideImage {
    StoredBytes data;
    PictureSource* source = nullptr;
    std::string partName;  // in a package

    explicit operator bool() const { return data || source; }
};

struct ShapeFillFormat : ShapeFill {
    SlideImage image;  // of a picture or texture

    // The background colour for text; kNoColor if there is more than one.
    uint32_t mainColor() const;
};

// The background of a slide without a defined one.
ShapeFillFormat PlainBackground();

// The picture of a picture frame.
struct SlidePicture : ShapePicture {
    SlideImage image;
};

struct Placeholder {
    PlaceholderType type = PlaceholderType::none;  // title, body... also on a master
    PlaceholderSize size = PlaceholderSize::unspecified;
    int32_t index = -1;
    uint8_t kind = 0;  // PPTX: dml::PlaceholderKind
};

struct SlideMedia {
    enum class Kind : uint8_t { sound = 1, video = 3 };
    Kind kind = Kind::video;
    std::u16string path;
};

struct SlideShape {
    enum Type : int32_t {
        kRectangle = 1,
        kEllipse = 3,
        kLine = 20,
        kFreeform = 100,
        kTextBox = 202,
    };
    enum class Role : uint8_t {
        shape,
        group,
        // A group whose members are the cells, as rectangles with fill and text and without a line, and then
        // the borders, as lines along their edges. A merged cell is one rectangle.
        table,
    };

    uint32_t id = 0;  // in its slide; 0 for shapes that are none in the file: cells, the parts of a diagram
    Role role = Role::shape;
    // For a member of a group, in the group's `memberSpace` until ResolveGroups.
    ShapePose pose;
    bool isVisible = true;

    // ---- The outline. A shape of any type with a `picture` is a picture frame.
    int32_t type = kRectangle;  // MSOSPT, and shape/preset/preset_names.h
    ShapeAdjusts adjusts;
    std::variant<std::monostate, std::shared_ptr<const CustomGeometry>,
                 std::shared_ptr<const ShapeDefinition>>
        geometry;  // overrides that of the type

    // ---- Fill, line and effects
    ShapeFillFormat fill;
    bool hasBackgroundFill = false;  // uses the slide's background instead of `fill`
    ShapeLineFormat line;
    ShapeShadowFormat shadow;
    std::optional<SlidePicture> picture;
    std::optional<Object3DProperties> object3D;
    std::optional<Scene3DProperties> scene3D;

    // ---- Its text. An empty placeholder has one empty paragraph, with the format for typed text.
    std::optional<ShapeTextFormat> text;
    std::optional<ShapePose>
        textBox;  // overrides the outline's text rectangle; in the same coordinates as `pose`
    // Of a text with formulas. It is seen instead of the text until somebody writes there.
    std::optional<SlidePicture> textPicture;
    TextEffectRecord textEffect;  // used if IsTextEffectShapeType(type)

    // Placeholders of masters and layouts are never shown, nor are empty ones on a slide. Readers add the
    // visible date, footer and number to the slide itself.
    std::optional<Placeholder> placeholder;
    std::u16string description;  // for readers who cannot see it
    std::u16string hyperlink;
    std::optional<SlideMedia> media;

    // For the cell of a table: the least height of its rows, whatever their text. Nothing if that is the
    // present height.
    std::optional<int32_t> rowHeight;

    // ---- Of a group or table
    std::vector<SlideShape> members;
    int32_t tableStyleId = 1;  // CTable::m_nStyleId
    // In any unit. Nothing if the members already have slide coordinates.
    std::optional<ShapePose> memberSpace;

    bool isGroup() const { return role != Role::shape; }
    bool hasText() const { return text && !text->isEmpty(); }
    int32_t drawnType() const;  // a rectangle for a type without an outline
    // Without the pictures, which must be passed separately.
    ShapeItem toShapeItem() const;
    // The text rectangle without insets: in the unrotated, unmirrored shape, and its pose on the slide. Text
    // is never mirrored.
    VxRect textRect() const;
    ShapePose textPose() const;
    // The shadow of a shape without fill and line is that of its text.
    bool hasTextShadow() const;
};

// Readers ignore deeper groups.
constexpr int32_t kMaxGroupDepth = 64;

// Brings the members of groups, at any depth, to their places on the slide: stretched, turned and mirrored.
// Text that stays upright is turned back.
void ResolveGroups(std::vector<SlideShape>& shapes);

}  // namespace kx::ppt
