/*
 * Answers the app's queries about a note and carries out its small changes, mostly by turning a
 * page number into a CPage and then reading or writing one field or list of it. FindPage,
 * CurrentPage and PageOrCurrent do the lookup; they may give null, which the helpers for fields
 * and lists accept, so the public functions rarely test for it themselves. Writes go through
 * Change, Append or Remove, which also call SetDocModified. A lookup can load further pages, so
 * even a function that only reads may extend the page list.
 */
#include "engine/viewer/queries/note_pages.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/frame/page_videos.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

using Text = std::optional<std::string>;
using TextList = std::vector<RefString> CPage::*;

// Continues loading the note up to this page if necessary.
CPage* FindPage(CWpDocument& document, int32_t number) {
    // With 3 pages in the list, number 5 asks for loading up to 5, while number 2 is looked up at
    // once. Loading may end before the wanted page, so the lookup comes afterwards and callers
    // must still test the result. In continuous view nothing is loaded here.
    if (number > document.m_Pages.getCount() && !document.m_bContinuousView) loadMorePages(document, number);
    return document.m_Pages.getPage(number);
}

// While the document is only viewed, the editor does not follow the viewer to other pages.
CPage* CurrentPage(CWpDocument& document) {
    // The context's page counts only if the context is not being edited and shows this very
    // document. In every other case, also without a context, the page comes from the command
    // engine.
    const EngineContext* context = GetEngineContext();
    const bool isViewed = context && !context->isEdited() && GetTextDocument(*context) == &document;
    return isViewed ? FindPage(document, context->currentPage) : document.m_CmdEngine->getCurrentPage();
}

// Only 0 selects the current page. A negative number goes on to FindPage, where it loads nothing.
CPage* PageOrCurrent(CWpDocument& document, int32_t number) {
    return number == 0 ? CurrentPage(document) : FindPage(document, number);
}

// Marks the document modified even if the new value equals the old one.
template <typename Field, typename Value>
void Change(CWpDocument& document, Field& field, Value value) {
    field = std::move(value);
    SetDocModified(document);
}

// A null page means that the lookup failed: nothing is written and the document is not marked, so
// callers can pass the result of FindPage directly.
template <typename Field, typename Value>
void Change(CWpDocument& document, CPage* page, Field CPage::*field, Value value) {
    if (page) Change(document, page->*field, std::move(value));
}

// Lets the app tell a missing text from a present one: an empty string becomes no value instead of
// "". TextAt differs, as an empty entry within a list still counts as a value.
Text UnlessEmpty(const RefString& text) { return text.isEmpty() ? Text() : Utf16ToUtf8(text); }

// ---- The lists of a page

template <typename Item>
const Item* ItemAt(const std::vector<Item>& list, int32_t index) {
    // The index is tested for its sign first and compared with a signed size, so -1 is not turned
    // into a huge unsigned number. The pointer leads into the list and holds only until the list
    // changes or is destroyed.
    return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
}

Text TextAt(const std::vector<RefString>& list, int32_t index) {
    const RefString* text = ItemAt(list, index);
    return text ? Utf16ToUtf8(*text) : Text();
}

int32_t CountOf(const CPage* page, TextList list) {
    return page ? static_cast<int32_t>((page->*list).size()) : 0;
}

// Adds at the end without looking for duplicates or empty texts, so the indexes of existing
// entries stay the same.
void Append(CWpDocument& document, CPage* page, TextList list, const std::string& text) {
    if (!page) return;
    (page->*list).push_back(Utf8ToRefString(text));
    SetDocModified(document);
}

bool Remove(CWpDocument& document, CPage* page, TextList list, int32_t index) {
    // erase needs a valid position, so the index is checked first; this also covers the -1 that
    // SetRecordDataPath passes for an empty list. Later entries move down by one, which changes
    // the indexes the app may hold.
    if (!page || !ItemAt(page->*list, index)) return false;
    (page->*list).erase((page->*list).begin() + index);
    SetDocModified(document);
    return true;
}

// A missing page gives an empty list, so callers that must tell it from a page without videos have
// to test the page themselves.
std::vector<PageVideo> VideosOf(const CWpDocument& document, const CPage* page) {
    return page ? getPageVideos(document, *page) : std::vector<PageVideo>();
}

// Whether no text flows from this page to the next.
bool EndsRun(const CPage& page) { return !page.getLastLine() || page.getLastLine()->endsWithBreak(); }

}  // namespace

// ---- The note

