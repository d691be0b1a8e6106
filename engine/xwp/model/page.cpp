/*
 * Answers questions about one page and keeps the numbered list it lives in. A page reaches its
 * document through that list, so one that was taken out has no document. Body text is in the
 * page's columns, and header, footer and note areas are in its own page frames, while floating
 * objects stay in the document's frame list and are picked by their page pointer. Inserting or
 * taking pages sets their owner, renumbers those that follow and then notifies the document's
 * observer. Plain text, cached images and the build steps of a slide are handled here as well.
 */
#include "engine/xwp/model/page.h"

#include <algorithm>

#include "engine/common/platform_java.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

CPage::CPage(CPageList* owner) : m_pOwnerList(owner) {
    m_HeaderSettings.setFromMargin(m_Setup.marginTop);
    m_FooterSettings.setFromMargin(m_Setup.marginBottom);
}

CPage::~CPage() = default;

// ---- Where it belongs

CWpDocument* CPage::getDocument() const { return m_pOwnerList ? m_pOwnerList->getDocument() : nullptr; }

CPage* CPage::getMasterPage(const CWpDocument* document) const {
    // No master applies while the masters themselves are edited, nor to a page that is in no list.
    if (!getDocument() || !document || document->m_bMasterEditing) return nullptr;
    return document->m_MasterPages.getPage(m_nMasterPage);
}

void CPage::clearMasterRef() {
    m_bUsesMaster = false;
    // Pages are numbered from 1, so getPage returns null for 0 and getMasterPage finds nothing.
    m_nMasterPage = 0;
}

CFrameList& CPage::getDocFrameList(CWpDocument& document) const {
    // The list is told by its address: pages of this document's master list use the master frames,
    // and any other page, even one without a list, gets the ordinary ones.
    return m_pOwnerList == &document.m_MasterPages ? document.m_MasterFrames : document.m_Frames;
}

bool CPage::setupDiffersFromNext() const {
    const CPage* next = m_pOwnerList ? m_pOwnerList->getPage(m_nPageNumber + 1) : nullptr;
    if (!next) return false;
    // Of the columns only the number in row 0 is compared, next to the number of rows, the page
    // size and the margins.
    const CPageSetup& a = m_Setup;
    const CPageSetup& b = next->m_Setup;
    return m_Size.width != next->m_Size.width || m_Size.height != next->m_Size.height ||
           a.getRowCount() != b.getRowCount() || a.getColumnCount(0) != b.getColumnCount(0) ||
           a.marginTop != b.marginTop || a.marginBottom != b.marginBottom || a.marginLeft != b.marginLeft ||
           a.marginRight != b.marginRight;
}

// ---- Text and frames

CLine* CPage::getFirstLine() const {
    // Columns without lines are passed over, so the result may come from the second column or a
    // later one.
    for (const CFrame& column : *m_pColumns) {
        if (CLine* line = column.getFirstLine()) return line;
    }
    return nullptr;
}

CLine* CPage::getLastLine() const {
    for (const CFrame* column = m_pColumns->getLast(); column; column = column->getPrevInList()) {
        if (CLine* line = column->getLastLine()) return line;
    }
    return nullptr;
}

static CFrame* FirstColumnWithText(const CFrameList& columns) {
    auto found = std::find_if(columns.begin(), columns.end(),
                              [](const CFrame& column) { return column.getTextBody() != nullptr; });
    return found == columns.end() ? nullptr : &*found;
}

// Unlike getFirstLine, this also finds a text body that has no lines.
CLineList* CPage::getFirstTextBody() const {
    const CFrame* column = FirstColumnWithText(*m_pColumns);
    return column ? column->getTextBody() : nullptr;
}

static CFrame* FirstOfType(const CFrameList& frames, FrameType type) {
    auto found = std::find_if(frames.begin(), frames.end(),
                              [&](const CFrame& frame) { return frame.m_nType == type; });
    return found == frames.end() ? nullptr : &*found;
}

