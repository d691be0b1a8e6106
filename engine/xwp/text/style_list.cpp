#include "engine/xwp/text/style_list.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/range.h"

namespace kx {

// ---- The built-in styles

namespace {

constexpr int32_t kPoint = 20;  // twips

struct BuiltInStyle {
    const char* name;
    uint16_t points;
    uint16_t effects;
    ParaAlign align;
    int32_t spaceBefore = 0;
    int32_t spaceAfter = 0;
    uint32_t textColor = 0;
    CStyle::Numbering numberingKind = CStyle::Numbering::none;
    int32_t numberingPreset = 0;
};

constexpr BuiltInStyle kBuiltInStyles[] = {
    {"Heading1", 20, 0, ParaAlign::justify},
    {"Heading2", 24, kBold, ParaAlign::left},
    {"Heading3", 22, kBold, ParaAlign::center, 240, 120},
    {"Heading4", 20, 0, ParaAlign::center, 0, 60},
    {"Heading5", 20, kBold | kItalic, ParaAlign::left, 0, 0, 0x0000E9},
    {"Heading6", 20, kBold | kUnderline, ParaAlign::left, 0, 0, 0xEE8100},
    {"Bullet", 10, 0, ParaAlign::justify, 0, 0, 0, CStyle::Numbering::bullets, 1},
    {"Numbering", 10, 0, ParaAlign::justify, 0, 0, 0, CStyle::Numbering::numbers, 11},
    {"HTML Address", 10, kItalic, ParaAlign::justify},
};

CStyle MakeStyle(const BuiltInStyle& source) {
    CStyle style;
    style.name = source.name;
    CCharAttr& text = style.charFormat.attr;
    text.size = text.size2 = static_cast<uint16_t>(source.points * kPoint);
    text.effects = source.effects;
    text.textColor = source.textColor;
    CParaAttr& paragraph = style.paraFormat.attr;
    paragraph.align = source.align;
    paragraph.spaceBefore = source.spaceBefore;
    paragraph.spaceAfter = source.spaceAfter;
    style.numberingKind = source.numberingKind;
    if (source.numberingPreset) {
        style.numbering = buildPreset(source.numberingPreset, CFontTable().getFont(0)->faceName);
    }
    return style;
}

}  // namespace

// ---- The list

void CStyleList::reset() {
    removeAll();
    m_Styles.push_back(std::make_unique<CStyle>());
    for (const BuiltInStyle& style : kBuiltInStyles) addStyle(MakeStyle(style));
}

CStyleList& CStyleList::operator=(const CStyleList& other) {
    std::vector<std::unique_ptr<CStyle>> copies;
    for (const auto& style : other) copies.push_back(std::make_unique<CStyle>(*style));
    m_Styles = std::move(copies);
    return *this;
}

int32_t CStyleList::addStyle(const CStyle& style) { return findByName(style.name) ? 0 : append(style); }

int32_t CStyleList::append(const CStyle& style) {
    // Up to the first gap, ids are one more than the place.
    auto gap = std::partition_point(m_Styles.begin(), m_Styles.end(), [this](const auto& other) {
        return other->id == &other - m_Styles.data() + 1;
    });
    auto added = std::make_unique<CStyle>(style);
    const int32_t id = added->id = static_cast<int32_t>(gap - m_Styles.begin()) + 1;
    if (added->baseId == id) added->baseId = 0;
    m_Styles.insert(gap, std::move(added));
    return id;
}

bool CStyleList::removeById(int32_t id) {
    return std::erase_if(m_Styles, [id](const auto& style) { return style->id == id; }) > 0;
}

CStyle* CStyleList::findById(int32_t id) const {
    auto found = std::partition_point(m_Styles.begin(), m_Styles.end(),
                                      [id](const auto& style) { return style->id < id; });
    return found != m_Styles.end() && (*found)->id == id ? found->get() : nullptr;
}

CStyle* CStyleList::findByName(const RefString& name) const {
    auto found = std::find_if(m_Styles.begin(), m_Styles.end(),
                              [&](const auto& style) { return style->name == name; });
    return found != m_Styles.end() ? found->get() : nullptr;
}

void CStyleList::resolveFontNames(CWpDocument& document) {
    for (const auto& style : m_Styles) {
        CCharAttr& attr = style->charFormat.attr;
        if (!style->fontNameFar.isEmpty()) {
            attr.fontIdFar = attr.fontIdLatin = document.m_FontTable->addFontByName(style->fontNameFar);
        }
        if (!style->fontNameLatin.isEmpty()) {
            attr.fontIdLatin = document.m_FontTable->addFontByName(style->fontNameLatin);
        }
    }
}

// ---- The formats of a style

const CStyle* CStyleList::baseOf(const CStyle& style) const {
    const CStyle* base = findById(style.baseId);
    return base && base->id != style.id ? base : nullptr;
}

CCharFormat CStyleList::resolveCharFormat(const CStyle& style) const {
    const CStyle* base = baseOf(style);
    if (!base) return style.charFormat;
    CCharFormat format = base->charFormat;
    style.charFormat.applyTo(format.attr);
    format.mask |= style.charFormat.mask;
    return format;
}

CParaFormat CStyleList::resolveParaFormat(const CStyle& style) const {
    CParaFormat format = style.paraFormat;
    // A paragraph takes nothing from the standard style, which is its own base.
    const CStyle* base = baseOf(style);
    if (!base || base->baseId == base->id) return format;
    const uint32_t inherited = base->paraFormat.mask & ~format.mask;
    format.applyMasked(base->paraFormat, inherited);
    format.mask |= inherited;
    return format;
}

// ---- Styles in the text

namespace {

// The attributes of list labels that no style changes: a bullet is a character of a particular font.
constexpr uint32_t kKeptByLabels = kMaskFonts | kMaskFontLatin | kMaskUnderline | kMaskShadow |
                                   kMaskShadowOption | kMaskShadowVariant | kMaskBackColor | kMaskShaded;

// Neighbours mostly have equal attributes, so the last result is cached.
class CharRestyler {
public:
    CharRestyler(CCharAttrPool& pool, const CCharFormat& format) : m_Pool(pool), m_Format(format) {}

