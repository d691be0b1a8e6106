#include "engine/xwp/clip/look_of_place.h"

#include <cstdlib>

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
    if (std::abs(attr.size - from.size) < kPoint && attr.size == attr.size2)
        from.size = from.size2 = attr.size;
    from.intersectMask(attr, fields);
    const auto onlyTogether = [&](uint32_t both) {
        if ((fields & both) != both) fields &= ~both;
    };
    onlyTogether(kMaskFonts | kMaskFontLatin);
    onlyTogether(kMaskSizes | kMaskSizeLatin);
    attr.applyMasked(to, fields);
    return attr;
}

class LookOnSlide {
public:
    LookOnSlide(CWpDocument& document, const std::vector<LevelLetters>& from)
        : m_document(document), m_line(*document.m_Caret->getLine()), m_from(from) {}

    int32_t of(const CTextChar& letter, size_t level, bool startsParagraph) {
        const CCharAttrPool& looks = m_document.m_CharAttrPool;
        if (level >= m_from.size()) return letter.attrIndex;
        const size_t levelThere = startsParagraph ? level : m_line.m_nLevel;
        while (m_to.size() <= levelThere)
            m_to.push_back(lettersOfLevel(m_document, *m_line.getFrame(), static_cast<int>(m_to.size())));
        const auto which = IsListLabelChar(letter) ? &LevelLetters::bullet : &LevelLetters::text;
        const int32_t from = m_from[level].*which, to = m_to[levelThere].*which;
        CCharAttr attr = WithOwnSize(looks.get(letter.attrIndex));
        if (from != to) attr = Exchanged(attr, looks.get(from), looks.get(to), kMaskAllCharFields);
        return m_document.m_CharAttrPool.findOrAdd(ShownInScale(attr, m_scale));
    }

private:
    CWpDocument& m_document;
    const CLine& m_line;
    const std::vector<LevelLetters>& m_from;
    std::vector<LevelLetters> m_to;
    const int32_t m_scale = getTextScale(m_document, *m_line.getFrame());
};

CCharAttr FromPaper(CCharAttr attr, const CCharAttr& place) {
    attr.size = place.size;
    attr.size2 = place.size2;
    attr.ownSize = place.ownSize;
    if (attr.textColor == 0 && !attr.shaded) attr.textColor = place.textColor;
    return attr;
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
        if (pasted.levels.empty())
            letter.attrIndex = document.m_bSlides ? looks.findOrAdd(FromPaper(own, place)) : letter.attrIndex;
        else if (document.m_bSlides)
            letter.attrIndex = onSlide.of(letter, level, !pasted.text.heads.empty());
        else if (level < pasted.levels.size())
            letter.attrIndex = looks.findOrAdd(
                Exchanged(WithOwnSize(own), looks.get(pasted.levels[level].text), place, kMaskTextColor));
        if (IsLineBreakChar(letter) && next != pasted.text.heads.end()) head = &*next++;
    }
}

}  // namespace kx
