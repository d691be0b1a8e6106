// The common font, fill and number format of several cells: one value for each attribute, or "mixed" if the
// cells differ, and flags for the parts that a command has changed.
#pragma once

#include <bitset>
#include <optional>

#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/style/fill.h"
#include "engine/sheet/style/font.h"

namespace kx::sheet {

class xlsPalette;

// The numbers are used by the format commands.
enum class FormatAttribute : uint8_t {
    fontName = 0,
    height,
    bold,
    italic,
    underline,
    strikeout,
    fontColour,
    outline,
    shadow,
    horizontalAlign,
    verticalAlign,
    wrap,
    fillPattern = 13,
    fillColour,
    secondFillColour,
    numberFormat,
    validationRule,
    validationValue,
    validationText,
    topSide,
    leftSide,
    bottomSide,
    rightSide,
    innerVertical,
    innerHorizontal,
    topColour,
    leftColour,
    bottomColour,
    rightColour,
    innerVerticalColour,
    innerHorizontalColour,
    locked,
    hidden,
};

class xlsFormatValues {
public:
    xlsFont font;
    xlsFill fill;
    std::optional<xlsNumberFormat> numberFormat;

    bool fontChanged = false;
    bool numberFormatChanged = false;
    bool cellFormatChanged = false;

    // At first every attribute is mixed.
    bool isMixed(FormatAttribute attribute) const { return !m_single[static_cast<size_t>(attribute)]; }
    void setMixed(FormatAttribute attribute, bool mixed) {
        m_single[static_cast<size_t>(attribute)] = !mixed;
    }
    void setAllFlags(bool single) { single ? m_single.set() : m_single.reset(); }
    void clearFlags();
    void markAllChanged() { fontChanged = numberFormatChanged = cellFormatChanged = true; }

    // Each gives the attribute a single value and marks its part as changed.
    void setFontName(const RefString& name) { setFont(FormatAttribute::fontName, font.name, name); }
    void setBold(bool on) { setFont(FormatAttribute::bold, font.bold, on); }
    void setItalic(bool on) { setFont(FormatAttribute::italic, font.italic, on); }
    void setUnderline(bool on) { setFont(FormatAttribute::underline, font.underline, on); }
    void setStrikeout(bool on) { setFont(FormatAttribute::strikeout, font.strikeout, on); }
    void setFontColour(ColorValue colour) { setFont(FormatAttribute::fontColour, font.color, colour); }
    // A negative height and a pattern beyond the last are ignored.
    void setHeight(int32_t twips);
    void setHeightPoints(double points);
    void setFillPattern(uint8_t pattern);
    void setFillColour(ColorValue colour);
    // False, and nothing changes, for a code that cannot be parsed.
    bool setNumberFormat(std::u16string_view code, CodeTextMode mode);

    double getHeightPoints() const { return font.height / 20.0; }
    xlsStringBuffer getNumberFormatCode(CodeTextMode mode = CodeTextMode::display) const;
    FormatCategory getNumberFormatCategory() const;

    // Convert all colours to explicit ones, or to the nearest entries of the palette.
    void resolveColours(const xlsPalette& palette);
    void colourIndexes(const xlsPalette& palette);

private:
    template <typename T>
    void setFont(FormatAttribute attribute, T& field, const T& value) {
        field = value;
        setMixed(attribute, false);
        fontChanged = true;
    }

    std::bitset<static_cast<size_t>(FormatAttribute::hidden) + 1> m_single;
};

}  // namespace kx::sheet
