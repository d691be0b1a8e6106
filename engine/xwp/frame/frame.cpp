/*
 * Keeps a frame's content in one variant: lines of text, the members of a group, a table, embedded
 * data or a drawing. The getters answer null for a kind that is not held, and the other methods
 * choose their path by that. Characters, fields and lists refer to a frame by its id, so a change
 * of id or a replacement has to update them. The document is reached through the page, so a frame
 * on no page finds no hyperlink and ignores edits and videos. Changes to the look of a frame drop
 * its cached image.
 */
#include "engine/xwp/frame/frame.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frames_in.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/frame/page_videos.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

CFrame::CFrame() = default;

CFrame::~CFrame() = default;

// The list is told once while the old id still holds and again under the new one, so that whatever
// it keeps by id can follow.
void CFrame::setId(int32_t id) {
    CFrameList* list = getOwnerList();
    if (list) list->onUnlinked(*this);
    m_nId = id;
    if (list) list->onLinked(*this);
}

namespace {
template <typename Pointer, typename Content>
auto held(const Content& content) {
    auto* pointer = std::get_if<Pointer>(&content);
    return pointer ? pointer->get() : nullptr;
}
}  // namespace

// ---- Copies

CFrame::CFrame(const CFrame& other)
    : ListElement(other), FrameProperties(other), m_nId(other.m_nId), m_fAspectRatio(other.m_fAspectRatio) {
    // The copy still has the id of the original, and the anchors in its text still name the
    // original's frames. CloneAdopter relies on both to find the sources before it renumbers.
    if (other.m_pShapeAttr) m_pShapeAttr = std::make_unique<CPresetShape>(*other.m_pShapeAttr);
    if (other.m_pPictureAttr) m_pPictureAttr = std::make_unique<ImageAttributes>(*other.m_pPictureAttr);
    if (const CLineList* text = other.getLineList()) {
        setLineList(text->copyAll());
    } else if (const CFrameList* members = other.getChildren()) {
        auto copies = std::make_unique<CFrameList>(this);
        for (const CFrame& member : *members) copies->append(member.clone());
        m_pContent = std::move(copies);
    } else if (const CTable* table = other.getTable()) {
        m_pContent = cloneTable(*table, *this);
    } else if (const CEmbeddedFrameData* embedded = other.getEmbedded()) {
        m_pContent = std::make_unique<CEmbeddedFrameData>(*embedded);
    } else if (const auto* drawing = held<std::unique_ptr<CDrawObject>>(other.m_pContent)) {
        m_pContent = drawing->clone();
    }
}

std::unique_ptr<CFrame> CFrame::clone() const { return std::unique_ptr<CFrame>(new CFrame(*this)); }

// ---- Content

void CFrame::createContent() {
    // Whatever the frame held before is replaced, so this is for frames without content of their
    // own yet. The type must be set already, as it alone decides.
    if (IsTextFrame(m_nType) || m_nType == FrameType::placeholder) {
        m_pContent = std::make_unique<CLineList>(this);
    } else if (m_nType == FrameType::group) {
        m_pContent = std::make_unique<CFrameList>(this);
        // It keeps the angle and mirror image of the group.
        if (!m_pShapeAttr) m_pShapeAttr = std::make_unique<CPresetShape>();
    } else if (m_nType == FrameType::table) {
        m_pContent = NewTable(*this);
    } else if (IsDrawingFrame(m_nType)) {
        m_pContent = NewDrawObject(m_nType);
    } else {
        m_pContent = std::monostate();
    }
}

CLineList* CFrame::getLineList() const { return held<std::unique_ptr<CLineList>>(m_pContent); }
CFrameList* CFrame::getChildren() const { return held<std::unique_ptr<CFrameList>>(m_pContent); }
CTable* CFrame::getTable() const { return held<PartPtr<CTable>>(m_pContent); }
CEmbeddedFrameData* CFrame::getEmbedded() const {
    return held<std::unique_ptr<CEmbeddedFrameData>>(m_pContent);
}

// For a drawing frame this is its content, for others m_pShapeAttr, the border and background,
// which may be null. The setters of transparency and alpha write to the object chosen here.
CDrawObject* CFrame::getDrawObject() const {
    // A picture that is cut to a form is turned, mirrored and outlined as that is.
    const bool isCutToForm = m_bPictureFrame && m_pShapeAttr;
    return IsDrawingFrame(m_nType) && !isCutToForm ? held<std::unique_ptr<CDrawObject>>(m_pContent)
                                                   : m_pShapeAttr.get();
}

