/*
 * Gives pasted text the look of the text at the caret where its own look came only from its level
 * on a slide. Each letter and paragraph is compared with the format of its level in the clip; what
 * is equal is exchanged for that of the place, and what differs stays. Text without levels comes
 * from paper and takes size and colour instead. Letters are done first, then paragraphs and their
 * lists, and labels that are no longer wanted go last.
 */
#include "engine/xwp/clip/look_of_place.h"

#include <cstdlib>

#include "engine/xwp/clip/pasted_lists.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/text_scale.h"

namespace kx {

namespace {

// Replaces in `attr` what it has from one look by the same of another.
CCharAttr Exchanged(CCharAttr attr, CCharAttr from, const CCharAttr& to, uint32_t fields) {
    constexpr int kPoint = 20;
    // A size less than 20 away counts as the level's own. With 400 in `from`, a letter of 410
    // takes the new size and one of 430 keeps its own.
    if (std::abs(attr.size - from.size) < kPoint && attr.size == attr.size2)
        from.size = from.size2 = attr.size;
    from.intersectMask(attr, fields);
    // Fonts and sizes go in pairs: if only the Latin font was changed by hand, neither font is
    // exchanged.
    const auto onlyTogether = [&](uint32_t both) {
        if ((fields & both) != both) fields &= ~both;
    };
    onlyTogether(kMaskFonts | kMaskFontLatin);
    onlyTogether(kMaskSizes | kMaskSizeLatin);
    attr.applyMasked(to, fields);
    return attr;
}

// The same for a paragraph. Without its bullet it has no use for the indents of that.
CParaAttr Exchanged(const CParaAttr& attr, const CParaAttr& from, const CParaAttr& to, bool losesBullet) {
    uint32_t fields = losesBullet ? kMaskFirstIndent | kMaskLeftIndent : 0;
    // Tries the fields one by one: if setting a field to the value in `from` changes nothing, both
    // agree on it. The loop ends with kMaskRightToLeft, so a field with a higher bit would not be
    // seen.
    for (uint32_t field = 1; field <= kMaskRightToLeft; field <<= 1) {
        CParaFormat same{attr};
        same.applyMasked({from}, field);
        if (same.attr == attr) fields |= field;
    }
    CParaFormat format{attr};
    format.applyMasked({to}, fields);
    return format.attr;
}

// Holds on to the caret's line, so the caret's text must not be changed while this is in use.
class LookOnSlide {
public:
    LookOnSlide(CWpDocument& document, const std::vector<LevelFormat>& from)
        : m_document(document), m_line(*document.m_Caret->getLine()), m_from(from) {}

    int32_t of(const CTextChar& letter, size_t level, bool startsParagraph) {
        const CCharAttrPool& looks = m_document.m_CharAttrPool;
        if (level >= m_from.size()) return letter.attrIndex;
        const auto which = IsListLabelChar(letter) ? &LevelFormat::bullet : &LevelFormat::letters;
        // A piece without a paragraph end joins the caret's line and takes the look of its level.
        // Copied from level 0 into a line of level 2, it is compared with level 0 and gets the
        // look of level 2.
        const int32_t from = m_from[level].*which,
                      to = there(startsParagraph ? level : m_line.m_nLevel).*which;
        CCharAttr attr = WithOwnSize(looks.get(letter.attrIndex));
        if (from != to) attr = Exchanged(attr, looks.get(from), looks.get(to), kMaskAllCharFields);
        return m_document.m_CharAttrPool.findOrAdd(ShownInScale(attr, m_scale));
    }