CFrame* CPage::getHeaderFrame() const { return FirstOfType(*m_pPageFrames, FrameType::header); }
CFrame* CPage::getFooterFrame() const { return FirstOfType(*m_pPageFrames, FrameType::footer); }
CFrame* CPage::getNoteAreaFrame() const { return FirstOfType(*m_pPageFrames, FrameType::noteArea); }
CFrame* CPage::getPlaceholderFrame() const { return FirstOfType(*m_pPageFrames, FrameType::placeholder); }

static CFrame* FrameWithId(const CFrameList& frames, int32_t id) {
    auto found =
        std::find_if(frames.begin(), frames.end(), [&](const CFrame& frame) { return frame.getId() == id; });
    return found == frames.end() ? nullptr : &*found;
}

CFrame* CPage::findNoteAreaById(int32_t id) const {
    CFrame* frame = id > 0 ? FrameWithId(*m_pPageFrames, id) : nullptr;
    return frame && frame->m_nType == FrameType::noteArea ? frame : nullptr;
}

CFrame* CPage::findFrameById(int32_t id) const {
    CFrame* column = FrameWithId(*m_pColumns, id);
    return column ? column : FrameWithId(*m_pPageFrames, id);
}

static bool FloatsOn(const CFrame& frame, const CPage& page) {
    // A frame with an anchor line belongs to the text and does not count, even if it is on this
    // page.
    return frame.m_pPage == &page && !frame.isInline() && !frame.m_pAnchorLine;
}

CFrame* CPage::getFirstFloatingFrame() const {
    const CWpDocument* document = getDocument();
    CFrame* frame = document ? document->m_Frames.getFirst() : nullptr;
    while (frame && !FloatsOn(*frame, *this)) frame = frame->getNextInList();
    return frame;
}

CFrame* CPage::getLastFloatingFrame() const {
    const CWpDocument* document = getDocument();
    CFrame* frame = document ? document->m_Frames.getLast() : nullptr;
    while (frame && !FloatsOn(*frame, *this)) frame = frame->getPrevInList();
    return frame;
}

VxRect CPage::getBodyRect() const {
    // Left and top are the margins themselves, since the page begins at 0. A width of 12000 and a
    // right margin of 1000 put the right edge at 11000.
    return {m_Setup.marginLeft, m_Setup.marginTop, WrapSub(m_Size.width, m_Setup.marginRight),
            WrapSub(m_Size.height, m_Setup.marginBottom)};
}

VxRect CPage::getTextArea(const CFrame& frame, bool aboveNotes) const {
    VxRect area = frame.m_rcFrame;
    // Only the page's own columns are cut back; any other frame keeps its whole rectangle.
    if (frame.getOwnerList() != m_pColumns.get()) return area;
    if (const CFrame* header = getHeaderFrame()) {
        // The area can only shrink: a column top of 1000, a header bottom of 900 and a gap of 200
        // give 1100, while a header bottom of 700 leaves it at 1000.
        area.top = std::max(area.top, WrapAdd(header->m_rcFrame.bottom, m_HeaderSettings.m_nTextGap));
    }
    if (const CFrame* footer = getFooterFrame()) {
        area.bottom = std::min(area.bottom, WrapSub(footer->m_rcFrame.top, m_FooterSettings.m_nTextGap));
    }
    const CFrame* notes = aboveNotes ? getNoteAreaFrame() : nullptr;
    const CWpDocument* document = getDocument();
    if (notes && document) {
        area.bottom =
            std::min(area.bottom, WrapAdd(notes->m_rcFrame.top, document->m_FootnoteSettings.gapAbove));
    }
    return area;
}

// ---- Plain text

namespace {

// Text of one page, with its tables in their places.
class PageText {
public:
    explicit PageText(const CPage& page) : m_page(page), m_document(page.getDocument()) {}