int32_t GetTavloToolbarModeInfo(CWpDocument& document) { return document.m_nToolbarMode; }
void SetTavloToolbarModeInfo(CWpDocument& document, int32_t mode) {
    Change(document, document.m_nToolbarMode, mode);
}
bool GetConnectKalendro(CWpDocument& document) { return document.m_bPlannerLink; }
void SetConnectKalendro(CWpDocument& document, bool isLinked) {
    Change(document, document.m_bPlannerLink, isLinked);
}
int32_t GetDocTemplateInfo(CWpDocument& document) { return document.m_nNoteTemplate; }
void SetDocTemplateInfo(CWpDocument& document, int32_t id) { Change(document, document.m_nNoteTemplate, id); }

int32_t GetRevisionCount(CWpDocument& document) { return static_cast<int32_t>(document.m_Revisions.size()); }
Text GetRevisionText(CWpDocument& document, int32_t index) { return TextAt(document.m_Revisions, index); }

void SetTavloRevisionNum(CWpDocument& document, const std::string& text) {
    // front() needs at least one entry, so a note without revisions first gets an empty one, which
    // the next line overwrites. Later revisions are left alone.
    if (document.m_Revisions.empty()) document.m_Revisions.emplace_back();
    Change(document, document.m_Revisions.front(), Utf8ToRefString(text));
}

// ---- Names, favorites and tags

Text GetAbsPageName(CWpDocument& document, int32_t number) {
    const CPage* page = FindPage(document, number);
    return page ? UnlessEmpty(page->m_Name) : Text();
}

void SetAbsPageName(CWpDocument& document, const std::string& name, int32_t page) {
    Change(document, PageOrCurrent(document, page), &CPage::m_Name, Utf8ToRefString(name));
}

// Converts the name once and compares it with each page from 1 on, until FindPage finds no further
// page. A name that no page has therefore makes the search load the rest of the note, unless it is
// in continuous view. An empty name matches the first page without a name.
int32_t GetAbsPageNumber(CWpDocument& document, const std::string& name) {
    const RefString wanted = Utf8ToRefString(name);
    for (int32_t number = 1; const CPage* page = FindPage(document, number); ++number) {
        if (page->m_Name == wanted) return number;
    }
    return -1;
}

bool GetPageFavourite(CWpDocument& document, int32_t number) {
    const CPage* page = FindPage(document, number);
    return page && page->m_nFavorite != 0;
}

bool GetTavloFavorite(CWpDocument& document) {
    const CPage* page = CurrentPage(document);
    return page && page->m_nFavorite != 0;
}

// The flag is stored as 1 or 0 in a number; the getters take any value other than 0 as favorite.
// Page 0 is not replaced by the current page here, as it is in SetAbsPageName.
void SetTavloFavorite(CWpDocument& document, bool isFavorite, int32_t page) {
    Change(document, FindPage(document, page), &CPage::m_nFavorite, isFavorite);
}

int32_t GetPageTagCount(CWpDocument& document, int32_t page) {
    return CountOf(FindPage(document, page), &CPage::m_Tags);
}

Text GetPageTagString(CWpDocument& document, int32_t index, int32_t number) {
    const CPage* page = FindPage(document, number);
    return page ? TextAt(page->m_Tags, index) : Text();
}

void SetPageTagString(CWpDocument& document, const std::string& tag, int32_t page) {
    Append(document, FindPage(document, page), &CPage::m_Tags, tag);
}

// Works on the current page, while the functions that add, count and read tags take a page number.
// An index is therefore valid here only if it was obtained for the page that is current now.
bool DeletePageTagString(CWpDocument& document, int32_t index) {
    return Remove(document, CurrentPage(document), &CPage::m_Tags, index);
}

// ---- Recordings, drawings and videos

int32_t GetPageRecordPathCount(CWpDocument& document, int32_t page) {
    return CountOf(FindPage(document, page), &CPage::m_VoiceRecords);
}

Text GetRecordDataPath(CWpDocument& document, int32_t number, int32_t index) {
    const CPage* page = FindPage(document, number);
    return page ? TextAt(page->m_VoiceRecords, index) : Text();
}

void SetRecordDataPath(CWpDocument& document, const std::string& path, int32_t number) {
    CPage* page = FindPage(document, number);
    if (!path.empty()) return Append(document, page, &CPage::m_VoiceRecords, path);
    // The last index is the count minus one: 2 for three recordings, and -1 for an empty list or a
    // missing page, which Remove rejects.
    Remove(document, page, &CPage::m_VoiceRecords, CountOf(page, &CPage::m_VoiceRecords) - 1);
    // Marks the document for an existing page even if there was no recording to remove.
    if (page) SetDocModified(document);
}

bool DeleteRecordDataPathString(CWpDocument& document, int32_t page, int32_t index) {
    return Remove(document, FindPage(document, page), &CPage::m_VoiceRecords, index);
}

