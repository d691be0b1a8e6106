#include "engine/xwp/export/frame_compare.h"

#include <algorithm>

#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {
namespace {

bool AreSameChars(const CWpDocument& document, const CTextChar& a, const CTextChar& b) {
    const CharKind kind = a.getKind();
    if (kind != b.getKind() || a.getSubKind() != b.getSubKind()) return false;
    if (kind == CharKind::bookmark || kind == CharKind::note) return false;
    if (kind != CharKind::anchor) return a == b;
    CFrame *first = a.getAnchoredFrame(&document), *second = b.getAnchoredFrame(&document);
    return FramesHaveSameText(document, first, second) && first->getWidth() == second->getWidth() &&
           first->m_nPosX == second->m_nPosX && first->m_nPosY == second->m_nPosY;
}

bool LineListsHaveSameText(const CWpDocument& document, const CLineList& a, const CLineList& b) {
    return std::ranges::equal(CollectParagraphs(a.getFirst()), CollectParagraphs(b.getFirst()),
                              [&](const Paragraph& x, const Paragraph& y) {
                                  return x.firstLine->m_nParaAttr == y.firstLine->m_nParaAttr &&
                                         std::ranges::equal(x.getChars(), y.getChars(),
                                                            [&](const CTextChar& p, const CTextChar& q) {
                                                                return AreSameChars(document, p, q);
                                                            });
                              });
}

bool HaveSamePicture(CPictureFrame* a, CPictureFrame* b) {
    if (!a || !b) return a == b;
    return a->getPictureAttr() == b->getPictureAttr() &&
           std::ranges::equal(a->getEncodedData().span(), b->getEncodedData().span());
}

bool HaveSameLooks(const CDrawObject* a, const CDrawObject* b) {
    if (!a || !b) return a == b;
    return a->m_Fill.equals(b->m_Fill) && a->m_Stroke.equals(b->m_Stroke);
}

std::vector<CFrame*> MembersOf(const CFrame& frame) {
    if (const CTable* table = frame.getTable()) return table->getCellFrames();
    std::vector<CFrame*> members;
    if (CFrameList* children = frame.getChildren())
        for (CFrame& child : *children) members.push_back(&child);
    return members;
}

}  // namespace

bool FramesHaveSameText(const CWpDocument& document, CFrame* a, CFrame* b) {
    if (!a || !b || a->m_nType != b->m_nType) return false;
    const bool isFurniture = a->m_nType == FrameType::header || a->m_nType == FrameType::footer;
    if (isFurniture && a->m_nLinkId != 0 && a->m_nLinkId == b->m_nLinkId) return true;
    if (!HaveSamePicture(AsPictureFrame(a), AsPictureFrame(b)) ||
        !HaveSameLooks(a->getDrawObject(), b->getDrawObject()))
        return false;
    if (IsTextFrame(a->m_nType))
        return a->getLineList() && b->getLineList() &&
               LineListsHaveSameText(document, *a->getLineList(), *b->getLineList());
    return std::ranges::equal(MembersOf(*a), MembersOf(*b),
                              [&](CFrame* x, CFrame* y) { return FramesHaveSameText(document, x, y); });
}

}  // namespace kx
