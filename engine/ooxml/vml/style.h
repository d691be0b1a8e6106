// The style attribute of a VML element: CSS-like declarations, mainly for its position and size (ECMA-376
// Part 4, 19.1.2.19).
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/common/xml/xml_values.h"
#include "engine/xwp/frame/frame.h"

namespace kx::vml {

struct Style {
    enum class Position : uint8_t { inLine, absolute, relative };
    static constexpr int32_t kBehindText = 0x1E000000;

    // Can be called several times, since a text box has declarations for its shape. Lengths are converted to
    // twips; `bareUnit` is the unit of lengths without one: with twips, the coordinates of a group's members
    // are not changed.
    void parseStyle(std::string_view text, LengthUnit bareUnit);

    Position position = Position::inLine;
    double marginLeft = 0;
    double marginTop = 0;
    double left = 0;
    double top = 0;
    double width = 0;
    double height = 0;
    // Negative if it is behind the text: less by kBehindText than the height that DrawingML has for it.
    int32_t zIndex = 0;
    int32_t rotation = 0;  // degrees, clockwise, 0 to 359
    bool flipX = false;
    bool flipY = false;
    bool visible = true;
    bool underBasic = false;  // only in notes
    // The words of mso-position-horizontal, mso-position-horizontal-relative and so on.
    std::string hPosition;
    std::string hRelative;
    std::string vPosition;
    std::string vRelative;
    // Override the margins; in thousandths of the base.
    std::optional<int32_t> leftShare;
    std::optional<int32_t> topShare;
    FrameInsets wrapDistances{170, 0, 170, 0};

    // The text box of the shape.
    TextAnchor textAnchor = TextAnchor::top;
    uint8_t textDirection = 0;  // a value of CFrame::m_nTextDirection
    bool fitShapeToText = false;
    bool wraps = true;
    // The text path of the shape.
    std::u16string fontFamily;
    std::optional<int32_t> fontSize;  // points
    bool isBold = false;
    bool isItalic = false;

private:
    void applyDeclaration(std::string_view name, std::string_view value, LengthUnit bareUnit);
};

// Removes and returns the text before the first of the separators, trimmed. The separator is removed too.
std::string_view TakeField(std::string_view& text, std::string_view separators);

// 1.0 for "1", "100%" and "65536f".
std::optional<double> ParseVmlFraction(std::string_view text);

}  // namespace kx::vml
