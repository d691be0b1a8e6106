/*
 * Fills, searches and completes the pools that cell formats point into. The constructor gives
 * fills, borders and validation rules their record 0, while fonts and formats stay empty until
 * records are added or completeDefaults runs. Number formats lie in a vector by id, with null in
 * the gaps, and an entry there hides the built-in format with the same id. completeDefaults ends
 * this for ids in the built-in range: formats that differ move to ids from kFirstUserFormat on,
 * and the cell formats are changed to match.
 */
#include "engine/sheet/style/style_pools.h"

#include <algorithm>
#include <map>

#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

constexpr int32_t kDefaultFontCount = 6;
// Ids have 16 bits, so this is the first number that setNumFormat cannot take. A search for a free
// id that gets here has failed.
constexpr int32_t kNumberFormatIds = 65536;

xlsFont DefaultFont(int32_t index) {
    return {.name = "Arial",
            .height = index == StylePools::kHeadingFont ? 140 : 200,
            .bold = index != 0 && index != 2,
            .italic = index == 2 || index == 3};
}

// A format that shows that the file did not define it.
xlsNumberFormat Placeholder(int32_t index) {
    // For index 200 the code is "Hide 200" with its quotes, which is a literal text.
    xlsStringBuffer code = u"\"Hide ";
    appendInt(code, index);
    return xlsNumberFormat::fromFile(code + u'"');
}

}  // namespace

// The Normal style, the styles of the outline levels, the default of cells, then Comma, Comma [0], Currency,
// Currency [0] and Percent.
xlsXF BuiltInXF(int32_t index) {
    constexpr uint16_t kStyleNumberFormats[] = {43, 41, 44, 42, 9};
    xlsXF xf{.parentStyle = xlsXF::kNoParent,
             .verticalAlign = VerticalAlign::center,
             .locked = true,
             .isStyle = true};
    if (index == kDefaultXF) {
        xf.isStyle = false;
        xf.parentStyle = 0;
    }
    if (index == 0 || index == kDefaultXF) return xf;

    xf.usedAlignment = xf.usedBorder = xf.usedFill = xf.usedProtection = true;
    xf.usedNumberFormat = index < kDefaultXF;
    xf.usedFont = index > kDefaultXF;
    // Styles 1 and 2 get font 1, styles 3 and 4 get font 2.
    if (index <= 4) xf.font = static_cast<uint16_t>((index + 1) / 2);
    // Index 16 takes the first entry, 43, and index 20 the last, 9.
    if (index > kDefaultXF) xf.numberFormat = kStyleNumberFormats[index - kDefaultXF - 1];
    return xf;
}

StylePools::StylePools(xlsPalette::Kind paletteKind) : palette(paletteKind) {
    fills.append({});
    borders.append({});
    validationRules.append({});
}

// Stands here because the header only declares xlsNumberFormat, and unique_ptr needs the whole
// type to delete it.
StylePools::~StylePools() = default;

XFIndex StylePools::addXF(const xlsXF& xf) {
    // The default format wins over an equal record with a lower index. The parent style is not
    // compared, so a record that differs only in it counts as equal.
    int32_t index = formats.has(kDefaultXF) && formats[kDefaultXF] == xf ? kDefaultXF : formats.findEqual(xf);
    // A full pool would return 0 from append, which is the Normal style and not a cell format,
    // hence the check before it.
    if (index < 0) index = formats.size() < formats.kCapacity ? formats.append(xf) : kDefaultXF;
    return static_cast<XFIndex>(index);
}

// findEqual gives the first match. If that is the heading font, a later equal one is taken or a
// new one appended, so cells never share index 4.
uint16_t StylePools::addFont(const xlsFont& font) {
    int32_t index = fonts.findEqual(font);
    if (index != kHeadingFont) return index < 0 ? appendFont(font) : static_cast<uint16_t>(index);
    for (index = kHeadingFont + 1; index < fonts.size(); ++index) {
        if (fonts[index] == font) return static_cast<uint16_t>(index);
    }
    return appendFont(font);
}

uint16_t StylePools::appendFont(const xlsFont& font) {
    // The fifth font would land on the reserved index. The heading font fills it first, and the
    // new font gets 5.
    if (fonts.size() == kHeadingFont) fonts.append(DefaultFont(kHeadingFont));
    return static_cast<uint16_t>(fonts.append(font));
}

int32_t StylePools::getNumFormatCount() const {
    return std::max<int32_t>(m_numberFormats.size(), xlsLocale::builtinFormatCount);
}

