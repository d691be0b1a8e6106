/*
 * Fills the font table and style list of a document while it is read, and looks up character
 * styles for writing. FillFontTable must run before AddStyle, which takes font names from the
 * table by the indexes in the look. Line spacing is converted with the style's own letter size, so
 * it comes after the look is set.
 */
#include "engine/office/word/styles.h"

#include <algorithm>

#include "engine/office/common/word_codes.h"
#include "engine/xwp/model/document.h"

namespace kx::word {

std::vector<int32_t> FillFontTable(CWpDocument& document, std::span<const FontRecord> fonts) {
    const auto isKept = [](const FontRecord& font) {
        return !font.faceName.isEmpty() && font.faceName.view() != u"Serif";
    };
    CFontTable& table = *document.m_FontTable;
    const auto firstForText = std::ranges::find_if(
        fonts, [&](const FontRecord& font) { return isKept(font) && !IsSymbolFont(font.faceName.view()); });
    // Without a text font the table keeps what it had, and the fonts are just added to it.
    if (firstForText != fonts.end()) {
        table.reset();
        table.set(0, *firstForText);
    }
    std::vector<int32_t> indexes;
    // One index for each record, in the same order, so that callers can translate the file's font
    // numbers by position. A nameless font yields 0, the default.
    for (const FontRecord& font : fonts) indexes.push_back(isKept(font) ? table.addFont(font) : 0);
    return indexes;
}

void ConvertLineSpacing(const CWpDocument& document, const FileLineSpacing& spacing, CStyle& style) {
    const CCharAttr& look = style.charFormat.attr;
    convertLineSpacing(spacing, {look.size, NaturalLineHeightPercent(document, look, FontScript::latin)},
                       style.paraFormat.attr);
}

CStyle& AddStyle(CWpDocument& document, const RefString& name, CStyle::Type type, const CCharAttr& look,
                 const CParaAttr& format, const FileLineSpacing& spacing) {
    CStyle style{.name = name,
                 .styleType = type,
                 .baseId = 0,
                 .fontNameFar = document.m_FontTable->getFont(look.fontIdFar)->faceName,
                 .fontNameLatin = document.m_FontTable->getFont(look.fontIdLatin)->faceName};
    style.charFormat.attr = look;
    style.paraFormat.attr = format;
    ConvertLineSpacing(document, spacing, style);
    // The id is known only after the style is in the list, so nextId is set on the stored copy.
    CStyle& added = *document.m_StyleList->findById(document.m_StyleList->append(style));
    added.nextId = added.id;
    return added;
}

CharacterStyle FindCharacterStyle(const CWpDocument& document, int32_t styleId) {
    if (styleId == 0) return {};
    const CStyleList& styles = *document.m_StyleList;
    const CStyle *style = styles.findById(styleId),
                 *plain = styles.findByName(RefString(u"Default Paragraph Font"));
    // The plain style itself counts as no style, since it has no differences from itself.
    const bool isKnown = style && plain && style != plain && style->styleType == CStyle::Type::character;
    return isKnown ? CharacterStyle{style, plain} : CharacterStyle();
}

}  // namespace kx::word
