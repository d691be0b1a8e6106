/*
 * Gives list paragraphs their labels, and counts list items, with or without a label to compare.
 * Both classes resolve the numbering id and convert the list once, when it is first used. The
 * converted list is found again by the address of its `num`, so that address must stay the same
 * for the numbers to go on.
 */
#include "engine/ooxml/docx_reader/list_labels.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/office/common/word_codes.h"

namespace kx::docx {

namespace {

// `depth` is how much deeper the level is than the one that the text was written for.
std::u16string ReadPattern(std::u16string_view text, int32_t depth) {
    constexpr size_t kLongestLevelText = 256;
    std::u16string pattern;
    text = text.substr(0, kLongestLevelText);
    for (size_t i = 0; i < text.size(); ++i) {
        // A placeholder becomes a character whose code is the level, from 0. "%1" gives 0, or 2 at
        // depth 2, and never more than the last level. A "%" without a digit from 1 to 9 is an
        // ordinary sign.
        if (text[i] == u'%' && i + 1 < text.size() && text[i + 1] >= u'1' && text[i + 1] <= u'9')
            pattern += static_cast<char16_t>(std::min(text[++i] - u'1' + depth, DocxNumPr::kLevelCount - 1));
        else
            pattern += LabelSignInModel(text[i]);
    }
    return pattern;
}

word::ListInstance ConvertList(const DocxList& list) {
    word::ListInstance instance{&list.definition};
    for (int32_t ilvl = 0; ilvl < DocxNumPr::kLevelCount; ++ilvl) {
        const DocxNumLevel* level = list.level(ilvl);
        if (!level) continue;
        // A level that is not the list's own has a text written for level 0, so its placeholders
        // move down by ilvl.
        word::LevelFormat format{AsFileFormat(level->numFmt),
                                 ReadPattern(level->lvlText, list.hasOwnLevel(ilvl) ? 0 : ilvl),
                                 level->suff,
                                 list.start(ilvl),
                                 list.num.startOverrides[ilvl].has_value(),
                                 level->paraProps.left.value_or(0),
                                 level->paraProps.firstLine.value_or(0),
                                 level->lvlJc,
                                 level->isLgl,
                                 level->lvlRestart};
        if (const auto& font = level->runProps.latinFont; font && !font->isThemeFont)
            format.font = Utf8ToUtf16(font->name);
        instance.addLevel(ilvl, format);
    }
    return instance;
}

}  // namespace

// An unknown list or level counts as a success and changes nothing. With a label, the answer is
// that of continueWith.
bool DocxListCounters::count(int32_t numId, int32_t level, std::optional<std::u16string_view> label) {
    const std::optional<DocxList> list = m_numbering.resolveNumbering(numId);
    if (!list || !list->level(level)) return true;
    const auto [instance, isNew] = m_instances.try_emplace(&list->num);
    if (isNew) instance->second = ConvertList(*list);
    if (label) return m_counters.continueWith(instance->second, level, *label);
    m_counters.next(instance->second, level);
    return true;
}

bool DocxListCounters::count(std::span<const Item> items) {
    // Either all items count or none: after the first failure the numbers go back to this copy.
    // Lists converted on the way stay in m_instances.
    word::ListCounters before = m_counters;
    if (std::ranges::all_of(items,
                            [&](const Item& item) { return count(item.numId, item.level, item.label); }))
        return true;
    m_counters = std::move(before);
    return false;
}

void DocxListLabels::convertNumbering(const DocxNumPr& numPr, DocxRunProps markProps, Backdrop backdrop,
                                      CLine& line) {
    const std::optional<DocxList> list =
        m_numbering.resolveNumbering(numPr.numId.value_or(DocxNumPr::kNoList));
    const int32_t ilvl = numPr.ilvl.value_or(0);
    const DocxNumLevel* level = list ? list->level(ilvl) : nullptr;
    if (!level) return;

    // Removed before the level's properties are applied, so that the underline of the paragraph
    // mark does not reach the label but one set by the level does.
    markProps.underline.reset();
    markProps.applyOver(level->runProps);
    // The signs of a symbol font have it in text of every script.
    if (const auto& font = level->runProps.latinFont;
        font && !font->isThemeFont && IsSymbolFont(Utf8ToUtf16(font->name)))
        markProps.complexFont = font;
    const auto [instance, isNew] = m_instances.try_emplace(&list->num);
    if (isNew) instance->second = ConvertList(*list);
    m_labels.addLabel(instance->second, ilvl, m_attributes.convertRunProps(markProps, backdrop), line);
}

}  // namespace kx::docx