bool StylePools::hasNumFormat(int32_t index) const {
    return index >= 0 && index < getNumFormatCount() &&
           (index < xlsLocale::builtinFormatCount || m_numberFormats[index]);
}

const xlsNumberFormat& StylePools::getNumFormat(int32_t index) const {
    bool isOwn = index >= 0 && index < std::ssize(m_numberFormats) && m_numberFormats[index];
    return isOwn ? *m_numberFormats[index] : xlsNumberFormat::builtIn(index);
}

int32_t StylePools::findNumFormat(const xlsNumberFormat& format) const {
    for (int32_t index = 0; index < getNumFormatCount(); ++index) {
        // Built-in formats that depend on the locale are no match, even if they are equal here,
        // because their id can mean another format elsewhere.
        if (hasNumFormat(index) && !xlsLocale::isLocaleSpecificBuiltin(index) &&
            getNumFormat(index) == format)
            return index;
    }
    return -1;
}

uint16_t StylePools::addNumFormat(const xlsNumberFormat& format) {
    int32_t index = findNumFormat(format);
    if (index >= 0) return static_cast<uint16_t>(index);
    // Takes the first gap from 164 on. The loop ends at the latest behind the last entry, where
    // hasNumFormat is false.
    for (index = kFirstUserFormat; hasNumFormat(index);) ++index;
    if (index == kNumberFormatIds) return 0;
    setNumFormat(static_cast<uint16_t>(index), format);
    return static_cast<uint16_t>(index);
}

void StylePools::setNumFormat(uint16_t index, xlsNumberFormat format) {
    if (index >= m_numberFormats.size()) m_numberFormats.resize(index + 1);
    if (xlsLocale::isCurrencyBuiltin(index)) format.setCurrencyFlag(true);
    m_numberFormats[index] = std::make_unique<xlsNumberFormat>(std::move(format));
}

void StylePools::completeDefaults() {
    // The number formats come last, so that their step also goes over the formats added here.
    completeFormats();
    completeFonts();
    completeNumberFormats();
}

void StylePools::completeFormats() {
    while (formats.size() < kBuiltInXFCount) formats.append(BuiltInXF(formats.size()));
}

void StylePools::completeFonts() {
    while (fonts.size() < kDefaultFontCount) fonts.append(DefaultFont(fonts.size()));
}

// Writers save built-in formats without their code, so formats that a file redefined get other ids.
void StylePools::completeNumberFormats() {
    // Every own format leaves the built-in range here. Those equal to the built-in one are
    // dropped, the others wait for a new id.
    std::map<uint16_t, std::unique_ptr<xlsNumberFormat>> redefined;
    for (uint16_t index = 0; index < xlsLocale::builtinFormatCount && index < m_numberFormats.size();
         ++index) {
        std::unique_ptr<xlsNumberFormat> own = std::move(m_numberFormats[index]);
        if (own && *own != xlsNumberFormat::builtIn(index)) redefined[index] = std::move(own);
    }
    // A number within the list has lost its format; one behind it never had any.
    const int32_t end = getNumFormatCount();
    // changeAll appends each record again, even if it has become equal to another, so the indexes
    // that cells hold stay right.
    formats.changeAll([&](xlsXF& xf, int32_t) {
        if (xf.numberFormat >= end)
            xf.numberFormat = 0;
        else if (!hasNumFormat(xf.numberFormat))
            setNumFormat(xf.numberFormat, Placeholder(xf.numberFormat));
    });
    if (redefined.empty()) return;
    // Not a built-in one that is equal here: other programs show some of them as their locale demands.
    const auto addToUserFormats = [&](const xlsNumberFormat& format) -> uint16_t {
        // Stops at the first equal format or the first gap, whichever comes first.
        int32_t index = kFirstUserFormat;
        while (hasNumFormat(index) && getNumFormat(index) != format) ++index;
        if (index == kNumberFormatIds) return 0;
        if (!hasNumFormat(index)) setNumFormat(static_cast<uint16_t>(index), format);
        return static_cast<uint16_t>(index);
    };
    // From old id to new id. A redefined format is added once, when the first cell format that
    // uses it turns up; without such a use it gets no id.
    std::map<uint16_t, uint16_t> newIndexes;
    formats.changeAll([&](xlsXF& xf, int32_t) {
        auto own = redefined.find(xf.numberFormat);
        if (own == redefined.end()) return;
        auto [entry, isNew] = newIndexes.try_emplace(xf.numberFormat);
        if (isNew) entry->second = addToUserFormats(*own->second);
        xf.numberFormat = entry->second;
    });
}

}  // namespace kx::sheet
