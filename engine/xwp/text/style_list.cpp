/*
 * Keeps the styles of a document sorted by id, works out what a style defines together with its
 * base, and applies the result to text. The list starts with the standard style and the built-in
 * ones, and append fills the lowest free id, so that ids can be found by binary search.
 * applyStyleToRange resolves the formats once, then goes through the lines of the range:
 * RestyleParagraph changes the paragraph attributes and CharRestyler the cells. Both find or add
 * entries in the document's attribute pools and store the index, so text that shares the old entry
 * is unaffected.
 */
#include "engine/xwp/text/style_list.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/line_spacing.h"
#include "engine/xwp/text/range.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/text/small_capitals.h"
#include "engine/xwp/text/style_names.h"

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
    // Sizes are stored in twips: 24 points become 480. Both sizes start equal, as the style has no
    // small capitals.
    text.size = text.size2 = static_cast<uint16_t>(source.points * kPoint);
    text.effects = source.effects;
    text.textColor = source.textColor;
    CParaAttr& paragraph = style.paraFormat.attr;
    paragraph.align = source.align;
    paragraph.spaceBefore = source.spaceBefore;
    paragraph.spaceAfter = source.spaceAfter;
    style.numberingKind = source.numberingKind;
    // Preset 0 means no list, and the optional numbering then stays empty, which applyStyleToRange
    // tests.
    if (source.numberingPreset) {
        style.numbering = buildPreset(source.numberingPreset, CFontTable().getFont(0)->faceName);
    }
    return style;
}

}  // namespace

// ---- The list

// Of the app: those of files have their usual names.
static bool IsHeading(const CStyle& style) { return UsualStyleName(style.name.view()) != style.name.view(); }

void CStyleList::reset() {
    removeAll();
    m_nPlain = CStyle().id;
    // Put in directly and not by append, which would clear a base equal to the style's own id. So
    // the standard style keeps baseId 1, by which resolveParaFormat recognises it.
    m_Styles.push_back(std::make_unique<CStyle>());
    for (const BuiltInStyle& each : kBuiltInStyles) {
        CStyle& style = *findById(addStyle(MakeStyle(each)));
        // Behind a list item or an address the same style goes on. Headings keep the default
        // nextId 1, so plain text follows them.
        if (!IsHeading(style)) style.nextId = style.id;
    }
}

// The copies are complete before the old styles are released, so assigning a list to itself works.
// Pointers that findById gave out earlier for this list are invalid afterwards.
CStyleList& CStyleList::operator=(const CStyleList& other) {
    std::vector<std::unique_ptr<CStyle>> copies;
    for (const auto& style : other) copies.push_back(std::make_unique<CStyle>(*style));
    m_Styles = std::move(copies);
    m_nPlain = other.m_nPlain;
    return *this;
}

int32_t CStyleList::addStyle(const CStyle& style) { return findByName(style.name) ? 0 : append(style); }

int32_t CStyleList::append(const CStyle& style) {
    // Up to the first gap, ids are one more than the place.
    auto gap = std::partition_point(m_Styles.begin(), m_Styles.end(), [this](const auto& other) {
        // The address of the element gives its place. With the ids 1, 2, 4 the test holds for the
        // first two and fails at place 2, so the new style gets id 3 and is inserted there, which
        // keeps the order.
        return other->id == &other - m_Styles.data() + 1;
    });
    auto added = std::make_unique<CStyle>(style);
    const int32_t id = added->id = static_cast<int32_t>(gap - m_Styles.begin()) + 1;
    // The copy may name as its base an id that was free and is now its own. It then has no base.
    if (added->baseId == id) added->baseId = 0;
    m_Styles.insert(gap, std::move(added));
    return id;
}

bool CStyleList::removeById(int32_t id) {
    return std::erase_if(m_Styles, [id](const auto& style) { return style->id == id; }) > 0;
}

// A binary search, which relies on the ascending ids that append maintains. Ids start at 1, so 0
// gives null.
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

// The id must be in the list, and so must the built-in styles under their names, since the results
// of both lookups are used directly. Sizes, effects and colours of the built-in styles stay.
void CStyleList::setPlain(int32_t id) {
    m_nPlain = id;
    const CCharAttr plain = findById(id)->charFormat.attr;
    for (const BuiltInStyle& own : kBuiltInStyles) {
        CCharAttr& look = findByName(own.name)->charFormat.attr;
        look.fontIdFar = plain.fontIdFar;
        look.fontIdLatin = plain.fontIdLatin;
    }
}

// Id 1 first becomes the plain style of the file. For an app heading the list is then searched
// from its end: if "Heading1" has id 2 and a style "heading 1" of the same type has id 12, the
// latter is returned. The search cannot fail, because the heading matches itself.
const CStyle* CStyleList::findMeant(int32_t id) const {
    if (id == CStyle().id) id = m_nPlain;
    const CStyle* own = findById(id);
    if (!own || !IsHeading(*own)) return own;
    const auto isSame = [&](const auto& style) {
        return style->styleType == own->styleType &&
               UsualStyleName(style->name.view()) == UsualStyleName(own->name.view());
    };
    return std::find_if(m_Styles.rbegin(), m_Styles.rend(), isSame)->get();
}

