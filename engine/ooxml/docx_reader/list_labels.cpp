#include "engine/ooxml/docx_reader/list_labels.h"

#include <algorithm>

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"

namespace kx::docx {

namespace {

constexpr size_t kLongestLevelText = 256;
constexpr uint8_t kImportedPreset = 11;

// A level's text, divided at its placeholders: texts[i] stands before the number of levels[i], the last
// behind all.
struct LabelPattern {
    explicit LabelPattern(std::u16string_view text) {
        text = text.substr(0, kLongestLevelText);
        for (size_t i = 0; i < text.size(); ++i) {
            if (text[i] == u'%' && i + 1 < text.size() && text[i + 1] >= u'1' && text[i + 1] <= u'9') {
                levels.push_back(text[++i] - u'1');
                texts.emplace_back();
            } else {
                texts.back() += WithoutSymbolOffset(text[i]);
            }
        }
    }

    static char16_t WithoutSymbolOffset(char16_t code) { return code >> 8 == 0xF0 ? code & 0xFF : code; }

    std::vector<int32_t> levels;
    std::vector<std::u16string> texts{1};
};

// The model makes a label of several numbers by joining the labels of their levels.
CNumberingLevel ConvertLevel(const DocxNumLevel& level, const CNumberingLevel* above) {
    const DocxParaProps& props = level.paraProps;
    const LabelPattern pattern(level.lvlText);
    CNumberingLevel converted;
    converted.firstLineIndent = props.firstLine.value_or(0);
    converted.leftIndent = props.left.value_or(0) + std::min(converted.firstLineIndent, 0);
    converted.format = level.numFmt;
    if (level.numFmt == NumberFormat::bullet) {
        converted.bulletChar = pattern.texts.front()[0];
    } else if (pattern.levels.empty()) {
        converted.format = NumberFormat::none;
        converted.prefix = RefString(pattern.texts.front());
    } else {
        std::u16string_view prefix = pattern.texts[pattern.levels.size() - 1];
        converted.includePrevious = above && pattern.levels.size() > 1;
        if (converted.includePrevious && prefix.starts_with(above->suffix.view()))
            prefix.remove_prefix(above->suffix.view().size());
        converted.prefix = RefString(prefix);
        converted.suffix = RefString(pattern.texts.back());
    }
    return converted;
}

}  // namespace

bool DocxListLabels::convertNumbering(const DocxNumPr& numPr, DocxRunProps markProps, Backdrop backdrop,
                                      CLine& line) {
    const std::optional<DocxList> list =
        m_numbering.resolveNumbering(numPr.numId.value_or(DocxNumPr::kNoList));
    const int32_t ilvl = numPr.ilvl.value_or(0);
    const DocxNumLevel* level = list ? list->level(ilvl) : nullptr;
    if (!level) return false;

    markProps.underline.reset();
    markProps.applyOver(level->runProps);
    CCharAttr attr = m_attributes.convertRunProps(markProps, backdrop);
    if (level->numFmt == NumberFormat::bullet) attr.fontIdFar = attr.fontIdLatin;
    attr.subKind = kListLabel;
    const int32_t labelAttr = m_document.m_CharAttrPool.findOrAdd(attr);

    count(*list, ilvl, line);
    std::u16string label = labelText(*list, ilvl);
    if (level->suff) label += level->suff;
    for (char16_t code : label) line.m_Chars.add({labelAttr, code});
    line.m_nLevel = static_cast<uint8_t>(ilvl);
    line.m_nBulletId = definitionId(*list, labelAttr);
    return true;
}

void DocxListLabels::count(const DocxList& list, int32_t ilvl, CLine& line) {
    Counters& counters = m_counters[&list.definition];
    const auto index = static_cast<size_t>(ilvl);
    const bool isFirstOfInstance = m_usedLevels.emplace(&list.num, ilvl).second;
    line.m_bRestartsNumbering = !counters[index] || (isFirstOfInstance && list.num.startOverrides[index]);
    counters[index] = line.m_bRestartsNumbering ? list.start(ilvl) : *counters[index] + 1;
    line.m_nOutlineOrder = *counters[index];
    std::fill(counters.begin() + ilvl + 1, counters.end(), std::nullopt);
}

std::u16string DocxListLabels::labelText(const DocxList& list, int32_t ilvl) {
    const LabelPattern pattern(list.level(ilvl)->lvlText);
    std::u16string label = pattern.texts.front();
    for (size_t i = 0; i < pattern.levels.size(); ++i) {
        const int32_t shown = pattern.levels[i];
        std::optional<int32_t>& counter = m_counters[&list.definition][static_cast<size_t>(shown)];
        if (!counter) counter = list.start(shown);
        if (const DocxNumLevel* level = list.level(shown))
            label += FormatNumber(*counter, level->numFmt).view();
        label += pattern.texts[i + 1];
    }
    return label;
}

int32_t DocxListLabels::definitionId(const DocxList& list, int32_t labelAttr) {
    auto [known, isNew] = m_definitionIds.try_emplace({&list.num, labelAttr});
    if (!isNew) return known->second;

    CNumberingDef definition;
    definition.presetNumber = kImportedPreset;
    definition.labelAttrMask = kMaskPlain | kMaskFonts | kMaskFontLatin;
    definition.labelAttr = m_document.m_CharAttrPool.get(labelAttr);
    definition.fontName1 = m_document.m_FontTable->getFont(definition.labelAttr.fontIdFar)->faceName;
    definition.fontName2 = m_document.m_FontTable->getFont(definition.labelAttr.fontIdLatin)->faceName;
    for (int32_t ilvl = 0; ilvl < DocxNumPr::kLevelCount; ++ilvl) {
        const DocxNumLevel* level = list.level(ilvl);
        const CNumberingLevel* above = ilvl > 0 ? &definition.levels.back() : nullptr;
        definition.levels.push_back(level ? ConvertLevel(*level, above) : CNumberingLevel());
    }
    return known->second = m_document.m_Numbering->findOrAdd(definition) + 1;
}

}  // namespace kx::docx