void CFrame::setDrawObject(std::unique_ptr<CDrawObject> drawing) { m_pContent = std::move(drawing); }
void CFrame::setEmbedded(std::unique_ptr<CEmbeddedFrameData> embedded) { m_pContent = std::move(embedded); }

std::unique_ptr<CLineList> CFrame::takeLineList() {
    auto* lines = std::get_if<std::unique_ptr<CLineList>>(&m_pContent);
    if (!lines) return nullptr;
    std::unique_ptr<CLineList> taken = std::move(*lines);
    // A moved-from pointer would leave the variant at its text kind. With monostate the frame
    // counts as having no content, which isPlainTextEmpty tests first.
    m_pContent = std::monostate();
    if (taken) taken->m_pFrame = nullptr;
    return taken;
}

void CFrame::setLineList(std::unique_ptr<CLineList> lines) {
    // The lines must point back to the frame that owns them. Any former content, of whatever kind,
    // is destroyed by the assignment below.
    if (lines) lines->m_pFrame = this;
    m_pContent = std::move(lines);
}

void CFrame::mergeTextFrom(CFrame& other) {
    if (&other == this || !other.getLineList()) return;
    // Without text of its own this frame takes over the whole list, and the other one is left
    // without content.
    if (!getLineList()) return setLineList(other.takeLineList());
    getLineList()->appendAll(*other.getLineList());
}

// ---- Text

CLine* CFrame::getFirstLine() const {
    CLineList* text = getTextBody();
    return text ? text->getFirst() : nullptr;
}

CLine* CFrame::getLastLine() const {
    CLineList* text = getTextBody();
    return text ? text->getLast() : nullptr;
}

CLine* CFrame::getFirstUnplacedLine() const {
    // The search stops at the first line that is not placed, even if placed ones follow. It gives
    // null if all are placed or there is no text.
    CLine* line = getFirstLine();
    while (line && line->isPlaced()) line = line->getNextInList();
    return line;
}

bool CFrame::isPlainTextEmpty() const {
    // The order of these tests matters. A frame without content and a rectangle are empty whatever
    // else holds, while a cell with content is never called empty, even if all its lines are
    // blank.
    if (std::holds_alternative<std::monostate>(m_pContent) || m_nType == FrameType::rectangle) return true;
    if (!IsTextFrame(m_nType) || m_nType == FrameType::cell) return false;
    const CLine* line = getFirstLine();
    // On a slide, text has its bullets before it is there.
    const CWpDocument* document = getOwnerDocument();
    // A frame on no page has no document, and then only its placeholder type can show that it
    // belongs to a slide.
    const bool isOnSlide = m_nPlaceholderType >= 0 || (document && document->m_bSlideText);
    while (line && (line->isBlank() || (isOnSlide && IsEmptyItem(*line)))) line = line->getNextLine();
    return !line;
}

std::u16string CFrame::getPlainText() const {
    std::u16string text;
    const CLineList* lines = getLineList();
    if (!lines) return text;
    const CWpDocument* document = getOwnerDocument();
    SeenCharacters seen(document);
    for (const CLine& line : *lines) {
        for (const CTextChar& cell : line.m_Chars) {
            // Deleted and hidden text can be recognised only with the document, so for a frame on
            // no page it stays in the result.
            if (document && (IsDeleted(*document, cell) || IsHiddenText(*document, cell))) continue;
            if (IsLineBreakChar(cell)) {
                text += u"\r\n";
            } else {
                text += IsPlainTextCharacter(cell) ? seen.read(cell) : u' ';
            }
        }
    }
    return text;
}

bool CFrame::claimOverflowTextBox(const CWpDocument& document) {
    // This succeeds once per frame: the rule is set to none below, so a second call returns false.
    if (document.m_nDocKind != DocumentKind::slides || m_nType != FrameType::textBox ||
        m_Fit.rule != Autofit::growFrame)
        return false;
    m_Fit.mayOverflow = false;
    m_Fit.rule = Autofit::none;
    return true;
}

// ---- Page and list