const CStyle* CStyleList::findNext(int32_t id) const {
    const CStyle* style = findById(id);
    const CStyle* next = style ? findMeant(style->nextId) : nullptr;
    // Both sides are compared after findMeant. If the plain style is 11 and its nextId is 1, both
    // lead to 11 and there is no other style to go on with.
    const bool isOther = next && next != findMeant(id) && next->styleType == CStyle::Type::paragraph;
    return isOther ? next : nullptr;
}

void CStyleList::resolveFontNames(CWpDocument& document) {
    for (const auto& style : m_Styles) {
        CCharAttr& attr = style->charFormat.attr;
        if (!style->fontNameFar.isEmpty()) {
            // The East Asian font serves for Latin text too, until a Latin name replaces it below.
            // The two steps must keep this order.
            attr.fontIdFar = attr.fontIdLatin = document.m_FontTable->addFontByName(style->fontNameFar);
        }
        if (!style->fontNameLatin.isEmpty()) {
            attr.fontIdLatin = document.m_FontTable->addFontByName(style->fontNameLatin);
        }
    }
}

// ---- The formats of a style

const CStyle* CStyleList::baseOf(const CStyle& style) const {
    // Null for no base, for an unknown id and for a style that is its own base.
    const CStyle* base = findById(style.baseId);
    return base && base->id != style.id ? base : nullptr;
}

CCharFormat CStyleList::resolveCharFormat(const CStyle& style) const {
    const CStyle* base = baseOf(style);
    if (!base) return style.charFormat;
    // Starts with the base and lays over it what the style defines. If the base sets size and bold
    // and the style's mask has only the size, bold comes from the base, and the mask then names
    // both.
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
    // Only fields that the base defines and the style does not. If both set the alignment and the
    // base also sets the space before, just that space is taken over.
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
    CharRestyler(CWpDocument& document, const CCharFormat& format) : m_Document(document), m_Format(format) {}

    // What text has from this style, and no format names, goes with it.
    void leave(const CStyle* former) {
        // The cached result depends on the former style, since leaveCapitals compares with it.
        // Another style therefore makes the cache invalid even for equal attributes.
        if (std::exchange(m_pFormer, former) != former) m_nFrom = -1;
    }
    void restyle(CTextChar& cell) {
        // The code of a sign has its meaning only in its symbol font, so such a cell keeps its
        // fonts and takes the rest of the format.
        const uint32_t kept = IsListLabelChar(cell)               ? kKeptByLabels
                              : IsSignOfItsFont(m_Document, cell) ? kMaskFonts | kMaskFontLatin
                                                                  : 0;
        // A label and a letter can share one attribute index and still need different results, so
        // the kept fields are part of the key.
        if (cell.attrIndex != m_nFrom || kept != m_nKept) {
            m_nFrom = cell.attrIndex;
            m_nKept = kept;
            CCharAttr attr = m_Document.getCharAttr(cell);
            // Must come before the masked fields are applied, so that what the format does name
            // has the last word.
            if (m_pFormer) leaveCapitals(attr);
            attr.applyMasked(m_Format.attr, m_Format.mask & ~kept);
            m_nTo = m_Document.m_CharAttrPool.findOrAdd(attr);
        }
        // The small capitals size depends on the letter and not just on the attributes, so it is
        // found outside the cache. Labels and cells that are not plain text take the cached index
        // as it is.
        const bool isLetter = IsPlainTextCharacter(cell) && !IsListLabelChar(cell);
        cell.attrIndex = isLetter ? lookOfLetter(m_Document, m_nTo, static_cast<char16_t>(cell.code)) : m_nTo;
    }

private:
    void leaveCapitals(CCharAttr& attr) const {
        const CCharAttr& former = m_pFormer->charFormat.attr;
        // A value equal to the former style's counts as coming from it. Capitals that were set by
        // hand, where that style has none, differ and stay.
        if (attr.allCaps == former.allCaps) attr.allCaps = m_Format.attr.allCaps;
        if (attr.smallCaps == former.smallCaps) attr.smallCaps = m_Format.attr.smallCaps;
    }

    CWpDocument& m_Document;
    const CCharFormat& m_Format;
    // Stays null for a character style, since applyStyleToRange calls leave only for paragraph
    // styles.
    const CStyle* m_pFormer = nullptr;
    int32_t m_nFrom = -1;
    uint32_t m_nKept = 0;
    int32_t m_nTo = -1;
};