    std::u16string collect() {
        if (m_document) {
            for (const CFrame& frame : m_document->m_Frames) {
                if (frame.m_pPage == &m_page) append(frame);
            }
        }
        for (const CFrame& column : *m_page.m_pColumns) append(column);
        // The text is moved out, so a PageText serves for one call of collect.
        return std::move(m_text);
    }
    std::u16string collect(const CLineList& lines) {
        appendLines(lines);
        return std::move(m_text);
    }

private:
    void append(const CFrame& frame) {
        const size_t before = m_text.size();
        // A table anchored on this page is left to appendLines, which puts it at its anchor. Added
        // here as well, it would appear twice.
        if (frame.getTable() && !isAnchoredHere(frame)) appendTable(*frame.getTable());
        if (const CLineList* lines = frame.getTextBody()) appendLines(*lines);
        // The separator follows only if something was added, so empty frames leave no blank lines.
        if (m_text.size() > before) m_text += u'\n';
    }
    // Then it comes with the text around it. The part of a table that began on another page has no anchor.
    bool isAnchoredHere(const CFrame& frame) const {
        return frame.m_pAnchorLine && frame.m_pAnchorLine->getPage() == &m_page;
    }

    // Tabs stand between cells and a newline ends each row. The mark that ends a cell's text is
    // dropped, so cells with "a" and "b" give a, tab, b, newline. Marks between the paragraphs of
    // a cell stay.
    void appendTable(const CTable& table) {
        for (const std::vector<CFrame*>& row : table.getRowFrames()) {
            for (const CFrame* cell : row) {
                if (cell != row.front()) m_text += u'\t';
                if (const CLineList* lines = cell->getTextBody()) appendLines(*lines);
                if (m_text.ends_with(kParagraphMark)) m_text.pop_back();
            }
            m_text += u'\n';
        }
    }

    void appendLines(const CLineList& lines) {
        SeenCharacters seen(m_document);
        for (const CLine& line : lines) {
            for (const CTextChar& cell : line.m_Chars) {
                const CFrame* frame = cell.getAnchoredFrame(m_document);
                // appendTable calls this function again for the cells, so a table inside a table
                // comes out in place. Its text stands before whatever is read from the anchor
                // character.
                if (frame && frame->getTable()) appendTable(*frame->getTable());
                if ((!m_document || IsReadText(*m_document, cell))) m_text += seen.read(cell);
            }
        }
    }

    const CPage& m_page;
    const CWpDocument* m_document;
    std::u16string m_text;
};

}  // namespace

std::u16string CPage::getPlainText() const { return PageText(*this).collect(); }

// The first frame of a wanted type with a text body decides, even if it is empty; later ones are
// not read. Its final paragraph mark is cut off, so a title of just that mark counts as empty and
// the second pair of types is tried.
std::optional<std::u16string> CPage::getSlideTitle() const {
    const CWpDocument* document = getDocument();
    if (!document || !document->m_bSlides) return std::nullopt;
    auto textOf = [&](PlaceholderType first, PlaceholderType second) {
        std::u16string text;
        for (const CFrame& frame : document->m_Frames) {
            const auto type = static_cast<PlaceholderType>(frame.m_nPlaceholderType);
            const bool wanted = type == first || type == second;
            if (frame.m_pPage != this || !wanted || !frame.getTextBody()) continue;
            text = PageText(*this).collect(*frame.getTextBody());
            break;
        }
        if (!text.empty() && text.back() == kParagraphMark) text.pop_back();
        return text;
    };
    std::u16string title = textOf(PlaceholderType::title, PlaceholderType::centredTitle);
    if (title.empty()) title = textOf(PlaceholderType::subtitle, PlaceholderType::verticalTitle);
    if (title.empty()) return std::nullopt;
    return title;
}

// ---- Changes

bool CPage::isBlank() const {
    const CLine* first = getFirstLine();
    const int32_t count = first ? first->getCharCount() : 0;
    // Text means a second line, a second character, or a single character that is no line break.
    // The count is checked before the first character is looked at, since an empty line has none.
    const bool hasText = first && (first != getLastLine() || count > 1 ||
                                   (count == 1 && !IsLineBreakChar(*first->getFirstChar())));
    return !hasText && !hasObjectsOrNotes();
}

bool CPage::hasObjectsOrNotes() const {
    const bool hasNotes = std::any_of(m_pPageFrames->begin(), m_pPageFrames->end(), [](const CFrame& frame) {
        return frame.m_nType == FrameType::noteArea && frame.getFirstLine();
    });
    return getFirstFloatingFrame() || m_pOverlay || hasNotes || IsForegroundDrawing();
}