void CFrame::setPage(const CWpDocument& document, CPage* page, uint8_t parts) {
    // A frame that is already on this page is not entered, so its contents are not brought into
    // line either. As m_pPage is set before the descent, this also ends the recursion where frames
    // are anchored in each other in a circle.
    if (m_pPage == page) return;
    m_pPage = page;
    if (CTable* table = getTable(); table && (parts & kCellFrames)) {
        for (CFrame* cell : table->getCellFrames()) cell->setPage(document, page, parts);
    }
    if (CFrameList* members = getChildren(); members && (parts & kGroupMembers)) {
        members->setPageOfAll(document, page, parts);
    }
    CLineList* text = getTextBody();
    if (!text || !(parts & kAnchoredFrames)) return;
    for (CLine& line : *text) {
        for (const CTextChar& cell : line.m_Chars) {
            if (CFrame* anchored = cell.getAnchoredFrame(&document)) anchored->setPage(document, page, parts);
        }
    }
}

CWpDocument* CFrame::getOwnerDocument() const { return m_pPage ? m_pPage->getDocument() : nullptr; }

std::vector<CFrame*> CFrame::getHeldFrames(const CWpDocument& document) const {
    std::vector<CFrame*> held;
    // The frame itself counts as known from the start, so it is never in its own result, and a
    // frame that is reached twice is listed once.
    std::unordered_set<const CFrame*> known{this};
    const auto add = [&](CFrame& frame) {
        if (known.insert(&frame).second) held.push_back(&frame);
    };
    forEachFrameIn(document, *this, add);
    // The list grows while it is read, which is why it goes by index: push_back may move the
    // elements. If a group holds A and B, and A holds C, the result is A, B, C.
    for (size_t i = 0; i < held.size(); ++i) forEachFrameIn(document, *held[i], add);
    return held;
}

static void RebindAllIn(CWpDocument& document, const CFrame& frame) {
    const CLineList* text = frame.getTextBody();
    if (!text) return;
    for (CLine& line : *text) {
        if (mayHoldAnchors(line)) rebindAnchors(document, line);
    }
}

std::unique_ptr<CFrame> CFrame::replaceWith(CWpDocument& document, std::unique_ptr<CFrame> replacement) {
    CFrame* next = replacement.get();
    const bool isInCell = m_nType == FrameType::cell && m_pCell;
    // Nothing has changed yet at this point. Null is returned if there is no replacement or this
    // frame has no place to give up, and the replacement passed in is then destroyed.
    if (!next || (!isInCell && !getOwnerList())) return nullptr;

    CTextChar* anchor = m_pAnchorLine ? m_pAnchorLine->getChar(m_nAnchorIndex) : nullptr;
    // The remembered index may no longer fit the line, so the character is changed only if it is
    // an anchor and names this frame.
    if (anchor && anchor->getKind() == CharKind::anchor && anchor->code == m_nId)
        anchor->code = next->getId();
    // The old frame lets go of the line, as the anchor there now belongs to its successor.
    next->m_pAnchorLine = std::exchange(m_pAnchorLine, nullptr);
    next->m_nAnchorIndex = m_nAnchorIndex;

    std::unique_ptr<CFrame> before;
    if (isInCell) {
        next->m_pCell = m_pCell;
        before = m_pCell->setFrame(std::move(replacement));
    } else {
        CFrameList* list = getOwnerList();
        // This frame marks the place in the list, so the new one goes in behind it before it is
        // taken out. The caller then owns the old frame.
        list->insertAfter(this, std::move(replacement));
        before = list->unlink(*this);
    }
    // Frames anchored inside the replacement need the lines and indexes of its own text, and so do
    // those deeper down in the frames that it holds.
    RebindAllIn(document, *next);
    for (const CFrame* held : next->getHeldFrames(document)) RebindAllIn(document, *held);
    return before;
}

int32_t CFrame::getTableId() const { return getTable() ? getTable()->getId() : 0; }

int32_t CFrame::getHyperlinkId() const {
    const CWpDocument* document = getOwnerDocument();
    const CField* link =
        m_bHasHyperlink && document ? document->m_FieldList->findFrameHyperlink(m_nId) : nullptr;
    return link ? link->m_nId : 0;
}

// Counts outwards from the text, only among frames on the same side of it. For a list of A and B
// behind the text and C and D before it, the results are -2, -1, 0 and 1.
int32_t CFrame::getZOrderIndex() const {
    int32_t between = 0;
    const CFrame* frame = this;
    while ((frame = m_bBehindText ? frame->getNextInList() : frame->getPrevInList())) {
        if (frame->m_bBehindText == m_bBehindText) ++between;
    }
    return m_bBehindText ? -1 - between : between;
}

