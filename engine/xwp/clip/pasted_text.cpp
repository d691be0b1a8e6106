/*
 * Puts clip text at the caret in fixed steps: the text is imported and fitted to its place, a plan
 * is made from it, and the heads of its paragraphs are settled before it is inserted. These heads
 * decide list, section and page break. The paragraph at the caret may take over the first of them,
 * so its old format is copied beforehand. On slides, anchored objects are split off and handed
 * back to the caller instead of being inserted.
 */
#include "engine/xwp/clip/pasted_text.h"

#include <utility>

#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/fit_to_place.h"
#include "engine/xwp/clip/legible_text.h"
#include "engine/xwp/clip/look_of_place.h"
#include "engine/xwp/clip/paste_plan.h"
#include "engine/xwp/clip/pasted_lists.h"
#include "engine/xwp/clip/pasted_sections.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

// ---- Paragraphs. `around` is the format of the one at the caret, as it was.

// It looks like the text that it ends.
void AddLastMark(TextFragment& text, const ParagraphHead& next) {
    // There has to be a last cell, which holds because a mark is only added to text that already
    // has one. The copy gives up its kind, since the last cell may be something other than plain
    // text.
    CTextChar mark = *text.cells.getLast();
    mark.setKindAndSubKind(CharKind::text, 0);
    mark.code = kParagraphMark;
    text.cells.add(mark);
    text.heads.push_back(next);
}

// For the cells a, mark, b this is 2. Text that ends with a mark gives the count, where there is
// no label to drop.
int32_t StartOfLastParagraph(const CTextCharArray& cells) {
    int32_t start = cells.getCount();
    while (start > 0 && !IsLineBreakChar(*cells.getAt(start - 1))) --start;
    return start;
}

// Whether the paragraph at the caret begins its section as it did before the text before it was cut.
bool KeepsSection(const PastePlan& plan, const CClipContent::Imported& pasted) {
    const bool beganSection = !pasted.sections.empty() && pasted.sections.front().paragraph == 0;
    return plan.isWhereItWas && plan.beginsParagraph && !beganSection;
}

void SettleLast(CWpDocument& document, const PastePlan& plan, const ParagraphHead& around,
                CClipContent::Imported& pasted) {
    // Without a mark in the text, the first head is also the last one.
    ParagraphHead& last = pasted.text.heads.empty() ? pasted.firstHead : pasted.text.heads.back();
    last.takeSectionOf({});
    if (plan.lastMark == LastMark::ofClip) return;
    // From here on the last paragraph ends with the mark of the place, so a label that came with
    // the clip has to go.
    DropLabel(pasted.text.cells, StartOfLastParagraph(pasted.text.cells));
    if (plan.isWhereItWas) {
        // Kept aside because the whole head may be replaced by the next step.
        const bool beganList = last.restartsNumbering;
        if (plan.lastMark != LastMark::ofCutPlace) last = around;
        last.takeSectionOf(KeepsSection(plan, pasted) ? around : ParagraphHead());
        last.restartsNumbering = beganList;
        return;
    }
    // If the paragraph at the caret restarts list 3 and the pasted text begins with list 3, the
    // restart is not repeated here; if the text begins with list 5, it stays.
    last = around.continued(document);
    // The list there may begin with the pasted text now.
    if (plan.beginsParagraph)
        last.restartsNumbering = around.restartsNumbering && around.bulletId != pasted.firstHead.bulletId;
}

