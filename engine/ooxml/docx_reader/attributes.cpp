/*
 * Fills the font table, style list and default attributes of a document from what a docx reader
 * has parsed, and converts run and paragraph properties to attributes of the model. The
 * constructor depends on its order: fonts come first because attributes refer to them by index,
 * then the defaults, the styles and the plain style, and last the links between styles, which need
 * the ids of all of them. Later conversions of runs share the font caches and can still add fonts.
 * Indents can depend on the character size, so a run is converted before its paragraph.
 */
#include "engine/ooxml/docx_reader/attributes.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/common/text/language.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/office/word/paragraph_text.h"
#include "engine/office/word/styles.h"
#include "engine/ooxml/docx_reader/parts/format_styles.h"
#include "engine/ooxml/docx_reader/reader.h"
#include "engine/xwp/model/document.h"

namespace kx::docx {

namespace {

constexpr std::u16string_view kDefaultFace = u"맑은 고딕";
// Strike and double strike share one effect, since both map to kStrikeThrough.
constexpr std::pair<std::optional<bool> DocxRunProps::*, CharEffect> kEffects[] = {
    {&DocxRunProps::bold, kBold},           {&DocxRunProps::italic, kItalic},
    {&DocxRunProps::underline, kUnderline}, {&DocxRunProps::strike, kStrikeThrough},
    {&DocxRunProps::shadow, kShadow},       {&DocxRunProps::doubleStrike, kStrikeThrough},
    {&DocxRunProps::outline, kOutline},     {&DocxRunProps::emboss, kEmboss},
    {&DocxRunProps::imprint, kImprint}};

// From "minorHAnsi", "majorEastAsia" and so on.
std::u16string ResolveThemeFont(std::string_view slot, const dml::DmlTheme& theme) {
    // "minorEastAsia" gives the East Asian face of the minor font. A slot that does not start with
    // "major" counts as minor, and one with another ending as Latin.
    const std::optional<dml::DmlFontCollection>& fonts =
        slot.starts_with("major") ? theme.majorFont : theme.minorFont;
    if (!fonts) return {};
    const std::u16string& face = slot.ends_with("EastAsia") ? fonts->eastAsian
                                 : slot.ends_with("Bidi")   ? fonts->complexScript
                                                            : fonts->latin;
    // An empty face falls back to the Latin one. If that is empty too, findFontIndex answers with
    // the default font.
    return face.empty() ? fonts->latin : face;
}

// A highlight lies over the shading.
void ConvertColors(const DocxRunProps& props, Backdrop backdrop, CCharAttr& attr) {
    const uint32_t highlight = props.highlight.value_or(DocxRunProps::kAutomatic);
    // A highlight rules out the shading, and a clear shading counts as none.
    const bool isHighlighted = highlight != DocxRunProps::kAutomatic,
               isShaded = props.shading && !props.shading->isClear && !isHighlighted;
    attr.shaded = isShaded || isHighlighted;
    if (attr.shaded) attr.backColor = isShaded ? props.shading->shadingColour : highlight;

    attr.textColor = props.color.value_or(DocxRunProps::kAutomatic);
    // With shading, the shading alone decides. On a highlight, automatic text stays black even if
    // the backdrop is dark, because the highlight covers it. The backdrop counts only when neither
    // is there.
    const bool isOnDark =
        isShaded ? props.shading->needsLightText() : !attr.shaded && backdrop == Backdrop::dark;
    if (attr.textColor == DocxRunProps::kAutomatic) attr.textColor = isOnDark ? kWhite : 0;
    // Embossed text is drawn in shades of its colour, and would be invisible in white on white.
    if (attr.textColor == kWhite && !isOnDark && attr.backColor == kWhite &&
        (attr.effects & (kEmboss | kImprint)))
        attr.textColor = 0;
}

void ConvertTabs(const DocxParaProps& props, CParaAttr& attr) {
    // Clearing stops only serve to remove inherited ones, and the levels of formatting are already
    // combined here. Stops at 0 or below are left out as well.
    for (const DocxTabStop& tab : props.tabs)
        if (!tab.clears && tab.stop.tabPos > 0) attr.tabs.push_back(tab.stop);
}

}  // namespace

DocxAttributes::DocxAttributes(CWpDocument& document, const DocxReader& reader)
    : m_document(document), m_reader(reader) {
    buildFontTable();
    DocxRunProps standard = reader.styles.docDefaults.runProps;
    // An empty id stands for the default style of a type. Its run properties go over the document
    // defaults, so text without formats of its own gets both.
    if (const DocxStyle* style = reader.styles.find({}, DocxStyle::Type::paragraph))
        standard.applyOver(style->formats.runProps);
    document.m_CharAttrPool.m_Default = convertRunProps(standard);
    document.m_ParaAttrPool.m_Default.defaultTab = reader.settings.defaultTabStop;
    for (const DocxStyle& style : reader.styles.all()) convertStyle(style);
    convertPlainStyle();
    // This needs a second pass, since a style can name one that is converted after it. The default
    // paragraph style is linked by the standard id of the engine instead of its own. Without a
    // known next style, nextId stays as it is.
    for (const auto& [style, id] : m_styleIds) {
        const DocxStyle* next = reader.styles.find(style->next, DocxStyle::Type::paragraph);
        if (style->next.empty() || !next) continue;
        const bool isPlain = next == reader.styles.find({}, DocxStyle::Type::paragraph);
        document.m_StyleList->findById(id)->nextId = isPlain ? CStyle().id : findEngineStyleId(next);
    }
}

// Plain text of new documents has formats of its own in their files, and none of the default style.
void DocxAttributes::convertPlainStyle() {
    constexpr std::u16string_view kOwnTableStyle = u"Default Table";
    const DocxStyle *style = m_reader.styles.find({}, DocxStyle::Type::paragraph),
                    *ofTables = m_reader.styles.find({}, DocxStyle::Type::table);
    const bool isOwnFile = ofTables && ofTables->name == kOwnTableStyle &&
                           std::ranges::any_of(m_reader.styles.all(), [](const DocxStyle& each) {
                               return each.name.starts_with(kParagraphFormats);
                           });
    // There are three outcomes. In other programs' files the default paragraph style, if there is
    // one, becomes the plain style. In an own file the standard style gets only the default
    // character attributes. A file with no default paragraph style and no such marks also gets the
    // paragraph defaults and their line spacing.
    if (style && !isOwnFile) return m_document.m_StyleList->setPlain(findEngineStyleId(style));
    CStyle& plain = *m_document.m_StyleList->findById(CStyle().id);
    plain.charFormat.attr = m_document.m_CharAttrPool.m_Default;
    m_document.m_StyleList->setPlain(plain.id);
    if (isOwnFile) return;
    const DocxParaProps& format = m_reader.styles.docDefaults.paraProps;
    plain.paraFormat.attr = convertParaProps(format, plain.charFormat.attr.size);
    word::ConvertLineSpacing(m_document, format.lineSpacing(0), plain);
}

void DocxAttributes::buildFontTable() {
    const std::vector<FontRecord>& fonts = m_reader.fonts.fonts;
    const std::vector<int32_t> indexes = word::FillFontTable(m_document, fonts);
    // The indexes are in the order of the font records. If none of them has the default face,
    // m_defaultFont stays 0.
    for (size_t i = 0; i < fonts.size(); ++i)
        if (fonts[i].faceName.view() == kDefaultFace) m_defaultFont = indexes[i];
}

void DocxAttributes::convertStyle(const DocxStyle& style) {
    YieldToNextTask();
    const bool isForText =
        style.type == DocxStyle::Type::paragraph || style.type == DocxStyle::Type::character;
    if (style.name.empty() || !isForText) return;
    // Such styles only carry formats of plain text. Like the unnamed ones and those of other
    // types, they get no entry in m_styleIds, so findEngineStyleId gives the standard id for them.
    if (style.name.starts_with(kParagraphFormats) || style.name.starts_with(kTextFormats)) return;
    // The document defaults lie below the style and fill in what it leaves open, since the
    // attributes of the model have no "not given".
    DocxFormats formats = m_reader.styles.docDefaults;
    formats.applyOver(style.formats);

    const CStyle::Type type =
        style.type == DocxStyle::Type::character ? CStyle::Type::character : CStyle::Type::paragraph;
    const CCharAttr look = convertRunProps(formats.runProps);
    const DocxParaProps& paragraph = formats.paraProps;
    const CStyle& added = word::AddStyle(m_document, RefString(style.name), type, look,
                                         convertParaProps(paragraph, look.size), paragraph.lineSpacing(0));
    // The key is the address of the style, so the reader's styles must stay in place while this
    // object is in use.
    m_styleIds[&style] = added.id;
}

int32_t DocxAttributes::findEngineStyleId(const DocxStyle* style) const {
    auto known = m_styleIds.find(style);
    return known == m_styleIds.end() ? CStyle().id : known->second;
}

int32_t DocxAttributes::findFontIndex(const std::string& faceName) {
    if (faceName.empty()) return m_defaultFont;
    // The map remembers the index for each name, so the font table is asked only once per name.
    auto [known, isNew] = m_fontsByName.try_emplace(faceName);
    if (isNew) known->second = m_document.m_FontTable->addFontByName(Utf8ToRefString(faceName));
    return known->second;
}

int32_t DocxAttributes::fontIndexOf(const DocxFontChoice& font) {
    if (!font.isThemeFont) return findFontIndex(font.name);
    // The keys here are slots such as "minorHAnsi" and not faces, hence a map of their own.
    // findFontIndex inserts only into the other map, so this iterator stays valid.
    auto [known, isNew] = m_themeFonts.try_emplace(font.name);
    if (isNew) known->second = findFontIndex(Utf16ToUtf8(ResolveThemeFont(font.name, m_reader.theme)));
    return known->second;
}

CCharAttr DocxAttributes::convertRunProps(const DocxRunProps& given, Backdrop backdrop) {
    const bool isComplex = given.rtl == true || given.complexScript == true;
    // Holds the converted copy for as long as props refers to it; other runs are used without a
    // copy.
    const std::optional<DocxRunProps> complex =
        isComplex ? std::optional(given.asComplexScript()) : std::nullopt;
    const DocxRunProps& props = complex ? *complex : given;
    CCharAttr attr;
    attr.fontIdLatin = props.latinFont ? fontIndexOf(*props.latinFont) : m_defaultFont;
    attr.fontIdFar = props.eastAsianFont ? fontIndexOf(*props.eastAsianFont) : m_defaultFont;
    // An empty optional compares as less than any number, so a missing size fails this test too
    // and the default size stays.
    if (props.size > 0) attr.size = attr.size2 = static_cast<uint16_t>(*props.size);
    for (const auto& [property, effect] : kEffects)
        if (props.*property == true) attr.effects |= effect;
    // Embossing wins if both are given.
    if (attr.effects & kEmboss) attr.effects &= ~kImprint;
    if (props.script == DocxRunProps::Script::superscript) attr.effects |= kSuperscript;
    if (props.script == DocxRunProps::Script::subscript) attr.effects |= kSubscript;
    attr.widthScale = attr.widthScale2 = static_cast<uint16_t>(props.scale.value_or(100));
    SetIfGiven(attr.letterSpacing, props.spacing);
    attr.spacingInTwips = attr.letterSpacing != 0;
    // The cast keeps the low 16 bits, so a lowered position of -6 becomes 65530.
    attr.verticalOffset = static_cast<uint16_t>(props.position.value_or(0));
    attr.smallCaps = props.smallCaps == true;
    attr.allCaps = props.caps == true;
    attr.hidden = props.vanish == true;
    attr.rightToLeft = props.rtl == true;
    attr.languages = {.latin = props.latinLanguage.value_or(kUnknownLanguage),
                      .eastAsian = props.eastAsianLanguage.value_or(kUnknownLanguage),
                      .complexScript = props.complexLanguage.value_or(kUnknownLanguage)};
    // This reads the emboss and imprint bits, so the effects have to be complete.
    ConvertColors(props, backdrop, attr);
    return attr;
}

CParaAttr DocxAttributes::convertParaProps(const DocxParaProps& props, int32_t charSize) const {
    CParaAttr attr;

    SetIfGiven(attr.vertAlign, props.textAlignment);
    // Word wrap and widowControl below are on if they are not given; properties compared with true
    // are off in that case.
    attr.farWordWrap = props.wordWrap.value_or(true);
    attr.rightToLeft = props.bidi == true;

    word::SetAlignment(attr, props.jc.value_or(ParaAlign::left));
    // A count of characters other than 0 wins over the length. It is in hundredths: 150 with a
    // charSize of 240 gives 150 * 240 / 100 = 360.
    const auto indentOf = [&](const std::optional<int32_t>& length, const std::optional<int32_t>& chars) {
        return chars.value_or(0) != 0 ? MulDivRound(*chars, charSize, 100) : length.value_or(0);
    };
    word::SetIndents(attr, indentOf(props.left, props.leftChars), indentOf(props.right, props.rightChars),
                     indentOf(props.firstLine, props.firstLineChars));
    // Automatic spacing replaces a given amount instead of adding to it.
    const int32_t automatic = word::AutomaticSpacing(m_reader.settings.addsParagraphSpaces);
    attr.spaceBefore = props.beforeAutospacing == true ? automatic : props.before.value_or(0);
    attr.spaceAfter = props.afterAutospacing == true ? automatic : props.after.value_or(0);
    attr.automaticBefore = props.beforeAutospacing == true;
    attr.automaticAfter = props.afterAutospacing == true;
    attr.dropsSpaceBetween = props.contextualSpacing == true;

    attr.widowControl = props.widowControl.value_or(true);
    attr.keepWithNext = props.keepNext == true;
    attr.keepLinesTogether = props.keepLines == true;
    attr.pageBreakBefore = props.pageBreakBefore == true;
    attr.defaultTab = m_reader.settings.defaultTabStop;
    ConvertTabs(props, attr);
    word::ConvertParaBorders(props.borders, attr);
    if (props.shading) props.shading->applyShading(attr);
    return attr;
}

}  // namespace kx::docx