// ---- Drawing

void CFrame::invalidateCache(CacheRelease what) {
    m_pCachedImage.reset();
    if (CFrameList* members = getChildren()) members->invalidateCaches(what);
}

void CFrame::releaseCachedImages() {
    if (CFrameList* members = getChildren()) members->releasePictureImages();
}

void CFrame::setTransparency(int32_t percent) {
    CDrawObject* object = getDrawObject();
    if (!object) return;
    // A value out of range makes the fill fully opaque. For 30 percent the opacity is 255 - 76.5,
    // cut to 178, and getTransparency turns that back into 30.
    if (percent < 0 || percent > 100) percent = 0;
    object->m_Fill.opacity = static_cast<uint8_t>(255 - percent * 255 / 100.0);
    invalidateCache();
}

int32_t CFrame::getTransparency() const {
    const CDrawObject* object = getDrawObject();
    return object ? ToInt(static_cast<float>(255 - object->m_Fill.opacity) / 255 * 100) : 0;
}

void CFrame::setAlpha(int32_t opacity) {
    CDrawObject* object = getDrawObject();
    if (!object) return;
    // This is the opacity of the stroke, not of the fill. A value out of range is not clamped but
    // becomes 0, so 300 gives 0 and not 255.
    object->m_Stroke.opacity = static_cast<uint8_t>(opacity >= 0 && opacity < 256 ? opacity : 0);
    invalidateCache();
}

int32_t CFrame::getAlpha() const { return getDrawObject() ? getDrawObject()->m_Stroke.opacity : 0; }

const ImageAttributes& CFrame::getPictureAttr() const {
    static const ImageAttributes kDefaults;
    // The reference is to the frame's own object if it has one, and ends when setPictureAttr
    // replaces that.
    return m_pPictureAttr ? *m_pPictureAttr : kDefaults;
}

void CFrame::setPictureAttr(const ImageAttributes& attr) {
    if (!m_bPictureFrame) return;
    // The new object is complete before the old one is released, so attr may be the very reference
    // that getPictureAttr returned.
    m_pPictureAttr = std::make_unique<ImageAttributes>(attr);
    for (int32_t* percent : {&m_pPictureAttr->brightness, &m_pPictureAttr->contrast}) {
        // Out of range means back to neutral, not to the nearest limit: 120 becomes 0.
        if (*percent < -100 || *percent > 100) *percent = 0;
    }
    invalidateCache();
}

// ---- Edits

void CFrame::setEdited(uint8_t edits) {
    const CWpDocument* document = getOwnerDocument();
    // Without a document there is nothing to mark, and this test also ensures that m_pPage is set
    // for the lines below.
    if (!document || document->m_nDocKind == DocumentKind::pages) return;
    m_nEditFlags |= edits;
    CFrame* table = m_nType == FrameType::cell && m_pCell ? m_pCell->getTableFrame() : nullptr;
    // An edit in a cell counts for its table too. It goes no further up, since the table's frame
    // is not itself of type cell.
    if (table) table->setEdited(edits);
    m_pPage->setDirty();
    m_pPage->m_bChanged = true;
}

// ---- Videos

void CFrame::attachVideo(const RefString& path) {
    if (!m_pPage) return;
    // The history may exchange it with the video that was here: each has its entry, and only what is seen
    // counts.
    const bool isReplaced = m_nNoteObjType == kVideoObject && m_nVideoId >= 0;
    // This runs while m_nVideoId still names the old entry. That entry is not erased here, so the
    // new video needs an id of its own; the first video of a frame simply uses the frame's id.
    if (isReplaced) hideVideo(*getOwnerDocument(), *this);
    m_nNoteObjType = kVideoObject;
    m_nVideoId = isReplaced ? getOwnerDocument()->newFrameId() : m_nId;
    m_pPage->m_VideoList.push_back({m_nVideoId, path, !isReplaced});
}

VideoEntry* CFrame::findVideoEntry() const {
    if (!m_pPage) return nullptr;
    // Only the list of the frame's own page is searched. The result points into that vector, so it
    // must not be kept across a later attachVideo, whose push_back may move the entries.
    auto found = std::find_if(m_pPage->m_VideoList.begin(), m_pPage->m_VideoList.end(),
                              [&](const VideoEntry& entry) { return entry.frameId == m_nVideoId; });
    return found == m_pPage->m_VideoList.end() ? nullptr : &*found;
}

}  // namespace kx
