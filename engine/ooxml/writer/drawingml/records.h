// The input of the DrawingML writer: drawing objects as plain values, independent of the model.
//
// Lengths are twips, angles degrees clockwise, colours 0x00BBGGRR. Empty and missing values are not written,
// and so inherited from a placeholder, a master or the reader's defaults.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/shape/geometry/shape_item.h"

namespace kx::drawingml {

// ---- Fills, lines and shadows

struct NoFill {};

struct SolidFill {
    uint32_t color = 0;
    uint8_t opacity = 255;
};

struct GradientFill {
    struct Stop {
        double position = 0;  // 0 to 1
        SolidFill color;
    };
    std::vector<Stop> stops;  // at least two
    int32_t angle = 90;       // of a linear one
    // Only for a radial gradient: its centre, in percent of the shape's size, and its form: "circle", "rect"
    // or "shape".
    std::optional<VxPoint> focus;
    std::string path = "rect";
    bool turns = true;
};

struct PatternFill {
    int32_t pattern = 1;  // as ShapeFill counts
    uint32_t color = 0;
    uint32_t backColor = 0xFFFFFF;
};

struct PictureFill {
    std::string relationId;
    ImageAttributes look;  // crop, brightness, contrast, colour effects
    uint8_t opacity = 255;
    std::optional<PictureTiles> tiles;
    std::string compression;  // "print"
    bool turns = true;        // with its shape
};

using Fill = std::variant<NoFill, SolidFill, GradientFill, PatternFill, PictureFill>;

// A picture or texture needs the id of its relationship; without one the result is NoFill.
Fill ToFill(const ShapeFill& fill, const std::string& pictureId = {});

struct DmlOuterShadow {
    SolidFill color;
    VxPoint offset;
    int32_t blur = 0;
    // Relative to the shape. The two have one point in common: 0 is the left or top edge, 1 the opposite one.
    double scaleX = 1;
    double scaleY = 1;
    double alignX = 0;
    double alignY = 0;
    double slantX = 0;  // to the right for each step down
    double slantY = 0;  // down for each step to the right

    static DmlOuterShadow of(const ShapeShadowFormat& shadow);
};

// ---- Text

enum class Anchor : uint8_t { top, middle, bottom };

struct DmlRunProps {
    std::string language;
    std::optional<int32_t> size;
    std::optional<bool> bold;
    std::optional<bool> italic;
    std::optional<bool> strike;
    std::string underline;            // "sng", "dbl", "none"
    std::optional<int32_t> baseline;  // percent of the size; positive for superscript
    std::optional<int32_t> spacing;
    std::optional<ShapeLineFormat> outline;
    std::optional<Fill> fill;
    std::optional<DmlOuterShadow> shadow;
    std::u16string latinFont;
    std::u16string eastAsianFont;
    std::u16string complexFont;
    std::u16string symbolFont;
    std::string hyperlinkId;
    std::string hyperlinkAction;  // of a link within a show, which may have no id
    std::string otherLanguage;
    std::string capitals;  // "all", "small", "none"
    std::optional<uint32_t> highlight;
};

struct DmlRun {
    DmlRunProps runProps;
    std::u16string text;  // a line feed or vertical tab in it is a line break
    // The type of a field, such as "slidenum" or "datetime1". Its present text is in `text`.
    std::string fieldType;
};

struct Bullet {
    enum class Kind : uint8_t { none, character, number, picture };
    Kind kind = Kind::none;
    std::string pictureId;  // the relationship of its picture
    std::u16string character;
    std::string numbering = "arabicPeriod";
    int32_t startAt = 1;
    std::optional<uint32_t> color;
    std::optional<int32_t> sizePercent;
    std::u16string font;
};

struct DmlParaProps {
    struct Spacing {
        double value = 0;
        bool isPercent = false;  // of a line
    };
    struct Tab {
        int32_t position = 0;
        std::string align = "l";  // "r", "ctr", "dec"
    };