void RestyleParagraph(CWpDocument& document, CLine& line, const CStyle& style, uint32_t fields) {
    // Reads the paragraph's present direction, tab and grid, so it must run before the line gets
    // its new attributes.
    const CParaFormat wanted{getFormatOfStyle(document, style, line)};
    CParaFormat changed{document.m_ParaAttrPool.get(line.m_nParaAttr), kMaskAllParaFields};
    CParaAttr& attr = changed.attr;
    changed.applyMasked(wanted, fields & ~kMaskDefaultTab);  // which is that of the whole document
    if (wanted.attr.importedSpacing.present) attr.importedSpacing = wanted.attr.importedSpacing;
    // No mask names these, so only what the paragraph has from its former style goes with that.
    if (const CStyle* former = document.m_StyleList->findById(line.m_nStyleId)) {
        const CParaAttr& left = former->paraFormat.attr;
        for (bool CParaAttr::*field :
             {&CParaAttr::keepWithNext, &CParaAttr::keepLinesTogether, &CParaAttr::pageBreakBefore})
            if (attr.*field == left.*field) attr.*field = wanted.attr.*field;
        // The cast assigns just the border part of the attributes; the fields around it keep their
        // values.
        if (attr.border() == left.border()) static_cast<ParaBorder&>(attr) = wanted.attr.border();
        if (attr.shading() == left.shading()) static_cast<ParaShading&>(attr) = wanted.attr.shading();
    }
    line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
    line.m_nStyleId = style.id;
}

}  // namespace

CParaAttr getFormatOfStyle(const CWpDocument& document, const CStyle& style, const CLine& beside) {
    CParaAttr attr = document.m_StyleList->resolveParaFormat(style).attr;
    const CParaAttr& own = document.m_ParaAttrPool.get(beside.m_nParaAttr);
    attr.defaultTab = own.defaultTab;
    // The style takes the direction of the text beside it, and its sides are mirrored if that
    // differs. A left-aligned style with a left indent of 400 becomes right-aligned with a right
    // indent of 400 beside right-to-left text. Centred and justified text keeps its alignment.
    if (std::exchange(attr.rightToLeft, own.rightToLeft) != own.rightToLeft) {
        std::swap(attr.leftIndent, attr.rightIndent);
        // Both tests use this copy. On the field itself, the second would turn the result of the
        // first back.
        const ParaAlign align = attr.align;
        if (align == ParaAlign::left) attr.align = ParaAlign::right;
        if (align == ParaAlign::right) attr.align = ParaAlign::left;
    }
    const CPage* page = beside.getPage();
    const ImportedSpacing spacing = attr.importedSpacing;
    // The imported rule is converted anew only where the text snaps to the grid and the page's
    // section gives the line pitch. Otherwise the spacing resolved from the style stands.
    if (own.snapToGrid && spacing.present && page && page->m_pSection) {
        const CCharAttr look = document.m_StyleList->resolveCharFormat(style).attr;
        convertLineSpacing(
            {static_cast<FileLineSpacing::Rule>(spacing.rule), spacing.value, page->m_pSection->linePitch},
            {look.size, NaturalLineHeightPercent(document, look, FontScript::latin)}, attr);
    }
    return attr;
}

bool applyStyleToRange(CWpDocument& document, const CRange& range, int32_t styleId) {
    const CStyle* style = document.m_StyleList->findById(styleId);
    CRange text = range;
    if (!style || !text.isValid()) return false;
    const bool wholeParagraphs = style->styleType == CStyle::Type::paragraph;
    if (wholeParagraphs && !text.expandToParagraphs()) return false;
    // Comes after the checks that can fail and before the first change, so the observer still
    // finds the lines as they were.
    document.observer().beforeFormatChange(*text.start.line, *text.end.line);

    CCharFormat charFormat = document.m_StyleList->resolveCharFormat(*style);
    const uint32_t paraFields = document.m_StyleList->resolveParaFormat(*style).mask;
    if (!wholeParagraphs) {
        // Characters remember their style in their attributes, so its id is applied like a further
        // field of the format. A paragraph style is remembered by the line instead.
        charFormat.attr.styleId = styleId;
        charFormat.mask |= kMaskStyleId;
    }
    CharRestyler restyler(document, charFormat);
    for (auto [line, from, to] : text.getLineParts()) {
        if (wholeParagraphs) {
            // Must come before RestyleParagraph, which overwrites the style id that is read here.
            restyler.leave(document.m_StyleList->findById(line->m_nStyleId));
            RestyleParagraph(document, *line, *style, paraFields);
            to = line->getCharCount();  // with the paragraph mark, whose attributes new text gets
        }
        for (int32_t i = from; i < to; ++i) restyler.restyle(*line->getChar(i));
        line->m_bNeedsLayout = true;
        // A paragraph may have several lines, so the numbering is set once, at its last line, when
        // its cells are restyled. A style without numbering leaves an existing list as it is.
        const bool endsListItem = wholeParagraphs && style->numbering && line->m_bParaEnd;
        if (endsListItem) setParagraphNumbering(document, *line, *style->numbering, style->numberingLevel);
    }
    SetDocModified(document);
    return true;
}

}  // namespace kx
