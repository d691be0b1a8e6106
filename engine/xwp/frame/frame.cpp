#include "engine/xwp/frame/frame.h"

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/frame/draw_object.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {

CFrame::CFrame() = default;

CFrame::~CFrame() = default;

void CFrame::setId(int32_t id) {
    CFrameList* list = getOwnerList();
    if (list) list->onUnlinked(*this);
    m_nId = id;
    if (list) list->onLinked(*this);
}

// ---- Content

void CFrame::createContent() {
    if (IsTextFrame(m_nType) || m_nType == FrameType::placeholder) {
        m_pContent = std::make_unique<CLineList>(this);
    } else if (m_nType == FrameType::group) {
        m_pContent = std::make_unique<CFrameList>(this);
    } else if (m_nType == FrameType::table) {
        m_pContent = NewTable(*this);
    } else if (IsDrawingFrame(m_nType)) {
        m_pContent = NewDrawObject(m_nType);
    } else {
        m_pContent = std::monostate();
    }
}

namespace {
template <typename Pointer, typename Content>
auto held(const Content& content) {
    auto* pointer = std::get_if<Pointer>(&content);
    return pointer ? pointer->get() : nullptr;
}
}  // namespace

CLineList* CFrame::getLineList() const { return held<std::unique_ptr<CLineList>>(m_pContent); }
CFrameList* CFrame::getChildren() const { return held<std::unique_ptr<CFrameList>>(m_pContent); }
CTable* CFrame::getTable() const { return held<PartPtr<CTable>>(m_pContent); }
CEmbeddedFrameData* CFrame::getEmbedded() const {
    return held<std::unique_ptr<CEmbeddedFrameData>>(m_pContent);
}

CDrawObject* CFrame::getDrawObject() const {
    return IsDrawingFrame(m_nType) ? held<std::unique_ptr<CDrawObject>>(m_pContent) : m_pShape.get();
}

std::unique_ptr<CLineList> CFrame::takeLineList() {
    auto* lines = std::get_if<std::unique_ptr<CLineList>>(&m_pContent);
    if (!lines) return nullptr;
    std::unique_ptr<CLineList> taken = std::move(*lines);
    m_pContent = std::monostate();
    if (taken) taken->m_pFrame = nullptr;
    return taken;
}

void CFrame::setLineList(std::unique_ptr<CLineList> lines) {
    if (lines) lines->m_pFrame = this;
    m_pContent = std::move(lines);
}

CLine* CFrame::getFirstLine() const {
    CLineList* text = getTextBody();
    return text ? text->getFirst() : nullptr;
}

CLine* CFrame::getLastLine() const {
    CLineList* text = getTextBody();
    return text ? text->getLast() : nullptr;
}

// ---- Page

void CFrame::setPage(CPage* page, uint8_t parts) {
    if (m_pPage == page) return;
    m_pPage = page;
    if (CTable* table = getTable(); table && (parts & kCellFrames)) {
        for (CFrame* cell : table->getCellFrames()) cell->setPage(page, parts);
    }
    if (CFrameList* members = getChildren(); members && (parts & kGroupMembers)) {
        members->setPageOfAll(page, parts);
    }
    CLineList* text = getTextBody();
    if (!text || !(parts & kAnchoredFrames)) return;
    for (CLine& line : *text) {
        for (const CTextChar& cell : line.m_Chars) {
            if (CFrame* anchored = cell.getAnchoredFrame(g_pCurrentDocument)) anchored->setPage(page, parts);
        }
    }
}

CWpDocument* CFrame::getOwnerDocument() const { return m_pPage ? m_pPage->getDocument() : nullptr; }

}  // namespace kx