// One that begins in place of another also begins its list, its section and, if it was not there before, its
// page.
void SettleFirst(CWpDocument& document, const PastePlan& plan, const ParagraphHead& around,
                 CClipContent::Imported& pasted) {
    if (!plan.beginsParagraph) return DropLabel(pasted.text.cells, 0);
    ParagraphHead& first = pasted.firstHead;
    if (plan.lastMark != LastMark::ofClip) InheritListStart(around, first);
    // Where the text returns to its old place, SettleLast chooses the other way round, so that the
    // section does not begin twice.
    first.takeSectionOf(KeepsSection(plan, pasted) ? ParagraphHead() : around);
    if (plan.isWhereItWas || !document.m_ParaAttrPool.get(around.paraAttr).pageBreakBefore) return;
    // Entries of the pool are shared by index, so a changed copy is looked up or added and the
    // entry itself stays as it is.
    CParaAttr attr = document.m_ParaAttrPool.get(first.paraAttr);
    attr.pageBreakBefore = true;
    first.paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
}

// The order matters. Lists come first because SettleLast compares their ids. SettleLast clears the
// section before SettleFirst hands one out, and both work on the same head when the text has no
// mark. The sections still read the paragraph at the caret as it was, so the new head is applied
// to it last.
void SettleParagraphs(CWpDocument& document, const PastePlan& plan, CClipContent::Imported& pasted) {
    if (pasted.text.heads.empty() && plan.lastMark != LastMark::ofClip)
        return DropLabel(pasted.text.cells, 0);
    const ParagraphHead around(plan.paragraph);
    if (plan.lastMark == LastMark::added) AddLastMark(pasted.text, around);
    settleLists(document, plan, pasted);
    SettleLast(document, plan, around, pasted);
    SettleFirst(document, plan, around, pasted);
    settleSections(document, plan, pasted);
    if (!plan.beginsParagraph) return;
    // Has to come before the label and the head change, or undo would record the new state.
    recordParagraphs(document, UndoType::paraFormat, plan.paragraph, plan.paragraph);
    pasted.firstHead.applyTo(replaceLabel(document, plan.paragraph, {}));
}

// ---- Objects

// Files have objects beside the text of a slide, not in it.
TextFragment TakeObjectsOut(TextFragment& text) {
    TextFragment objects;
    CTextCharArray rest;
    for (const CTextChar& cell : text.cells)
        (cell.getKind() == CharKind::anchor ? objects.cells : rest).add(cell);
    text.cells = std::move(rest);
    objects.frames = std::exchange(text.frames, {});
    return objects;
}

}  // namespace

std::optional<TextFragment> pasteText(CWpDocument& document, const CClipContent& clip) {
    const CCaret& caret = *document.m_Caret;
    CClipContent::Imported pasted = clip.importInto(document);
    fitToPlace(caret.getLocation(), pasted.text);
    takeLookOfPlace(document, pasted);
    const PastePlan plan = planPaste(document, clip, pasted.text);
    // Read now, since settling the paragraphs may put this one into another list.
    const int32_t listAtCaret = plan.paragraph.m_nBulletId;
    SettleParagraphs(document, plan, pasted);

    const CLine& place = *caret.getLine()->getParaFirstLine();
    TextFragment objects = document.m_bSlides ? TakeObjectsOut(pasted.text) : TextFragment();
    keepLegible(document, pasted.text,
                {clip.colorBehind(), getColorBehind(document, *place.getFrame()), place.m_nParaAttr});
    // Objects stand on the page and not in the text frame, so their colors are measured against
    // the page.
    takeTextColor(document, objects, clip.usualTextColor(), NewTextColorOn(document, place.getPage()));
    keepLegible(document, objects, {clip.colorBehind(), getColorBehind(document, place.getPage())});

    // A clip of nothing but anchored objects leaves no cells on a slide: the insertion is skipped
    // and the objects are still returned. With neither text nor objects it is tried all the same.
    const bool hasText = !pasted.text.cells.isEmpty() || objects.cells.isEmpty();
    if (hasText && !insertFitting(document, std::move(pasted.text), plan.isWhereItWas)) return {};
    // Its own item may have become other text.
    if (plan.beginsParagraph && listAtCaret != 0)
        renumberLabels(document, CRange(caret.getLocation()), {listAtCaret});
    return objects;
}

}  // namespace kx
