// Worker functions for the pages of notes and the text of their frames.

#include <algorithm>
#include <optional>
#include <string>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/draw/prompts.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/page_text.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/page/page_commands.h"
#include "engine/xwp/page/page_make.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

bool XwpReplaceFrameText(CWpDocument& document, const CFrame* frame, std::u16string_view text) {
    // Every refusal comes before the undo step and before the caret moves, so a null frame or one
    // without lines leaves the present selection alone.
    if (!frame || !frame->getFirstLine() || !IsEditable(document)) return false;
    const UndoGroup step(document);
    // Holds back view refreshes until the function returns, then restores the earlier setting.
    const ScopedValue staysInPlace(GetWpSettings().viewRefreshSuspended, true);
    resetEditState(document);
    // Selects the whole flow that begins at the frame's first line. The call below then replaces
    // the old text, so the selection has to be set first.
    document.m_Caret->select(getFlowAt({frame->getFirstLine(), 0}));
    // Empty text means clearing the frame, which is a deletion and not an insertion. finishEdit
    // follows in either case, even when the change fails.
    const bool isReplaced = text.empty() ? deleteSelection(document) : insertText(document, text);
    finishEdit(document);
    return isReplaced;
}

// Lists a group before its members, at any depth. The pointers refer to the document's own frames
// and are valid only as long as those exist.
void AddWithMembers(CFrame& frame, std::vector<CFrame*>& frames) {
    frames.push_back(&frame);
    if (const CFrameList* members = frame.getChildren())
        for (CFrame& member : *members) AddWithMembers(member, frames);
}

std::vector<CFrame*> FramesOn(CWpDocument& document, const CPage* page) {
    std::vector<CFrame*> frames;
    for (CFrame& frame : document.m_Frames) {
        // Only the top-level frame is compared with the page; its members follow without a test. A
        // null page gives an empty list.
        if (page && frame.m_pPage == page) AddWithMembers(frame, frames);
    }
    return frames;
}

// Puts the app's texts into empty fields. The caret may be elsewhere, and stays there.
void FillTemplateFields(CWpDocument& document, const std::vector<CFrame*>& frames) {
    for (const CFrame* frame : frames) {
        const std::u16string text = getTemplateFieldText(document, *frame);
        if (text.empty()) continue;
        CLine* line = frame->getFirstLine();
        // The new characters take the attributes of the line's last character, so the text appears
        // in the format the field already had.
        const CTextCharArray cells(text.data(), static_cast<int32_t>(text.size()),
                                   line->getLastChar()->attrIndex);
        insertAt(document, {line, 0}, TextFragment(cells));
    }
}

// The template for new pages, but for their format: the master of the current page.
const CPage* ModelPage(TextView& view) {
    const CPage* current = view.engine.getCurrentPage();
    const CPage* master = current ? current->getMasterPage(&view.document) : nullptr;
    // The master is passed over in one case: it has no columns although the current page has some.
    // If both are empty the master is still used. Without a current page the result is null.
    return master && (!master->m_pColumns->isEmpty() || current->m_pColumns->isEmpty()) ? master : current;
}

bool InsertFromModel(TextView& view, int32_t number, bool isFilled) {
    CWpDocument& document = view.document;
    const CPage* model = ModelPage(view);
    // A model exists only if there is a current page, which is why getCurrentPage can be
    // dereferenced further down.
    if (!model) return false;
    const UndoGroup step(document);
    // The text on the master of a slide is there to be replaced, and not shown.
    const bool copies = isFilled && !document.m_bSlides && model->m_pOwnerList == &document.m_MasterPages;
    const CPage& current = *view.engine.getCurrentPage();
    // Only the pages of notes have formats of their own.
    const bool isLetter = document.m_nTypeCode != DocumentType::note && !document.m_bSlides;
    if (!insertPageRecorded(document, number, [&](int32_t at) -> CPage& {
            // A letter page continues the one before it, so this needs a page in front. At
            // position 1 there is none, and the page is made from the model instead.
            if (isLetter && at > 1) return continueWithPage(document, at);
            if (!copies) return insertPageLike(document, at, *model, &current);
            CPage& page = copyPage(document, at, *model);
            // The copy brings the master's format with it, so the current page's format is put
            // over it.
            takeFormat(page, current);
            return page;
        })) {
        return false;
    }
    // The page is looked up by its number once it is in place. The fields are filled within the
    // same undo step, whether or not isFilled is set.
    FillTemplateFields(document, FramesOn(document, document.getActivePages().getPage(number)));
    return true;
}