Text GetDrawingHistoryPath(CWpDocument& document, int32_t number) {
    const CPage* page = FindPage(document, number);
    return page ? UnlessEmpty(page->m_DrawHistory) : Text();
}

void SetDrawingHistoryPath(CWpDocument& document, const std::string& path, int32_t page) {
    Change(document, FindPage(document, page), &CPage::m_DrawHistory, Utf8ToRefString(path));
}

// Returns a copy of the encoded file as it is held, not decoded pixels. A missing page, or an
// overlay for which AsPictureFrame gives null, leads to the same empty result.
std::vector<uint8_t> GetForegroundImage(CWpDocument& document, int32_t number) {
    const CPage* page = FindPage(document, number);
    CPictureFrame* overlay = page ? AsPictureFrame(page->m_pOverlay.get()) : nullptr;
    const SharedBytes file = overlay ? overlay->getEncodedData() : SharedBytes();
    return {file.span().begin(), file.span().end()};
}

// Visits pages until FindPage returns null, so outside continuous view it loads the whole note in
// order to count. In continuous view it counts only the pages already in the list.
int32_t GetVideoTotalCount(CWpDocument& document) {
    size_t count = 0;
    for (int32_t number = 1; const CPage* page = FindPage(document, number); ++number)
        count += VideosOf(document, page).size();
    return static_cast<int32_t>(count);
}

// Returns 0 for a page without videos and -1 for a missing page, which is why the page is tested
// here although VideosOf accepts null.
int32_t GetPageVideoCount(CWpDocument& document, int32_t number) {
    const CPage* page = PageOrCurrent(document, number);
    return page ? static_cast<int32_t>(VideosOf(document, page).size()) : -1;
}

Text GetVideoPath(CWpDocument& document, int32_t page, int32_t index) {
    // The list is a temporary result, so it is kept in a local variable for as long as the pointer
    // from ItemAt is used.
    const std::vector<PageVideo> videos = VideosOf(document, PageOrCurrent(document, page));
    const PageVideo* video = ItemAt(videos, index);
    return video ? Utf16ToUtf8(video->path) : Text();
}

std::optional<VxRect> GetVideoRect(CWpDocument& document, int32_t page, int32_t index) {
    const std::vector<PageVideo> videos = VideosOf(document, PageOrCurrent(document, page));
    const PageVideo* video = ItemAt(videos, index);
    // A video can be listed without an object; it then has a path but no rectangle.
    if (!video || !video->object) return {};
    return document.m_CmdEngine->docToScreenRect(video->object->m_pPage, video->object->m_rcFrame);
}

// ---- Text and background

std::optional<std::u16string> GetPageTextData(CWpDocument& document, int32_t number) {
    // In continuous view numbered pages come from the alternative list, unlike in FindPage, which
    // reads m_Pages in either view. Page 0 bypasses this choice and takes the current page. The
    // text stays in UTF-16, and an empty page gives an empty text, not a missing value.
    const CPageList& pages = document.m_bContinuousView ? document.m_AltPages : document.m_Pages;
    if (number > 0 && !document.m_bContinuousView) loadMorePages(document, number);
    const CPage* page = number == 0 ? CurrentPage(document) : pages.getPage(number);
    return page ? std::optional(page->getPlainText()) : std::nullopt;
}

// Extends the range from the page in both directions for as long as text flows on. If page 2 ends
// with a break and page 3 runs on into the last page 4, a query for page 3 gives 3 to 4, and one
// for page 4 the same. A page without lines has no range, and a range of one page is returned as
// no value.
std::optional<VxPageRange> GetPageLinkRange(CWpDocument& document, int32_t number) {
    const CPage* page = FindPage(document, number);
    if (!page || !page->getFirstLine()) return {};
    VxPageRange range{number, number};
    while (range.first > 1 && !EndsRun(*document.m_Pages.getPage(range.first - 1))) --range.first;
    // FindPage comes first because it may have to load the next page. The backward search needs no
    // loading, since the pages before an existing one are already in the list.
    while (FindPage(document, range.last + 1) && !EndsRun(*document.m_Pages.getPage(range.last)))
        ++range.last;
    return range.first != range.last ? std::optional(range) : std::nullopt;
}

int32_t GetTavloBackGroundIndex(CWpDocument& document) {
    const CPage* page = CurrentPage(document);
    // The value -1 defers to the master page, so the result is -1 only if there is no page, no
    // master page, or the master page holds -1 too.
    if (page && page->m_nBackgroundIndex == -1) page = page->getMasterPage(&document);
    return page ? page->m_nBackgroundIndex : -1;
}

void SetTavloBackGroundIndex(CWpDocument& document, int32_t index) {
    Change(document, CurrentPage(document), &CPage::m_nBackgroundIndex, index);
}

}  // namespace kx
