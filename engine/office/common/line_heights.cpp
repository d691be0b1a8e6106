#include "engine/office/common/line_heights.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/image/font/text_measure.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

namespace {

struct FontClass {
    std::u16string_view faceName;
    int32_t number;
};

constexpr FontClass kFontClasses[] = {
#include "engine/office/common/font_classes.inc"
};
static_assert(std::ranges::is_sorted(kFontClasses, {}, &FontClass::faceName));

// clang-format off
constexpr double kLineHeights[] = {
    175.5, 175.0, 162.3, 158.5, 155.0, 152.0, 147.3, 141.0, 141.5, 139.45, 137.9, 138.7, 135.7, 136.7, 136.0,
    136.9, 133.5, 132.5, 130.4, 131.5, 132.0, 128.5, 128.7, 124.75, 125.7, 126.23, 126.6, 122.75, 123.0,
    123.5, 124.0, 124.5, 120.25, 120.5, 121.0, 121.3, 121.7, 122.0, 118.25, 118.73, 119.0, 119.5, 120.0,
    116.25, 116.7, 117.2, 117.5, 118.0, 114.3, 114.7, 115.0, 115.2, 115.7, 112.25, 112.35, 112.4, 112.6,
    112.8, 113.2, 113.7, 114.0, 110.25, 110.7, 111.0, 111.2, 111.7, 112.0, 108.25, 108.7, 109.2, 109.7,
    106.75, 107.0, 107.3, 107.7, 115.0, 105.3, 105.6, 105.8, 106.0, 106.25, 106.5, 103.7, 104.0, 102.7,
    103.1, 100.3, 101.2, 99.0, 91.5, 131.0, 213.3, 167.8, 145.5,
};
// clang-format on
constexpr double kUsualLineHeight = 115;

std::u16string_view FaceOf(const CWpDocument& document, int32_t fontId) {
    const FontRecord* font = document.m_FontTable->getFont(fontId);
    return font ? font->faceName.view() : std::u16string_view();
}

}  // namespace

int32_t FontNameToNumber(std::u16string_view faceName, int32_t otherwise) {
    const FontClass* found = std::ranges::lower_bound(kFontClasses, faceName, {}, &FontClass::faceName);
    return found != std::end(kFontClasses) && found->faceName == faceName ? found->number : otherwise;
}

double FontLineHeightPercent(int32_t number) {
    return number >= 0 && number < std::ssize(kLineHeights) ? kLineHeights[number] : kUsualLineHeight;
}

double NaturalLineHeightPercent(const CWpDocument& document, const CCharAttr& attr, FontScript script) {
    const bool isLatin = script == FontScript::latin;
    const std::u16string_view face = FaceOf(document, isLatin ? attr.fontIdLatin : attr.fontIdFar);
    const bool hasLatinName = !face.empty() && face.front() < 0x100;
    return FontLineHeightPercent(
        FontNameToNumber(face, isLatin && hasLatinName ? kLatinFontClass : kFarFontClass));
}

double ImportLineSpacingExtra(LineRule rule, double value, int32_t height) {
    switch (rule) {
        case LineRule::percent:
            return ToInt(height * value / 100 + 0.5 - height);
        case LineRule::exact:
            return value - height;
        case LineRule::atLeast:
            return std::max(value - height, 0.0);
        case LineRule::add:
            break;
    }
    return 0;
}

double ParaImportSpacingExtra(const CWpDocument& document, int32_t paraAttrIndex, int32_t height) {
    const CParaAttr& attr = document.m_ParaAttrPool.get(paraAttrIndex);
    return ImportLineSpacingExtra(attr.lineRule, attr.lineValue, height);
}

int32_t LineSpacingIn240ths(const CWpDocument& document, const CParaAttr& paragraph, int32_t charAttrIndex,
                            FontScript script) {
    const double natural =
        NaturalLineHeightPercent(document, document.m_CharAttrPool.get(charAttrIndex), script);
    return ToInt(paragraph.lineValue / natural * kSingleLineSpacing);
}

int32_t ImportLineHeight(const CWpDocument& document, const CLine& line, int32_t paraAttrIndex,
                         const CTextChar& reference) {
    const CParaAttr& paragraph = document.m_ParaAttrPool.get(paraAttrIndex);
    const int32_t size = document.m_CharAttrPool.get(reference.attrIndex).size;
    int32_t height = ToInt(ParaImportSpacingExtra(document, paraAttrIndex, size) + size +
                           paragraph.spaceBefore + paragraph.spaceAfter);
    for (const CTextChar& cell : line.m_Chars) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        if (frame && frame->isInline()) height = std::max(height, frame->getHeight());
    }
    return height;
}

int32_t MeasureCharWidth(const CWpDocument& document, char16_t code, const CCharAttr& attr) {
    if (code == kParagraphMark || code == kLineBreak || code == u'\r' || attr.size == 0) return 0;
    CTextMeasure measure;
    measure.setDeviceMetrics(MappingMode::twips, 100, 96, 96);
    measure.setFaceName(FaceOf(document, code > 0xFF ? attr.fontIdFar : attr.fontIdLatin));
    measure.setFont(attr.size);
    return measure.getCharWidth(code);
}

}  // namespace kx