// The new page comes first, because these may be all.
bool ReplaceByNewPage(TextView& view, int32_t first, int32_t last, bool isFilled) {
    const UndoGroup step(view.document);
    // Inserting behind `last` keeps the numbers first to last valid for the deletion. To replace
    // page 3, the new page enters as 4 and becomes 3 when the old one goes. If the insertion
    // fails, nothing is deleted.
    return InsertFromModel(view, last + 1, isFilled) && deletePagesRecorded(view.document, first, last);
}

// Returns the page to show afterwards; 0 if nothing was done.
int32_t RunPageCommand(TextView& view, PageCommand command, const NotePagesEvent& pages) {
    CWpDocument& document = view.document;
    const int32_t count = view.getPageCount();
    // Zero or a negative number means the current page, and a number past the end means the last
    // page.
    const auto orCurrent = [&](int32_t number) {
        return number > 0 ? std::min(number, count) : view.engine.getCurPageNum();
    };
    switch (command) {
        case PageCommand::move: {
            // The target is the page after which they are inserted.
            const bool isForward = pages.target >= pages.last;
            // `to` is the number the first moved page will have. Moving 2 to 3 behind 5 gives 5 -
            // 1 = 4, so the block fills 4 and 5, and page 5 is shown. Moving 4 to 5 behind 1 gives
            // 2, which is also the page shown.
            const int32_t to = isForward ? WrapSub(pages.target, WrapSub(pages.last, pages.first))
                                         : WrapAdd(pages.target, 1);
            // A block cannot be put inside itself. A target equal to `last` is not caught here and
            // counts as forward.
            const bool isWithin = pages.first <= pages.target && pages.target < pages.last;
            if (isWithin || !movePages(document, pages.first, pages.last, to)) return 0;
            return isForward ? pages.target : to;
        }
        case PageCommand::remove:
            // Removing all pages would leave the document empty, so a new page takes their place,
            // except in slides. The true that comes back doubles as page number 1.
            if (pages.first == 1 && pages.last >= count && !document.m_bSlides)
                return ReplaceByNewPage(view, 1, count, false);
            // The end is cut to the existing pages. Afterwards the page before the gap is shown,
            // or page 1 if the gap was at the start.
            return deletePagesRecorded(document, pages.first, std::min(pages.last, count))
                       ? std::max(pages.first - 1, 1)
                       : 0;
        case PageCommand::insertFilled:
        case PageCommand::insertPlain: {
            // The new page goes behind the target: with target 0 and current page 3, the search
            // for a boundary starts at 4.
            const int32_t number = findPageBoundary(document, orCurrent(pages.target) + 1);
            return InsertFromModel(view, number, command == PageCommand::insertFilled) ? number : 0;
        }
        case PageCommand::duplicate: {
            const CPage& source = *document.getActivePages().getPage(orCurrent(pages.first));
            // Here the target is the position of the copy itself, and count + 1 puts it behind the
            // last page.
            const int32_t number = findPageBoundary(document, std::clamp(pages.target, 1, count + 1));
            return insertPageRecorded(document, number,
                                      [&](int32_t at) -> CPage& { return copyPage(document, at, source); })
                       ? number
                       : 0;
        }
    }
    return 0;
}

int32_t ShowPage(TextView& view, int32_t page) {
    // Page 0 is RunPageCommand's sign that nothing was done, so the view does not move.
    if (page == 0) return 0;
    view.publishPages();
    view.engine.gotoPage(page);
    invalidateView(view.document);
    return 1;
}

int32_t Repainted(EngineContext& context, bool isChanged) {
    if (isChanged) RepaintXwpView(context);
    return isChanged;
}

}  // namespace

int32_t XwpPageCommand(EngineContext& context, PageCommand command, const NotePagesEvent& pages) {
    TextView view(context);
    if (view.isWebLayout()) return 0;
    // The page count and numbers used by the command must cover the whole document, so loading is
    // completed first.
    finishLoading(view.document);
    return ShowPage(view, RunPageCommand(view, command, pages));
}

int32_t XwpRenewPage(EngineContext& context) {
    TextView view(context);
    const CPage* old = view.isWebLayout() ? nullptr : view.engine.getCurrentPage();
    if (!old) return 0;
    finishLoading(view.document);
    // Read before the replacement, which deletes the old page. The new page ends up with the same
    // number, so it also serves for ShowPage.
    const int32_t number = old->m_nPageNumber;
    if (!ReplaceByNewPage(view, number, number, old->m_bTemplateUse)) return 0;
    return Repainted(context, ShowPage(view, number));
}

// ---- The text of frames