    void restyle(CTextChar& cell) {
        if (cell.attrIndex != m_nFrom) {
            m_nFrom = cell.attrIndex;
            CCharAttr attr = m_Pool.get(m_nFrom);
            attr.applyMasked(m_Format.attr,
                             IsListLabelChar(cell) ? m_Format.mask & ~kKeptByLabels : m_Format.mask);
            m_nTo = m_Pool.findOrAdd(attr);
        }
        cell.attrIndex = m_nTo;
    }

private:
    CCharAttrPool& m_Pool;
    const CCharFormat& m_Format;
    int32_t m_nFrom = -1;
    int32_t m_nTo = -1;
};

void RestyleParagraph(CWpDocument& document, CLine& line, const CStyle& style, const CParaFormat& format) {
    CParaFormat changed{document.m_ParaAttrPool.get(line.m_nParaAttr), kMaskAllParaFields};
    changed.applyMasked(format, format.mask & ~kMaskDefaultTab);  // which is that of the whole document
    line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(changed.attr);
    line.m_nStyleId = style.id;
}

}  // namespace

bool applyStyleToRange(CWpDocument& document, const CRange& range, int32_t styleId) {
    const CStyle* style = document.m_StyleList->findById(styleId);
    CRange text = range;
    if (!style || !text.isValid()) return false;
    const bool wholeParagraphs = style->styleType == CStyle::Type::paragraph;
    if (wholeParagraphs && !text.expandToParagraphs()) return false;
    document.observer().beforeFormatChange(*text.start.line, *text.end.line);

    CCharFormat charFormat = document.m_StyleList->resolveCharFormat(*style);
    const CParaFormat paraFormat = document.m_StyleList->resolveParaFormat(*style);
    if (!wholeParagraphs) {
        charFormat.attr.styleId = styleId;
        charFormat.mask |= kMaskStyleId;
    }
    CharRestyler restyler(document.m_CharAttrPool, charFormat);
    for (auto [line, from, to] : text.getLineParts()) {
        if (wholeParagraphs) {
            RestyleParagraph(document, *line, *style, paraFormat);
            to = line->getCharCount();  // with the paragraph mark, whose attributes new text gets
        }
        for (int32_t i = from; i < to; ++i) restyler.restyle(*line->getChar(i));
        line->m_bNeedsLayout = true;
        const bool endsListItem = wholeParagraphs && style->numbering && line->m_bParaEnd;
        if (endsListItem) setParagraphNumbering(document, *line, *style->numbering, style->numberingLevel);
    }
    SetDocModified(document);
    return true;
}

}  // namespace kx
