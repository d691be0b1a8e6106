/*
 * Decides whether two frames have the same content by walking through both in step. The walk goes
 * from a frame to its paragraphs or members, from a paragraph to its characters, and from an
 * anchor character back to the frame that it holds, so tables and drawings inside a text are
 * covered by recursion. The first difference ends it. Collecting the characters may add attributes
 * to the document's pool.
 */
#include "engine/xwp/export/frame_compare.h"

#include <algorithm>
#include <tuple>

#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/content_hash.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {
namespace {

bool HaveSamePlace(const CFrame& a, const CFrame& b) {
    const auto place = [](const CFrame& frame) {
        // A table's height counts as 0, so tables that differ in height alone have the same place;
        // HaveSameGrid compares their rows.
        return std::tuple(frame.getWidth(), frame.getTable() ? 0 : frame.getHeight(), frame.m_nPosX,
                          frame.m_nPosY, frame.m_nHorzRelative, frame.m_nVertRelative);
    };
    return place(a) == place(b);
}

bool AreSameChars(const CWpDocument& document, const CTextChar& a, const CTextChar& b) {
    const CharKind kind = a.getKind();
    if (kind != b.getKind() || a.getSubKind() != b.getSubKind()) return false;
    // Even a text compared with itself differs once it holds a bookmark or note, unless a link id
    // has decided before. Callers that may pass one frame twice must compare the pointers first.
    if (kind == CharKind::bookmark || kind == CharKind::note) return false;
    // Anchors are judged by their frames; the attributes of the anchor characters themselves do
    // not count.
    if (kind != CharKind::anchor) return a == b;
    CFrame *first = a.getAnchoredFrame(&document), *second = b.getAnchoredFrame(&document);
    // FramesHaveSameText must come first: it is false for a null frame, which keeps the other two
    // from dereferencing one.
    return FramesHaveSameText(document, first, second) && HaveSamePlace(*first, *second) &&
           StandTheSame(*first, *second);
}

bool LineListsHaveSameText(const CWpDocument& document, const CLineList& a, const CLineList& b) {
    return std::ranges::equal(CollectParagraphs(a.getFirst()), CollectParagraphs(b.getFirst()),
                              [&](const Paragraph& x, const Paragraph& y) {
                                  // The first line speaks for the paragraph; the attributes of its
                                  // other lines are not asked.
                                  return x.firstLine->m_nParaAttr == y.firstLine->m_nParaAttr &&
                                         std::ranges::equal(x.getChars(document), y.getChars(document),
                                                            [&](const CTextChar& p, const CTextChar& q) {
                                                                return AreSameChars(document, p, q);
                                                            });
                              });
}

bool HaveSamePicture(CPictureFrame* a, CPictureFrame* b) {
    // Two frames that are no pictures agree here, a picture and another frame do not.
    if (!a || !b) return a == b;
    return a->getPictureAttr() == b->getPictureAttr() &&
           std::ranges::equal(a->getEncodedData().span(), b->getEncodedData().span());
}

bool HaveSameShadow(const CDrawAttr& a, const CDrawAttr& b) {
    if (!a.m_Shadow || !b.m_Shadow) return !a.m_Shadow == !b.m_Shadow;
    return a.m_Shadow->equals(*b.m_Shadow) && a.m_Shadow->opacity == b.m_Shadow->opacity &&
           a.m_Shadow->shadowType == b.m_Shadow->shadowType;
}

bool HaveSamePaint(const CDrawAttr& a, const CDrawAttr& b) {
    return a.m_Stroke.equals(b.m_Stroke) && a.m_Stroke.opacity == b.m_Stroke.opacity &&
           a.m_Fill.equals(b.m_Fill) && a.m_Fill.opacity == b.m_Fill.opacity && HaveSameShadow(a, b);
}

bool AreTurnedAlike(const CDrawAttr& a, const CDrawAttr& b) {
    return a.m_nRotation == b.m_nRotation && a.m_bFlipH == b.m_bFlipH && a.m_bFlipV == b.m_bFlipV;
}

bool HaveSameForm(const CPresetShape& a, const CPresetShape& b) {
    const auto form = [](const CPresetShape& shape) {
        return std::tie(shape.m_nKind, shape.m_AdjustValues, shape.m_Geometry, shape.m_ShadowRecord,
                        shape.m_Perspective, shape.m_Object3D, shape.m_Scene3D, shape.m_TextPath);
    };
    return form(a) == form(b);
}

bool AreShownAlike(const CFrame& a, const CFrame& b) {
    const CDrawObject *first = a.getDrawObject(), *second = b.getDrawObject();
    return first && second ? HaveSameLook(*first, *second, a.m_bPictureFrame) : first == second;
}

// But for the texts of the cells.
bool HaveSameGrid(const CWpDocument& document, CFrame& a, CFrame& b) {
    if (!a.getTable() || !b.getTable()) return !a.getTable() == !b.getTable();
    const TableHash first = HashTable(document, a), second = HashTable(document, b);
    // The rows must agree in number and form. What the cells contain is compared later, when
    // FramesHaveSameText takes them as members.
    return first.frame == second.frame && first.columns == second.columns &&
           std::ranges::equal(first.rows, second.rows, {}, &TableHash::Row::form, &TableHash::Row::form);
}

std::vector<CFrame*> MembersOf(const CFrame& frame) {
    if (const CTable* table = frame.getTable()) return table->getCellFrames();
    std::vector<CFrame*> members;
    if (CFrameList* children = frame.getChildren())
        for (CFrame& child : *children) members.push_back(&child);
    // Empty for a frame that is neither a table nor a group, so two of these are the same once the
    // earlier tests have passed.
    return members;
}

}  // namespace

