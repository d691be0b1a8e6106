/*
 * Finds out how text looks on a level of a slide's placeholder, and moves a paragraph from the
 * look of its level to that of another. The looks come from a sample frame made by the slide
 * source or, without a source, from built-in sizes. takeLevelLook changes letters and label at
 * once, but puts list and paragraph attribute into the caller's head. It reads the old level from
 * the paragraph, so it must run before the new one is written there.
 */
#include "engine/xwp/format/slide_levels.h"

#include <algorithm>
#include <memory>
#include <optional>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_info.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

// Those of the master with which a new presentation is saved.
int32_t UsualSize(const CFrame& text, int level) {
    constexpr int32_t kSizes[] = {640, 560, 480, 400}, kTitle = 880;
    const auto type = static_cast<PlaceholderType>(text.m_nPlaceholderType);
    const bool isTitle = type == PlaceholderType::title || type == PlaceholderType::centredTitle;
    // Titles have one size. For other text the level is clamped: 2 gives 480, 7 gives 400 and -1
    // gives 640.
    return isTitle ? kTitle : kSizes[std::clamp<int>(level, 0, std::size(kSizes) - 1)];
}

// Titles and captions look the same on each level.
bool HasLevels(const CFrame& text) {
    const auto type = static_cast<PlaceholderType>(text.m_nPlaceholderType);
    return type == PlaceholderType::body || type == PlaceholderType::object;
}

struct LevelLook {
    int32_t size = 0;  // of its letters
    std::optional<int32_t> paraAttr;
    const CNumberingDef* list = nullptr;
    uint32_t color = 0;  // of its letters
    CTextCharArray label;
};

// Without a slide source just the size is known, and paraAttr stays empty. With one, a sample
// without a line gives no look at all. The letters are read from the last character, because those
// of a label may come first.
std::optional<LevelLook> LookOf(CWpDocument& document, const CFrame& placeholder, int level) {
    SlideSource* slides = GetSlideSource(document);
    if (!slides) return LevelLook{UsualSize(placeholder, level)};
    const std::unique_ptr<CFrame> sample = slides->sampleOfLevel(document, placeholder, level);
    const CLine* line = sample ? sample->getFirstLine() : nullptr;
    if (!line) return std::nullopt;
    const CCharAttr& letters = document.getCharAttr(*line->getLastChar());
    LevelLook look{letters.size, line->m_nParaAttr, getLineNumbering(document, *line), letters.textColor};
    for (const CTextChar& cell : line->m_Chars)
        if (IsListLabelChar(cell)) look.label.add(cell);
    return look;
}

// The label of an item that has none now. Its size is a part of the letters' size, and so may be its colour.
void AddLabel(CWpDocument& document, CLine& first, const LevelLook& look) {
    if (look.label.isEmpty()) return;
    CCharAttrPool& looks = document.m_CharAttrPool;
    const CCharAttr letters = looks.get(first.getFirstTextChar()->attrIndex);
    CCharAttr attr = looks.get(look.label.getAt(0)->attrIndex);
    if (attr.textColor == look.color) attr.textColor = letters.textColor;
    // Keeps the label's share: 320 beside sample letters of 640 becomes 240 beside letters of 480.
    // `own` is copied before attr.size is overwritten, else the next two sizes would be reckoned
    // from the new one.
    const auto part = [&, own = attr.size](int32_t size) {
        return static_cast<uint16_t>(MulDivRound(size, own, look.size));
    };
    attr.size = part(letters.size);
    attr.size2 = part(letters.size2);
    attr.ownSize = part(letters.ownSize);
    CTextCharArray label = look.label;
    for (CTextChar& cell : label) cell.attrIndex = looks.findOrAdd(attr);
    // The looks of the letters were recorded without it.
    recordParagraphs(document, UndoType::listLevel, first, first);
    replaceLabel(document, first, label);
}

// Multiplies instead of setting, so letters with a size of their own keep their proportion: from
// 640 to 560, 320 becomes 280. A size of 0 stays 0, and the others are held between 1 and what 16
// bits can store. `from` must not be 0.
void ScaleLetters(CWpDocument& document, CLine& first, int32_t from, int32_t to) {
    CLine* last = first.getParaLastLine();
    recordCharFormats(document, {{&first, 0}, {last, last->getCharCount()}}, false);
    const auto scale = [&](CCharAttr& attr) {
        for (uint16_t* size : {&attr.size, &attr.size2, &attr.ownSize})
            if (*size != 0)
                *size = static_cast<uint16_t>(std::clamp(MulDivRound(*size, to, from), 1, UINT16_MAX));
    };
    for (CLine* line = &first; line; line = line == last ? nullptr : line->getNextLine()) {
        for (CTextChar& letter : line->m_Chars) {
            CCharAttr attr = document.getCharAttr(letter);
            scale(attr);
            letter.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
        }
    }
    CLine* written = document.m_Caret->getLine();
    // With the caret in this paragraph the attributes for typing are scaled too, so that new
    // letters match the old ones.
    if (!written || written->getParaFirstLine() != &first) return;
    if (!document.m_Caret->hasSelection()) recordTypingAttr(document);
    scale(document.m_Caret->m_TypingAttr);
}

