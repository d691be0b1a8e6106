/*
 * Selects text on a page, either at a touched point or by stepping from word to word, and keeps
 * the result in context.selection, context.text and the status flag foundWord. SetTextSelectMode
 * chooses between clearing, SelectAtPoint and SelectWord. Both select through the document, which
 * marks characters on the page, and NoteSelection then derives the rectangle from those marks. So
 * the marks must still be there when it runs, and the old selection has to be cleared before a new
 * one is made.
 */
#include "engine/viewer/find/text_select.h"

#include "engine/api/state/status.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/draw/text_paint.h"
#include "engine/viewer/find/match_view.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/hit_test.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// Resets all the places that hold a selection together: the marks on the page, the search marks,
// context.selection, the text and the status flag.
void ClearSelection(EngineContext& context, MemoPage& page) {
    context.document->clearMarks(page);
    ResetSearchMarks(context);
    context.selection = {};
    FreeContextText();
    Status().foundWord = false;
}

// The bounding rectangle of the marked characters.
VxRect PlaceOfSelection(const MemoPage& page) {
    VxRect place;
    for (const auto& item : page.m_Items) {
        const auto* block = item->as<MemoTextBlock>();
        if (!block) continue;
        for (const MemoParagraph& paragraph : block->m_Paragraphs) {
            for (size_t i = 0; i < paragraph.m_CharRects.size(); ++i) {
                if (paragraph.getMark(i) != kMemoCurrent) continue;
                // The first marked character sets the rectangle, and later ones extend it, so that
                // an empty start value does not count as a corner.
                if (place.isEmpty())
                    place = paragraph.m_CharRects[i];
                else
                    place.unite(paragraph.m_CharRects[i]);
            }
        }
    }
    return place.isEmpty() ? VxRect(0, 0, 0, 0) : place;
}

void NoteSelection(EngineContext& context, const MemoPage& page, const RefString& text) {
    context.text = Utf16ToUtf8(text);
    context.selection.place = PlaceOfSelection(page);
    Status().foundWord = true;
}

// The selection is drawn as a box, because the next search would remove its marks.
bool SelectAtPoint(EngineContext& context, VxPoint point) {
    // The touched page can be another one than context.page, so everything below works on
    // touched.page.
    const PagePoint touched = ScreenPointToPage(context, point);
    if (!touched.page) return false;
    ClearSelection(context, *touched.page);
    context.selection.mode = SelectMode::atPoint;
    MeasurePageText(context, *touched.page);
    const RefString text = context.document->selectOnPage(*touched.page, touched.point, touched.point,
                                                          touched.page->m_bReflowRebuilt);
    if (!text.isEmpty()) {
        // Must come before clearMarks, because the rectangle is computed from the marked
        // characters.
        NoteSelection(context, *touched.page, text);
        context.selection.boxPage = touched.number;
        context.document->clearMarks(*touched.page);
    }
    return true;
}

MemoStep StepOf(SelectStep step) {
    switch (step) {
        case SelectStep::next:
            return MemoStep::next;
        case SelectStep::first:
            return MemoStep::first;
        default:
            return MemoStep::previous;
    }
}

bool SelectWord(EngineContext& context, SelectStep step) {
    constexpr int32_t kReadableZoom = 100;
    MemoPage& page = *context.page;
    if (context.selection.mode != SelectMode::words) {
        // Copied because ClearSelection wipes the touched place and its page, which are needed to
        // find the first word.
        const TextSelection touched = context.selection;
        ClearSelection(context, page);
        context.selection.mode = SelectMode::words;
        const VxPoint word = touched.place.center();
        // Selecting the touched word again gives selectWord a place to step from. This is tried
        // only if the touch was on the current page and the step is not first; if it finds no
        // text, stepping begins with the first word.
        const bool goesOn =
            touched.boxPage == context.currentPage && step != SelectStep::first &&
            !context.document->selectOnPage(page, word, word, page.m_bReflowRebuilt).isEmpty();
        if (!goesOn) step = SelectStep::first;
    }
    const RefString text = context.document->selectWord(page, StepOf(step), page.m_bReflowRebuilt);
    if (text.isEmpty()) return false;
    // The zoom goes up first, since ShowMatch scrolls with it.
    if (context.zoom < kReadableZoom) context.zoom = LimitZoom(context, kReadableZoom);
    ShowMatch(context);
    // Comes after ShowMatch, which measures the text block of the match when it scrolls a page
    // that is not a sheet.
    NoteSelection(context, page, text);
    return true;
}

}  // namespace

bool SetTextSelectMode(EngineContext& context, const FindWordEvent& request) {
    if (!context.document || !context.page || context.engineKind == EngineKind::picture) return false;
    switch (request.mode) {
        case SelectMode::off:
            ClearSelection(context, *context.page);
            RedrawMarks(context);
            return true;
        case SelectMode::atPoint:
            return SelectAtPoint(context, request.point);
        default:
            return SelectWord(context, request.step);
    }
}

void RefreshTextSelectMode(EngineContext& context) {
    const SelectMode mode = context.selection.mode;
    if (mode == SelectMode::off) return;
    // After a new layout the box would be in the wrong place.
    if (mode == SelectMode::atPoint) {
        SetTextSelectMode(context, {});
        return;
    }
    // One step back and one forward end on the same word: from word 5 to 4 and again to 5. The
    // text is thereby selected in the new layout and the view follows it.
    for (const SelectStep step : {SelectStep::previous, SelectStep::next})
        SetTextSelectMode(context, {.mode = SelectMode::words, .step = step});
}

}  // namespace kx
