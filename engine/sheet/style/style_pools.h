// The pools of all formats that the cells of a workbook refer to by index. An invalid index gives the default
// of the pool.
#pragma once

#include <memory>
#include <vector>

#include "engine/sheet/style/border.h"
#include "engine/sheet/style/fill.h"
#include "engine/sheet/style/font.h"
#include "engine/sheet/style/palette.h"
#include "engine/sheet/style/validation_rule.h"
#include "engine/sheet/style/xf.h"

namespace kx::sheet {

class xlsNumberFormat;

class StylePools {
public:
    // Files never use this index. Here it is the font of the headings.
    static constexpr int32_t kHeadingFont = 4;
    // All formats with smaller numbers are built-in ones for other programs.
    static constexpr int32_t kFirstUserFormat = 164;

    // Font 0 is the workbook's standard font. Fill 0, border 0 and rule 0 are none.
    StylePool<xlsFont> fonts;
    StylePool<xlsFill> fills;
    StylePool<xlsBorder> borders;
    StylePool<xlsValidationRule> validationRules;
    StylePool<xlsXF> formats;
    xlsPalette palette;

    explicit StylePools(xlsPalette::Kind paletteKind);
    ~StylePools();

    const xlsXF& getXF(int32_t index) const { return formats[formats.has(index) ? index : kDefaultXF]; }
    // The index of an equal one, else of a new one.
    XFIndex addXF(const xlsXF& xf);
    uint16_t addFont(const xlsFont& font);
    uint16_t addFill(const xlsFill& fill) { return static_cast<uint16_t>(fills.findOrAdd(fill)); }
    uint16_t addBorder(const xlsBorder& border) { return static_cast<uint16_t>(borders.findOrAdd(border)); }
    // Always a new one, and never at kHeadingFont.
    uint16_t appendFont(const xlsFont& font);

    const xlsFont& getFontOfXF(const xlsXF& xf) const { return fonts[xf.font]; }
    const xlsFill& getFillOfXF(const xlsXF& xf) const { return fills[xf.fill]; }
    const xlsBorder& getBorderOfXF(const xlsXF& xf) const { return borders[xf.border]; }
    const xlsValidationRule& getValidationRuleOfXF(const xlsXF& xf) const {
        return validationRules[xf.validationRule];
    }
    const xlsNumberFormat& getNumFormatOfXF(const xlsXF& xf) const { return getNumFormat(xf.numberFormat); }

    // ---- Number formats, by the ids of files. The locale's built-in ones come first; behind them are gaps.

    int32_t getNumFormatCount() const;
    bool hasNumFormat(int32_t index) const;
    // General in a gap.
    const xlsNumberFormat& getNumFormat(int32_t index) const;
    // The index of an equal format, or -1.
    int32_t findNumFormat(const xlsNumberFormat& format) const;
    uint16_t addNumFormat(const xlsNumberFormat& format);
    // For readers. A format that differs from the built-in one with its id gets another id in
    // completeDefaults.
    void setNumFormat(uint16_t index, xlsNumberFormat format);

protected:
    // Adds missing built-in formats and fonts, and placeholders for number formats that are used but not
    // defined.
    void completeDefaults();

private:
    void completeFormats();
    void completeFonts();
    void completeNumberFormats();

    std::vector<std::unique_ptr<xlsNumberFormat>> m_numberFormats;
};

// The built-in format with this index, below kBuiltInXFCount, in a new workbook.
xlsXF BuiltInXF(int32_t index);

}  // namespace kx::sheet