bool FramesHaveSameText(const CWpDocument& document, CFrame* a, CFrame* b) {
    if (!a || !b || a->m_nType != b->m_nType) return false;
    const bool isFurniture = a->m_nType == FrameType::header || a->m_nType == FrameType::footer;
    // One link id other than 0 means a shared header or footer, so nothing below is compared and a
    // bookmark in it does not make it differ.
    if (isFurniture && a->m_nLinkId != 0 && a->m_nLinkId == b->m_nLinkId) return true;
    if (!HaveSamePicture(AsPictureFrame(a), AsPictureFrame(b)) || !AreShownAlike(*a, *b) ||
        !HaveSameGrid(document, *a, *b))
        return false;
    if (IsTextFrame(a->m_nType))
        return a->getLineList() && b->getLineList() &&
               LineListsHaveSameText(document, *a->getLineList(), *b->getLineList());
    const auto isSameMember = [&](CFrame* x, CFrame* y) {
        // Members are placed relative to their own group, so a group that has been moved still
        // matches. Cells skip this, since HaveSameGrid has compared the columns and rows.
        return (a->getTable() || a->rectToFrame(x->m_rcFrame) == b->rectToFrame(y->m_rcFrame)) &&
               FramesHaveSameText(document, x, y);
    };
    return std::ranges::equal(MembersOf(*a), MembersOf(*b), isSameMember);
}

bool HaveSameLook(const CDrawObject& a, const CDrawObject& b, bool arePictures) {
    if (!HaveSamePaint(a, b) || !AreTurnedAlike(a, b)) return false;
    const auto *first = dynamic_cast<const CPresetShape*>(&a),
               *second = dynamic_cast<const CPresetShape*>(&b);
    // Two preset shapes are compared by form, a preset shape and another object differ, and two
    // other objects match only as the boxes of pictures.
    return first && second ? HaveSameForm(*first, *second) : !first && !second && arePictures;
}

bool StandTheSame(const FrameProperties& a, const FrameProperties& b) {
    const auto standing = [](const FrameProperties& frame) {
        return std::tie(frame.m_nType, frame.m_nInlineMode, frame.m_nWrapMode, frame.m_nWrapSide,
                        frame.m_rcWrapDist, frame.m_bBehindText, frame.m_bVerticalText,
                        frame.m_nTextDirection, frame.m_nTextAnchor, frame.m_Fit.rule);
    };
    return standing(a) == standing(b) && a.m_strTag.view() == b.m_strTag.view();
}

}  // namespace kx