// What an item has as usual on its old level, it gets as usual on the new one. The space around it may be a
// part of its letters' size. Returns whether it has the new indents.
bool TakeFormat(const LevelLook& to, const CParaAttr& usual, const CParaAttr& next, int32_t size,
                CParaAttr& own) {
    constexpr uint32_t kIndents = kMaskLeftIndent | kMaskFirstIndent | kMaskRightIndent;
    constexpr int32_t kRounding = 2;
    CParaFormat format{own};
    bool hasIndents = false;
    for (const uint32_t fields : {kIndents, +kMaskAlign, +kMaskLineSpacing, +kMaskTabs}) {
        // Putting the usual fields into a copy changes nothing if the paragraph has them already.
        // The three indents are tested together, so a single different one keeps them all.
        CParaFormat tried = format;
        tried.applyMasked({usual}, fields);
        if (tried != format) continue;
        format.applyMasked({next}, fields);
        hasIndents |= fields == kIndents;
    }
    own = format.attr;
    for (const ParaSpace& side : {kSpaceBefore, kSpaceAfter}) {
        // The letters were scaled before, so their share of the new level's size is the one they
        // had on the old level. With a usual space of 128, letters of 280 and a level size of 560,
        // 64 is expected; 62 to 66 pass, and the next level's space is halved likewise.
        const int32_t expected = MulDivRound(usual.*side.length, size, to.size);
        if (std::abs(own.*side.length - expected) <= kRounding)
            own.*side.length = MulDivRound(next.*side.length, size, to.size);
    }
    return hasIndents;
}

const CNumberingLevel* LevelOf(const CNumberingDef* list, int level) {
    return list ? list->getLevel(level) : nullptr;
}

bool HaveSameSign(const CNumberingLevel* one, const CNumberingLevel* other) {
    return one && other && one->format == other->format && one->bulletChar == other->bulletChar;
}

}  // namespace

bool hasSameBullet(const CWpDocument& document, int32_t listId, int32_t otherId, int level) {
    const auto levelOf = [&](int32_t id) {
        // List ids are one more than the index in m_Numbering.
        return LevelOf(document.m_Numbering ? document.m_Numbering->getAt(id - 1) : nullptr, level);
    };
    return HaveSameSign(levelOf(listId), levelOf(otherId));
}

LevelFormat formatOfLevel(CWpDocument& document, const CFrame& text, int level) {
    SlideSource* slides = GetSlideSource(document);
    const std::unique_ptr<CFrame> sample = slides ? slides->sampleOfLevel(document, text, level) : nullptr;
    if (const CLine* line = sample ? sample->getFirstLine() : nullptr)
        return {line->getLastChar()->attrIndex, line->getFirstChar()->attrIndex, line->m_nParaAttr,
                line->m_nBulletId};
    // Without a sample, the letters get the default look in a colour for the page, and a size by
    // level if the frame is a placeholder. `paragraph` stays kUnknown.
    CCharAttr look = document.m_CharAttrPool.m_Default;
    look.textColor = NewTextColorOn(document, text.m_pPage);
    if (text.m_nPlaceholderType >= 0) look.size = look.size2 = static_cast<uint16_t>(UsualSize(text, level));
    const int32_t index = document.m_CharAttrPool.findOrAdd(look);
    const CLine* item = text.getFirstLine();
    while (item && item->m_nLevel != level) item = item->getNextInList();
    // Its items have bullets there, and numbers only if somebody chose them.
    const CNumberingDef* list = item ? getLineNumbering(document, *item) : nullptr;
    const CNumberingLevel* sign = list ? list->getLevel(level) : nullptr;
    const bool hasBullet = sign && sign->format == NumberFormat::bullet;
    return {.letters = index, .bullet = index, .listId = hasBullet ? item->m_nBulletId : 0};
}

bool takeLevelLook(CWpDocument& document, CLine& first, int level, ParagraphHead& head) {
    const CFrame& frame = *first.getFrame();
    if (!document.m_bSlides || frame.m_nPlaceholderType < 0 ||
        (GetSlideSource(document) && !HasLevels(frame)))
        return false;
    const std::optional<LevelLook> from = LookOf(document, frame, first.m_nLevel),
                                   to = LookOf(document, frame, level);
    // Both sizes are divisors further on, so 0 must stop here.
    if (!from || !to || from->size <= 0 || to->size <= 0) return false;
    if (from->size != to->size) ScaleLetters(document, first, from->size, to->size);
    const uint16_t size = document.getCharAttr(*first.getFirstTextChar()).size;
    const CNumberingLevel *own = LevelOf(getLineNumbering(document, first), first.m_nLevel),
                          *usual = LevelOf(from->list, first.m_nLevel);
    // The bullet is replaced if the item had the usual one of its old level, picture included;
    // another one stays.
    if (to->list && HaveSameSign(own, usual) && own->bulletPicture == usual->bulletPicture) {
        // A copy, so that the shared definition is not changed when the label's size is fitted to
        // these letters.
        CNumberingDef list = *to->list;
        list.labelAttr.size = list.labelAttr.size2 = size;
        head.bulletId = document.m_Numbering->findOrAdd(list) + 1;
        AddLabel(document, first, *to);
    }
    // The letters may be scaled already: false means that `head` has no new indents, not that
    // nothing was changed.
    if (!from->paraAttr || !to->paraAttr) return false;
    CParaAttrPool& formats = document.m_ParaAttrPool;
    CParaAttr format = swapSlideIndents(document, formats.get(head.paraAttr));
    const bool hasIndents =
        TakeFormat(*to, formats.get(*from->paraAttr), formats.get(*to->paraAttr), size, format);
    head.paraAttr = formats.findOrAdd(swapSlideIndents(document, format));
    return hasIndents;
}

}  // namespace kx