void CPage::reflow() {
    CWpDocument* document = getDocument();
    CLine* first = getFirstLine();
    if (!document || !first) return;
    // Starts one line earlier if there is one, so that the seam with the text before this page is
    // composed again too.
    CLine* before = first->getPrevLine();
    document->observer().reflow(before ? before : first, getLastLine());
    document->m_InvalidRect.setEmpty();
}

void CPage::moveBodyTextTo(CPage& target) {
    CFrame* source = FirstColumnWithText(*m_pColumns);
    CFrame* column = target.m_pColumns->getFirst();
    if (!source || !column || source == column) return;
    // The text of all linked frames is gathered in the first body before that is handed over. The
    // loop follows the links, not the page's columns, and leaves the lists of the later frames
    // empty.
    for (CFrame* next = source->getNextLinkedFrame(); next; next = next->getNextLinkedFrame()) {
        if (CLineList* lines = next->getTextBody()) source->getTextBody()->appendAll(*lines);
    }
    column->setLineList(source->takeLineList());
}

// ---- Cached images

void CPage::setDirty(bool dirty) {
    m_bDirty = dirty;
    // Clearing the flag keeps the images. Marking the page dirty discards them, together with the
    // layout cache.
    if (!dirty) return;
    m_pCachedImage.reset();
    m_pCachedImage2.reset();
    m_pLayoutCache.reset();
}

void CPage::setCachedImage(std::unique_ptr<EngineBitmap> image) { m_pCachedImage = std::move(image); }
void CPage::setCachedImage2(std::unique_ptr<EngineBitmap> image) { m_pCachedImage2 = std::move(image); }

std::unique_ptr<EngineBitmap> CPage::cloneCachedImage() const {
    auto copy = std::make_unique<EngineBitmap>();
    // Null without a cached image, and also when its pixels cannot be copied.
    return copyCachedImage(*copy) ? std::move(copy) : nullptr;
}

bool CPage::copyCachedImage(EngineBitmap& target) const {
    return m_pCachedImage && target.assignPixels(*m_pCachedImage);
}

void CPage::releaseOverlays(CacheRelease what) {
    if (m_pBackground) m_pBackground->invalidateCache(what);
    if (m_pOverlay) m_pOverlay->invalidateCache(what);
}

void CPage::releaseAll(CacheRelease what) {
    for (CFrame& frame : *m_pColumns) frame.invalidateCache(what);
    for (CFrame& frame : *m_pPageFrames) frame.invalidateCache(what);
    releaseOverlays(what);
    CWpDocument* document = getDocument();
    // A page in no list still releases what it holds itself; just the frames in the document's
    // list are out of reach.
    if (!document) return;
    for (CFrame& frame : getDocFrameList(*document)) {
        if (frame.m_pPage == this) frame.invalidateCache(what);
    }
}

// ---- The build of a slide

static bool ChangesWhatIsShown(const BuildStep& step) { return step.effect != BuildStep::Effect::none; }

bool CPage::advanceBuildStep(int32_t& step, bool forward) const {
    // -1 is the state before the first step. It is reached from step 0 whatever the effect of that
    // step.
    if (!forward && step == 0) {
        step = -1;
        return true;
    }
    // Steps that change nothing on display are passed over: forward from 0, with step 1 such a
    // step, leads to 2. If none is left, `step` keeps its value.
    for (int32_t next = forward ? step + 1 : step - 1; next >= 0 && next < getBuildStepCount();
         next += forward ? 1 : -1) {
        if (!ChangesWhatIsShown(m_BuildSteps[next])) continue;
        step = next;
        return true;
    }
    return false;
}