    std::optional<int32_t> marginLeft;
    std::optional<int32_t> marginRight;
    std::optional<int32_t> indent;
    std::optional<int32_t> defTabSize;
    int32_t level = 0;
    std::string align;      // "l", "ctr", "r", "just", "dist"
    std::string fontAlign;  // "t", "ctr", "b"; empty for the baseline
    bool rightToLeft = false;
    std::optional<bool> breaksLatinWords;
    std::optional<Spacing> lineSpacing;
    std::optional<Spacing> spaceBefore;
    std::optional<Spacing> spaceAfter;
    std::optional<Bullet> bullet;
    std::vector<Tab> tabList;
    std::optional<DmlRunProps> defRunProps;
};

struct DmlParagraph {
    std::optional<DmlParaProps> paraProps;
    std::vector<DmlRun> runs;
    std::optional<DmlRunProps> endParaRunProps;  // of the paragraph mark
};

struct DmlBodyProps {
    enum class Autofit : uint8_t { none, shrinkText, growShape };

    std::optional<VxRect> insets;
    std::optional<bool> wraps;
    std::string vertical;  // "vert", "vert270", "eaVert", "wordArtVert"
    std::optional<int32_t> rotation;
    int32_t columns = 1;
    int32_t columnGap = 0;
    std::optional<Anchor> anchor;
    std::optional<Autofit> autofit;
    int32_t fontScale = 100000;  // with which `shrinkText` shows the sizes: thousandths of a percent
    std::string warpPreset;      // "textArchUp"
};

struct DmlTextBody {
    DmlBodyProps bodyProps;
    std::vector<DmlParaProps> listStyle;   // by level, at most nine
    std::vector<DmlParagraph> paragraphs;  // if empty, one empty paragraph is written
};

// ---- Shapes

// Flips are applied before the rotation.
struct Transform {
    VxRect box{0, 0, 0, 0};  // before rotation
    int32_t rotation = 0;
    bool flipH = false;
    bool flipV = false;

    // For a shape whose rotation is applied before the flips, as in the engine's models.
    static Transform ofTurnedFirst(const VxRect& box, int32_t rotation, bool flipH, bool flipV) {
        return {box, flipH != flipV ? -(rotation % 360) : rotation, flipH, flipV};
    }
};

struct DmlShapeProps {
    std::optional<Transform> transform;
    std::optional<ShapeGeometry> geometry;  // with its size set
    std::optional<Fill> fill;
    std::optional<ShapeLineFormat> line;
    std::optional<DmlOuterShadow> shadow;
    std::optional<ShapeOutline> customGeometry;  // instead of a geometry, in the box of the transform

    // All properties of a shape. `pictureId` is the relationship of its picture fill.
    static DmlShapeProps of(const ShapeItem& item, const std::string& pictureId = {});
};

struct DmlPlaceholder {
    std::string type;  // "title", "body"
    std::string size;  // "half", "quarter"
    bool isVertical = false;
    uint32_t index = 0;
};

struct DmlNonVisualProps {
    uint32_t id = 0;
    std::u16string name;
    std::u16string description;
    std::string hyperlinkId;
    std::string hyperlinkAction;  // of a link within a show, which may have no id
    bool isHidden = false;
    bool isTextBox = false;
    // Only for shapes on slides.
    bool isUserDrawn = false;
    std::optional<DmlPlaceholder> placeholder;
    bool isLocked = false;  // against grouping, and other arrowheads
};

struct DmlShape {
    DmlNonVisualProps nvProps;
    DmlShapeProps shapeProps;
    std::optional<DmlTextBody> textBody;
};

struct DmlPictureContent {
    DmlNonVisualProps nvPicProps;
    PictureFill blipFill;
    DmlShapeProps shapeProps;  // a rectangle unless it has a geometry
};

// ---- Tables

struct DmlTableCell {
    DmlTextBody textBody;  // includes the insets, anchor and direction of the cell
    int32_t columnSpan = 1;
    int32_t rowSpan = 1;
    // Whether it is covered by a spanning cell.
    bool isCoveredFromLeft = false;
    bool isCoveredFromAbove = false;
    std::optional<ShapeLineFormat> left, right, top, bottom, downDiagonal, upDiagonal;
    std::optional<Fill> fill;
};

struct DmlTableRow {
    int32_t height = 0;
    std::vector<DmlTableCell> cells;  // one for each column
};

struct DmlTableContent {
    std::vector<int32_t> columnWidths;
    std::vector<DmlTableRow> rows;
    std::string styleId;  // a GUID in braces
    bool hasHeaderRow = false;
    bool hasBandedRows = false;
    bool rightToLeft = false;
};

}  // namespace kx::drawingml
