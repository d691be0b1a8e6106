// The style attribute of a VML element: declarations after the manner of CSS, for its place and size
// (ECMA-376 Part 4, 19.1.2.19).
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/common/xml/xml_values.h"
#include "engine/xwp/frame/frame.h"

namespace kx::vml {

struct Style {
    enum class Position : uint8_t { inLine, absolute, relative };

    // Adds to what is there: a text box has declarations for its shape. Lengths become twips; those without a
    // unit count in `bareUnit`, so that with twips the coordinates of a group's members stay as they are.
    void parseStyle(std::string_view text, LengthUnit bareUnit);

    Position position = Position::inLine;
    double marginLeft = 0;
    double marginTop = 0;
    double left = 0;
    double top = 0;
    double width = 0;
    double height = 0;
    int32_t zIndex = 0;    // below 0 behind the text
    int32_t rotation = 0;  // degrees, clockwise, 0 to 359
    bool flipX = false;
    bool flipY = false;
    bool visible = true;
    bool underBasic = false;  // only notes have it
    // The words of mso-position-horizontal, mso-position-horizontal-relative and so on.
    std::string hPosition;
    std::string hRelative;
    std::string vPosition;
    std::string vRelative;
    // In place of the margins, as thousandths of what they count from.
    std::optional<int32_t> leftShare;
    std::optional<int32_t> topShare;
    FrameInsets wrapDistances{170, 0, 170, 0};

    // Of its text box.
    TextAnchor textAnchor = TextAnchor::top;
    uint8_t textDirection = 0;  // as CFrame has it
    bool fitShapeToText = false;
    // Of its text path.
    std::u16string fontFamily;
    std::optional<int32_t> fontSize;  // points
    bool isBold = false;
    bool isItalic = false;

private:
    void applyDeclaration(std::string_view name, std::string_view value, LengthUnit bareUnit);
};

// Takes the text up to the first of the separators, and that, off the start; without the blanks around it.
std::string_view TakeField(std::string_view& text, std::string_view separators);

// 1.0 for "1", "100%" and "65536f".
std::optional<double> ParseVmlFraction(std::string_view text);

}  // namespace kx::vml