// An object that appears at step 1 and vanishes at step 3 is hidden at 0, because the loop meets
// step 1 still ahead with nothing executed before it. It is shown at 1 and 2, and hidden from 3
// on.
bool CPage::isShownAtBuildStep(int32_t step, int32_t objectId, int32_t paragraph) const {
    // The last executed step decides. Before the first one it is shown unless that step makes it appear.
    std::optional<bool> isShown;
    for (int32_t i = 0; i < getBuildStepCount(); ++i) {
        // An empty list of paragraphs means that the step concerns the whole object.
        const std::vector<int32_t>& some = m_BuildSteps[i].paragraphs;
        if (m_BuildSteps[i].objectId != objectId || (!some.empty() && !std::ranges::count(some, paragraph)))
            continue;
        if (i > step) return isShown.value_or(m_BuildSteps[i].effect != BuildStep::Effect::appear);
        isShown = m_BuildSteps[i].effect != BuildStep::Effect::vanish;
    }
    return isShown.value_or(true);
}

// ---- Lists of pages

CPageList::CPageList(CWpDocument* document) : m_pDocument(document) {
    m_Pages.push_back(std::make_unique<CPage>(this));
}

CPageList::~CPageList() = default;

CPage* CPageList::getPage(int32_t number) const {
    // Numbers out of range give null, on which setupDiffersFromNext relies when it asks for the
    // page after the last.
    return number >= 1 && number <= getCount() ? m_Pages[number - 1].get() : nullptr;
}

CPage* CPageList::insertPageAt(int32_t number, std::unique_ptr<CPage> page) {
    // With 3 pages, 1 to 4 are accepted, 4 being the end. A page that is refused is destroyed, as
    // the function owns it by then.
    if (!page || number < 1 || number > getCount() + 1) return nullptr;
    page->m_pOwnerList = this;
    page->m_nPageNumber = number;
    CPage* inserted = m_Pages.insert(m_Pages.begin() + (number - 1), std::move(page))->get();
    renumber(number);
    return inserted;
}

// Members and cells may name another page than their group or table.
template <typename IsGone>
static void LeavePages(const CWpDocument& document, CFrame& frame, const IsGone& isGone) {
    if (frame.m_pPage && isGone(frame.m_pPage)) frame.setPage(document, nullptr, kAllParts);
    if (const CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) LeavePages(document, member, isGone);
    } else if (const CTable* table = frame.getTable()) {
        for (CFrame* cell : table->getCellFrames()) LeavePages(document, *cell, isGone);
    }
}

void CPageList::removePages(int32_t first, int32_t count) {
    // `removed` keeps the pages alive until the frames have let go of them, and destroys them on
    // return. If they went earlier, the frames would point at pages that no longer exist. The
    // frames themselves stay in their lists.
    auto removed = takePages(first, count);
    if (removed.empty() || !m_pDocument) return;
    auto isGone = [&](const CPage* page) {
        return std::any_of(removed.begin(), removed.end(),
                           [&](const auto& gone) { return gone.get() == page; });
    };
    for (CFrameList* frames : {&m_pDocument->m_Frames, &m_pDocument->m_MasterFrames}) {
        for (CFrame& frame : *frames) LeavePages(*m_pDocument, frame, isGone);
    }
}

std::vector<std::unique_ptr<CPage>> CPageList::takePages(int32_t first, int32_t count) {
    std::vector<std::unique_ptr<CPage>> taken;
    if (count < 1 || first < 1 || first > getCount()) return taken;
    auto begin = m_Pages.begin() + (first - 1);
    // Cut to the pages there are: of 5 pages, first 4 and count 10 take 2.
    auto end = begin + std::min(count, getCount() - first + 1);
    taken.assign(std::make_move_iterator(begin), std::make_move_iterator(end));
    // After the move these entries are null, so erasing them destroys no page.
    m_Pages.erase(begin, end);
    for (auto& page : taken) page->m_pOwnerList = nullptr;
    renumber(first);
    return taken;
}

void CPageList::renumber(int32_t from) {
    from = std::max(from, 1);
    for (int32_t number = from; number <= getCount(); ++number) m_Pages[number - 1]->m_nPageNumber = number;
    // The observer is notified even if no page is left from this number on, as after the last
    // pages were taken.
    if (m_pDocument) m_pDocument->observer().onPagesRenumbered(*this, from);
}

void CPageList::clearMasterRefs() {
    for (auto& page : m_Pages) page->clearMasterRef();
}

}  // namespace kx
