/*
 * Works out how much of a paragraph's space above and below is seen beside its neighbours.
 * SpaceAtPlace takes the length from the format and makes it 0 where IsHidden finds a reason to
 * drop it; getSpaceAbove and getSpaceBelow then scale the result to the letters on slides.
 * getAddedSpace joins two neighbouring spaces through ParagraphGap::size. getSeenFormat and
 * setSeenSpace translate between stored and seen spaces, without that scaling. Nothing is cached,
 * so each answer follows the present neighbours.
 */
#include "engine/xwp/frame/paragraph_gap.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/numbering.h"

namespace kx {

namespace {

const CParaAttr& FormatOf(const CWpDocument& document, const CLine& line) {
    return document.m_ParaAttrPool.get(line.m_nParaAttr);
}

// Also in a line that is not composed yet.
bool HoldsTable(const CWpDocument& document, const CLine& line) {
    // While a line still needs layout, a false m_Holds.table proves nothing, so its characters are
    // searched for the anchor of an inline table.
    if (!line.m_bNeedsLayout || line.m_Holds.table) return line.m_Holds.table;
    return std::ranges::any_of(line.m_Chars, [&](const CTextChar& cell) {
        const CFrame* frame = cell.getAnchoredFrame(&document);
        return frame && frame->getTable() && frame->isInline();
    });
}

// A list of a file whose labels look different has several definitions.
bool AreItemsOfOneList(const CWpDocument& document, const CLine& item, const CLine& other) {
    // Bullet ids count from 1, with 0 for no list, hence the - 1 for getAt.
    if (item.m_nBulletId == 0 || other.m_nBulletId == 0 || !document.m_Numbering) return false;
    if (item.m_nBulletId == other.m_nBulletId) return true;
    const CNumberingDef *own = document.m_Numbering->getAt(item.m_nBulletId - 1),
                        *its = document.m_Numbering->getAt(other.m_nBulletId - 1);
    return own && its && own->levels == its->levels;
}

const CLine& FirstLineOf(const CLine& line) {
    const CLine* first = &line;
    while (!first->m_bParaStart && first->getPrevLine()) first = first->getPrevLine();
    return *first;
}

const CLine& LastLineOf(const CLine& line) {
    const CLine* last = &line;
    while (!last->m_bParaEnd && last->getNextLine()) last = last->getNextLine();
    return *last;
}

// Each note has a text of its own.
const CLine* InSameText(const CLine& line, const CLine* neighbour) {
    return neighbour && neighbour->m_nNoteId == line.m_nNoteId ? neighbour : nullptr;
}

// Tells whether one side's space vanishes. The side is recognised by comparing member pointers,
// which also picks the neighbour to look at.
bool IsHidden(const CWpDocument& document, const CLine& line, ParaSpace side) {
    const CParaAttr& attr = FormatOf(document, line);
    const bool isAutomatic = attr.*side.isAutomatic, isAbove = side.length == kSpaceBefore.length;
    if (!attr.dropsSpaceBetween && !isAutomatic) return false;
    const CLine* neighbour = InSameText(line, isAbove ? line.getPrevLine() : line.getNextLine());
    const CFrame* frame = line.getFrame();
    // At the edge of a text there is no style or list to compare. An automatic space vanishes
    // above the first line, but below the last one it does so just in a cell; dropsSpaceBetween
    // alone hides nothing here.
    if (!neighbour) return isAutomatic && (isAbove || (frame && frame->m_nType == FrameType::cell));
    if (HoldsTable(document, *neighbour)) return false;
    return (attr.dropsSpaceBetween && neighbour->m_nStyleId == line.m_nStyleId) ||
           (isAutomatic && AreItemsOfOneList(document, line, *neighbour));
}

}  // namespace

static int32_t SpaceAtPlace(const CWpDocument& document, const CLine& line, ParaSpace side) {
    const int32_t space = FormatOf(document, line).*side.length;
    return space == 0 || IsHidden(document, line, side) ? 0 : space;
}

static int32_t InScaleOfLetters(const CWpDocument& document, const CLine& line, int32_t space) {
    if (space == 0 || !document.m_bSlides) return space;
    // The first letter with an ownSize sets the scale for the whole paragraph: a space of 200 with
    // size 180 and ownSize 360 becomes 100. Without such a letter the space stays as it is.
    for (const CTextChar& letter : line.m_Chars) {
        const CCharAttr& look = document.getCharAttr(letter);
        if (look.ownSize != 0) return MulDivRound(space, look.size, look.ownSize);
    }
    return space;
}

int32_t getSpaceAbove(const CWpDocument& document, const CLine& first) {
    return InScaleOfLetters(document, first, SpaceAtPlace(document, first, kSpaceBefore));
}

int32_t getSpaceBelow(const CWpDocument& document, const CLine& last) {
    return InScaleOfLetters(document, last, SpaceAtPlace(document, last, kSpaceAfter));
}

int32_t getAddedSpace(const CWpDocument& document, const CLine& first) {
    const int32_t above = getSpaceAbove(document, first);
    const CLine* before = above > 0 ? first.getPrevLine() : nullptr;
    if (!before) return above;
    const int32_t below = getSpaceBelow(document, *before);
    // With 100 below and 160 above, shared spaces give 160 - 100 = 60, while added ones give 260 -
    // 100 = 160. If the lower space is the smaller one, sharing adds 0.
    return WrapSub(ParagraphGap{below, above}.size(document.m_bAddsSpaces), below);
}

CParaAttr getSeenFormat(const CWpDocument& document, const CLine& line) {
    CParaAttr attr = FormatOf(document, line);
    attr.spaceBefore = SpaceAtPlace(document, FirstLineOf(line), kSpaceBefore);
    attr.spaceAfter = SpaceAtPlace(document, LastLineOf(line), kSpaceAfter);
    return attr;
}

void setSeenSpace(const CWpDocument& document, const CLine& first, ParaSpace side, int32_t space,
                  CParaAttr& attr) {
    const CParaAttr seen = getSeenFormat(document, first);
    if (seen.*side.length == space) return;
    // Turning dropsSpaceBetween off would bring back a space that it hides on the other side. Both
    // lengths are therefore first set to what is seen now: a hidden 200 below stays 0 when 100 is
    // asked for above.
    if (attr.dropsSpaceBetween && space > 0) {
        attr.dropsSpaceBetween = false;
        for (const ParaSpace each : {kSpaceBefore, kSpaceAfter}) attr.*each.length = seen.*each.length;
    }
    attr.*side.length = space;
    attr.*side.isAutomatic = false;
}

// ---- Where spaces add up

int32_t ParagraphGap::size(bool addsSpaces) const {
    // The larger one counts only when both are positive. Otherwise they are summed, so -50 and 200
    // give 150 in either mode.
    return addsSpaces || below <= 0 || above <= 0 ? WrapAdd(below, above) : std::max(below, above);
}

ParagraphGap convertGap(ParagraphGap gap, bool addsThere) {
    if (gap.below <= 0 || gap.above <= 0) return gap;
    // The size is measured by the rule of the place the gap comes from. Shared 100 and 160 are 160
    // wide and become 100 and 60 where spaces add up; added 100 and 60 become 160 and 160 where
    // they are shared.
    const int32_t size = gap.size(!addsThere);
    return addsThere ? ParagraphGap{gap.below, size - gap.below} : ParagraphGap{size, size};
}

}  // namespace kx