    // Returns whether the paragraph has another list, or none any more, and needs no label of the old one.
    bool giveTo(ParagraphHead& head) {
        if (head.level >= m_from.size()) return false;
        const LevelFormat &from = m_from[head.level], &to = there(head.level);
        const bool isKnown = from.paragraph != LevelFormat::kUnknown;
        // The list is the usual one if it matches that of the level, or if both have none. A list
        // that was chosen for this paragraph stays.
        const bool isUsual = head.bulletId != 0
                                 ? hasSameBullet(m_document, head.bulletId, from.listId, head.level)
                                 : from.listId == 0;
        const bool changesList = isUsual && head.bulletId != to.listId && (isKnown || to.listId == 0);
        const bool leavesList = changesList && to.listId == 0;
        if (changesList) head.bulletId = to.listId;
        // No format to take on, but the caller still has to know about the label.
        if (to.paragraph == LevelFormat::kUnknown) return changesList;
        const CParaAttrPool& formats = m_document.m_ParaAttrPool;
        if (isKnown)
            head.paraAttr = m_document.m_ParaAttrPool.findOrAdd(
                Exchanged(formats.get(head.paraAttr), formats.get(from.paragraph), formats.get(to.paragraph),
                          leavesList));
        else if (leavesList)
            head.paraAttr = to.paragraph;
        return changesList;
    }

private:
    // Filled on demand, from level 0 up to the one asked for. A later call can move the entries,
    // so a returned reference must not be kept across it.
    const LevelFormat& there(size_t level) {
        while (m_to.size() <= level) {
            const int next = static_cast<int>(m_to.size());
            m_to.push_back(formatOfLevel(m_document, *m_line.getFrame(), next));
            // The text itself tells what a new presentation has.
            LevelFormat& format = m_to.back();
            if (format.paragraph != LevelFormat::kUnknown) continue;
            format.listId = m_line.m_nBulletId;
            // The line's format holds for its own level. Without a list it serves for the other
            // levels too; with one, they stay unknown, as their indents may differ.
            if (next == m_line.m_nLevel || format.listId == 0) format.paragraph = m_line.m_nParaAttr;
        }
        return m_to[level];
    }

    CWpDocument& m_document;
    const CLine& m_line;
    const std::vector<LevelFormat>& m_from;
    std::vector<LevelFormat> m_to;
    // Initialised in the order of declaration, so it has to stand below m_document and m_line.
    const int32_t m_scale = getTextScale(m_document, *m_line.getFrame());
};

CCharAttr FromPaper(CCharAttr attr, const CCharAttr& place) {
    attr.size = place.size;
    attr.size2 = place.size2;
    attr.ownSize = place.ownSize;
    if (attr.textColor == 0 && !attr.shaded) attr.textColor = place.textColor;
    return attr;
}

void GiveRoomToLabels(CWpDocument& document, CClipContent::Imported& pasted) {
    for (const auto& [paragraph, start] : getParagraphs(pasted)) {
        const CTextChar* label = pasted.text.cells.getAt(start);
        const CNumberingDef* list =
            paragraph->bulletId > 0 ? document.m_Numbering->getAt(paragraph->bulletId - 1) : nullptr;
        // Paragraphs without a list, or with a level that it does not have, keep their indents.
        const CNumberingLevel* look = list ? list->getLevel(paragraph->level) : nullptr;
        if (!label || !look) continue;
        CParaAttr attr = document.m_ParaAttrPool.get(paragraph->paraAttr);
        giveRoomToSlideLabel(*look, document.getCharAttr(*label), attr);
        paragraph->paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
    }
}

}  // namespace

void takeLookOfPlace(CWpDocument& document, CClipContent::Imported& pasted) {
    const CCharAttr& place = document.m_Caret->m_TypingAttr;
    CCharAttrPool& looks = document.m_CharAttrPool;
    LookOnSlide onSlide(document, pasted.levels);
    const ParagraphHead* head = &pasted.firstHead;
    auto next = pasted.text.heads.begin();
    for (CTextChar& letter : pasted.text.cells) {
        const CCharAttr& own = looks.get(letter.attrIndex);
        const size_t level = head->level;
        // No levels means text from paper, which only changes on a slide. Slide text on a slide is
        // compared level by level, and on paper only its colour is exchanged.
        if (pasted.levels.empty())
            letter.attrIndex = document.m_bSlides ? looks.findOrAdd(FromPaper(own, place)) : letter.attrIndex;
        else if (document.m_bSlides)
            letter.attrIndex = onSlide.of(letter, level, !pasted.text.heads.empty());
        else if (level < pasted.levels.size())
            letter.attrIndex = looks.findOrAdd(
                Exchanged(WithOwnSize(own), looks.get(pasted.levels[level].letters), place, kMaskTextColor));
        if (IsLineBreakChar(letter) && next != pasted.text.heads.end()) head = &*next++;
    }
    // Without a paragraph end, the text takes the format of the line that it joins.
    if (!document.m_bSlides || pasted.text.heads.empty()) return;
    if (pasted.levels.empty()) return GiveRoomToLabels(document, pasted);
    std::vector<int32_t> labels;
    for (const auto& [paragraph, start] : getParagraphs(pasted))
        if (onSlide.giveTo(*paragraph)) labels.push_back(start);
    // From the last to the first, so that the other positions stay right: with labels at 0 and 12,
    // dropping the first one before the second would shift the latter.
    for (; !labels.empty(); labels.pop_back()) DropLabel(pasted.text.cells, labels.back());
}

}  // namespace kx