int32_t XwpSetFrameText(EngineContext& context, const ObjectTextEvent& text) {
    CWpDocument& document = TextView(context).document;
    // Repaints only if the text was really replaced. XwpReplaceFrameText accepts a null frame and
    // reports false.
    return Repainted(
        context, XwpReplaceFrameText(document, findLastingFrame(document, text.id), Utf8ToUtf16(text.text)));
}

int32_t XwpSetSelectedFrameText(EngineContext& context, const ObjectTextEvent& text) {
    CWpDocument& document = TextView(context).document;
    // Uses the first selected frame only, and leaves out the repaint that XwpSetFrameText does.
    return XwpReplaceFrameText(document, document.m_ObjectSelection.getFirstFrame(), Utf8ToUtf16(text.text));
}

void XwpFillTemplateFields(EngineContext& context) {
    CWpDocument* document = GetTextDocument(context);
    if (!document || document->m_nTypeCode != DocumentType::note || !IsEditable(*document)) return;
    // One undo step spans the fields of all pages.
    const UndoGroup step(*document);
    for (const auto& page : document->m_Pages) FillTemplateFields(*document, FramesOn(*document, page.get()));
}

int32_t XwpFillNoteFields(EngineContext& context, const FillNoteFieldsEvent& event) {
    TextView view(context);
    const UndoGroup step(view.document);
    for (const CFrame* frame : FramesOn(view.document, view.engine.getCurrentPage())) {
        // A field with empty text never matches, so it leaves the frame as it is instead of
        // clearing it.
        const auto field = std::ranges::find_if(event.fields, [&](const FillNoteFieldsEvent::Field& given) {
            return given.type == frame->m_nNoteObjType && !given.text.empty();
        });
        // The type alone is not enough: the frame must also carry the event's key, so other
        // objects of the same type on the page are not overwritten.
        if (frame->m_nConnectId == event.key && field != event.fields.end()) {
            XwpReplaceFrameText(view.document, frame, Utf8ToUtf16(field->text));
        }
    }
    return 1;
}

// ---- Searching the objects of a note

// The index of the record with the wanted name; -1 if it is the object itself that is wanted.
static std::optional<int32_t> MatchIn(CFrame& frame, const SearchObjectsEvent& search,
                                      const RefString& text) {
    using Mode = SearchObjectsEvent::Mode;
    // Name searches end inside this block, found or not. The first record whose name equals the
    // text gives the index.
    if (search.mode == Mode::name) {
        const auto named = std::ranges::find(frame.m_aNoteData, text, &NoteDataRecord::name);
        if (named == frame.m_aNoteData.end()) return {};
        return static_cast<int32_t>(named - frame.m_aNoteData.begin());
    }
    if (search.mode == Mode::type && frame.m_nNoteObjType == search.type) return -1;
    if (search.mode == Mode::clipArt && frame.m_nNoteObjType == kClipArtObject) {
        const CPictureFrame* picture = AsPictureFrame(&frame);
        // The stored path must equal the searched text exactly; a part of it is no match.
        if (picture && picture->m_strPicturePath == text) return -1;
    }
    return {};
}

int32_t XwpFindNoteObjects(EngineContext& context, const SearchObjectsEvent& search) {
    using Mode = SearchObjectsEvent::Mode;
    CWpDocument& document = TextView(context).document;
    finishLoading(document);
    const RefString text = Utf8ToRefString(search.text);
    // Replaces the result of the previous search. The three lists run in parallel, so entry i of
    // each describes the same hit, and `add` must extend all of them together.
    ObjectSearchResult& found = Globals().foundObjects = {.mode = static_cast<int32_t>(search.mode)};
    const auto add = [&](const CPage* page, int32_t object, int32_t index) {
        if (!page) return;
        found.pages.push_back(page->m_nPageNumber);
        found.objects.push_back(object);
        found.indexes.push_back(index);
    };
    for (const auto& page : document.m_Pages) {
        if (search.mode == Mode::marked && page->m_nFavorite == 1) add(page.get(), -1, -1);
        for (const RefString& tag : page->m_Tags) {
            // Tags are compared without regard to case. A page is added once per matching tag,
            // with -1 for object and index because the hit is the page itself.
            if (search.mode == Mode::tags && tag.compareNoCase(text) == 0) add(page.get(), -1, -1);
        }
    }
    // Visits the document's top-level frames without descending into groups. A frame that is on no
    // page is dropped by `add`.
    for (CFrame& frame : document.m_Frames) {
        if (const auto index = MatchIn(frame, search, text)) add(frame.m_pPage, getLastingId(frame), *index);
    }
    // Set once the lists are complete. The return value is the search mode and not the number of
    // hits.
    Status().search.state = SearchState::done;
    return found.mode;
}

}  // namespace kx
