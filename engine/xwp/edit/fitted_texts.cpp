/*
 * Texts are measured before an edit and fitted after it. note() stores a text's height relative to
 * its frame, its reach past the slide or page and its number of letters; fit() finds the frames
 * again by id and compares. On slides fitOnSlide() first changes whether lines wrap, then tries
 * scales from large to small through ScaledText until there is room; elsewhere a growing box is
 * moved up. The editor's m_FullTexts keeps the first measures of a slide text across edits as the
 * standard for later ones. Of nested objects only the one registered in the editor collects and
 * fits.
 */
#include "engine/xwp/edit/fitted_texts.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <optional>
#include <utility>

#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/font_spacing.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_info.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/text/text_scale.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

// ---- How far a text reaches

bool IsLaidOut(const CFrame& frame) {
    // Only the last line is tested for null: a list that has a last line has a first one too.
    return frame.getLastLine() && frame.getFirstLine()->isPlaced() && frame.getLastLine()->isPlaced();
}

// With its insets, in heights of its frame.
double HeightOf(const CFrame& frame) {
    if (!IsLaidOut(frame)) return 0;
    const CLine &first = *frame.getFirstLine(), &last = *frame.getLastLine();
    const FrameAxes axes(frame);
    const int32_t height =
        last.m_nBaseline + last.m_nDescent - first.getTop() + axes.insetBefore + axes.insetAfter;
    // A ratio, so that it stays comparable when the box is resized: 1200 of text and insets in a
    // depth of 1000 give 1.2. The lower bound of 1 avoids a division by zero.
    return 1.0 * height / std::max(axes.depth, 1);
}

// Of its frame. Two lines of a title are higher than most frames for one, and have the size of the text below
// if they must fit.
double MostHeightOf(const CFrame& frame) {
    constexpr double kTitle = 1.5;
    const auto type = static_cast<PlaceholderType>(frame.m_nPlaceholderType);
    return type == PlaceholderType::title || type == PlaceholderType::centredTitle ? kTitle
                                                                                   : kTextFitTolerance;
}

// Lines that are broken at the sides of their frame are as long with smaller letters, and only others count.
VxRect BoundsOfText(const CFrame& frame) {
    // Neither line is tested here, so callers have to check IsLaidOut() first.
    const CLine &first = *frame.getFirstLine(), &last = *frame.getLastLine();
    const FrameAxes axes(frame);
    // The extent starts empty in the middle, so wrapped text adds no width. In an unwrapped frame
    // 4000 long, positions from 1800 to 4600 widen it from 2000..2000 to 1800..4600.
    int32_t start = axes.length / 2, end = start;
    for (const CLine* line = frame.m_Fit.noWrap ? &first : nullptr; line; line = line->getNextInList()) {
        if (line->m_Positions.empty()) continue;
        const auto [from, to] = std::ranges::minmax(line->m_Positions);
        start = std::min(start, from);
        end = std::max(end, to);
    }
    // The extent is still along the axes of the text. It is turned into page coordinates first and
    // then rotated about the centre of the frame, so that rotated text is measured where it is
    // seen.
    const VxRect upright = axes.toPage({start, first.getTop(), end, last.m_nBaseline + last.m_nDescent});
    const auto corners = RotateRectCorners(getAngleInText(frame), frame.m_rcFrame.center(), upright);
    return BoundingRectOfPoints(corners);
}

int64_t BeyondSlide(const CFrame& frame) {
    if (!IsLaidOut(frame)) return 0;
    const VxRect text = BoundsOfText(frame);
    // Both ends count: from -200 to 12500 on a length of 12000 gives 200 + 500 = 700, and text
    // inside gives 0.
    const auto beyond = [](int64_t start, int64_t end, int64_t length) {
        return std::max<int64_t>(-start, 0) + std::max<int64_t>(end - length, 0);
    };
    const CPageSize& page = frame.m_pPage->m_Size;
    return beyond(text.left, text.right, page.width) + beyond(text.top, text.bottom, page.height);
}

// ---- On slides

// One of several columns has them below each other while it is edited.
bool IsTextOfSlide(const CWpDocument& document, const CFrame& frame) {
    if (frame.m_pShapeAttr && frame.m_pShapeAttr->m_nTextColumns > 1) return false;
    return document.m_bSlides && !document.m_bMasterEditing && frame.m_nType == FrameType::textBox &&
           frame.m_pPage && !frame.m_bExcludedFromPage && frame.getLastLine();
}

// The letters of a text, with the scale that they had first, and what is typed next there. Lines of a fixed
// height get lower with them, and are in their file as high as they are seen: at `fileScale`.
class ScaledText {
public:
    ScaledText(CWpDocument& document, const CFrame& frame, int32_t fileScale)
        : m_document(document), m_frame(frame), m_fileScale(fileScale) {
        // One entry for each letter, in the order of the walk. setScale() assigns looks by
        // position, so no letters may be added or removed during the life of this object.
        forEachLetter([&](const CTextChar& letter) { m_looks.push_back(letter.attrIndex); });
        for (const CLine* first : getParagraphs(getWholeText(frame)))
            m_paragraphs.push_back(first->m_nParaAttr);
        scale = getTextScale(document, frame);
        if (const CCharAttr* typed = typedNext()) {
            // A copy, because setScale() overwrites the caret's attribute and has to start from
            // the first one each time.
            m_typed = *typed;
            const CCharAttr* const letters[] = {typed};
            scale = std::min(scale, FindTextScale(letters));
        }
    }

    // Each call derives the looks from those kept at construction and not from the ones shown now,
    // so trying several scales in a row adds up no rounding.
    void setScale(int32_t wanted) {
        const auto scaled = [&](const CCharAttr& attr) {
            // Letters without an own size keep their look when the text grows beyond its first
            // scale. The first scale itself gives back the attributes unchanged.
            const bool isChosen = attr.ownSize == 0 && wanted > scale;
            return isChosen || wanted == scale ? attr : ShownInScale(WithOwnSize(attr, scale), wanted);
        };
        if (CCharAttr* typed = typedNext()) *typed = scaled(m_typed);
        std::vector<int32_t> looks;
        for (const int32_t look : m_looks)
            looks.push_back(m_document.m_CharAttrPool.findOrAdd(scaled(m_document.m_CharAttrPool.get(look))));
        // Compared with what is shown now, or with the first looks if nothing has changed yet.
        // Equal looks need neither a record nor a layout.
        if (looks == m_shown.value_or(m_looks)) return;
        const CRange text = getWholeText(m_frame);
        // Has to measure the paragraphs before the letters change below, or follow() would have
        // nothing to compare with.
        const FontSpacing spacing(m_document, text);
        if (!m_shown) {
            // Undo runs the records backwards and redo forwards. With one on each side of the
            // letter formats, the typing attribute is renewed after the letters in both
            // directions.
            recordTypedNext();  // for undo
            recordCharFormats(m_document, text, false);
            recordTypedNext();  // for redo
        }
        // The iterator lives in the lambda and advances with each letter, so the n-th letter gets
        // the n-th look. This must come before the vector is moved away.
        forEachLetter([look = looks.begin()](CTextChar& letter) mutable { letter.attrIndex = *look++; });
        m_shown = std::move(looks);
        setLineHeights(wanted);
        spacing.follow(text);
        layOutEdit(m_document, text);
    }

    // Stays true when a later setScale() has brought the first looks back.
    bool isChanged() const { return m_shown.has_value(); }

    // The smaller of the scales of the letters and of the typing attribute at construction.
    // setScale() leaves it as it is, so callers can compare new scales with it.
    int32_t scale = kWholeText;

private:
    template <typename Action>
    void forEachLetter(Action action) const {
        // The line parts are fetched anew for each walk, since the layout in setScale() can spread
        // the letters over other lines.
        for (const auto& [line, from, to] : getWholeText(m_frame).getLineParts())
            for (int32_t i = from; i < to; ++i) action(*line->getChar(i));
    }

    int32_t paragraphInScale(int32_t index, int32_t wanted) const {
        CParaAttr attr = m_document.m_ParaAttrPool.get(index);
        if (attr.lineRule != LineRule::exact) return index;
        // With a file scale of 90 and a first scale of 90, an exact height of 18 becomes 18 * 60 /
        // 90 = 12 at 60. Scales above that of the file count as 90, so the height never exceeds
        // the file's.
        const double height = attr.lineValue * std::min(wanted, m_fileScale) / std::min(scale, m_fileScale);
        constexpr double kSameHeight = 1e6;  // after the way back, too
        // Rounded to six decimals, so that a height which returns to its old value equals it and
        // the pool finds the old attribute.
        attr.lineValue = std::round(height * kSameHeight) / kSameHeight;
        return m_document.m_ParaAttrPool.findOrAdd(attr);
    }

    void setLineHeights(int32_t wanted) {
        const std::vector<CLine*> paragraphs = getParagraphs(getWholeText(m_frame));
        for (size_t i = 0; i < paragraphs.size(); ++i) {
            ParagraphHead head(*paragraphs[i]);
            const int32_t attr = paragraphInScale(m_paragraphs[i], wanted);
            if (std::exchange(head.paraAttr, attr) == attr) continue;
            // Recorded once, before the first head is applied. The record spans all paragraphs of
            // the text, so later changes need no other.
            if (!std::exchange(m_hasOtherLines, true))
                recordParagraphs(m_document, UndoType::paraFormat, *paragraphs.front(), *paragraphs.back());
            head.applyTo(*paragraphs[i]);
        }
    }

    // It is as large as the text that comes back.
    void recordTypedNext() const {
        if (CUndoManager* history = GetHistory(m_document))
            history->addRecord(UndoType::typingAttr, MakeSwapRecord([](CWpDocument& edited) {
                                   edited.m_Caret->updateTypingAttr();
                                   return true;
                               }));
    }

    CCharAttr* typedNext() const {
        // Null while the caret is in another frame, whose typing attribute must not be scaled.
        CCaret& caret = *m_document.m_Caret;
        return caret.getFrame() == &m_frame ? &caret.m_TypingAttr : nullptr;
    }

    CWpDocument& m_document;
    const CFrame& m_frame;
    const int32_t m_fileScale;
    std::vector<int32_t> m_paragraphs;  // their attributes, as they were first
    bool m_hasOtherLines = false;
    CCharAttr m_typed;
    std::vector<int32_t> m_looks;                 // as they were first
    std::optional<std::vector<int32_t>> m_shown;  // once that has changed
};

// Narrower boxes would cut words.
bool HasRoomForLines(const CWpDocument& document, const CFrame& frame) {
    constexpr int32_t kLetterHeights = 6;  // some twelve letters
    const CTextChar* letter = frame.getFirstLine()->getFirstTextChar();
    // With letters of size 240 the frame must be at least 1440 long. A text that starts without a
    // letter has no size to go by and is not broken.
    return letter &&
           FrameAxes(frame).length >= kLetterHeights * WithOwnSize(document.getCharAttr(*letter)).size;
}

void SetWraps(CWpDocument& document, CFrame& frame, bool wraps) {
    frame.m_Fit.noWrap = !wraps;
    layOutEdit(document, getWholeText(frame));
}

// Breaks the lines of a text at the sides of its box, if that brings it nearer to its slide.
void BreakLines(CWpDocument& document, CFrame& frame) {
    // Measured while the lines are still unbroken. If breaking them brings no gain, even with an
    // equal result, the box gets its unbroken lines back.
    const int64_t beyond = BeyondSlide(frame);
    SetWraps(document, frame, true);
    if (BeyondSlide(frame) >= beyond) SetWraps(document, frame, false);
}

// Call this only after the flag has really changed: the record just inverts it.
void RecordWraps(CWpDocument& document, const CFrame& frame) {
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(UndoType::frameProperties,
                           MakeSwapRecord([id = frame.getId()](CWpDocument& edited) {
                               // The frame is looked up by id, since it may have been removed and
                               // created again in between.
                               CFrame* box = edited.findFrameById(id);
                               // Passing noWrap as `wraps` toggles the flag: true makes the lines
                               // wrap and so sets noWrap to false. The same record thus serves
                               // undo and redo.
                               if (box) SetWraps(edited, *box, box->m_Fit.noWrap);
                               return box != nullptr;
                           }));
}

// ---- Elsewhere

// Whether it grows with its text as far as the page goes.
bool GrowsOnPage(const CWpDocument& document, const CFrame& frame) {
    // Boxes that are anchored in another text than the body, such as that of another box, are left
    // out, as are rotated and grouped ones.
    const CFrame* holder = frame.m_pAnchorLine ? frame.m_pAnchorLine->getFrame() : nullptr;
    return !document.m_bSlides && !document.m_bContinuousView && frame.m_nType == FrameType::textBox &&
           frame.m_Fit.rule == Autofit::growFrame && !frame.m_bVerticalText && frame.m_pPage &&
           !frame.isInline() && (!holder || holder->m_nType == FrameType::body) &&
           getAngleInText(frame) == 0 && !(frame.getOwnerList() && frame.getOwnerList()->getGroup());
}

int32_t BelowPage(const CFrame& box) {
    // Only the lower edge counts: a bottom at 17000 on a page 16800 high gives 200, and a box that
    // ends higher gives 0.
    return std::max(WrapSub(box.m_rcFrame.bottom, box.m_pPage->m_Size.height), 0);
}

// Undo puts back both the rectangle and the offsets as they were stored, without calling
// updateAnchorOffsets().
struct BoxPlace {
    VxRect rect;
    VxPoint offset;
};

void MoveUp(CWpDocument& document, CFrame& box, int32_t way) {
    const auto placeOf = [](const CFrame& frame) {
        return BoxPlace{frame.m_rcFrame, {frame.m_nPosX, frame.m_nPosY}};
    };
    // Taken before the move, as this is what the first undo restores.
    const BoxPlace before = placeOf(box);
    const int32_t id = getLastingId(box), page = box.m_pPage->m_nPageNumber;
    box.moveTo(VxRect(box.m_rcFrame).offsetBy(0, -way));
    updateAnchorOffsets(box);
    layOutFrame(document, box);
    CUndoManager* history = GetHistory(document);
    if (!history) return;
    history->addRecord(UndoType::framesChanged,
                       MakeSwapRecord([=, kept = before](CWpDocument& edited) mutable {
                           CFrame* found = findLastingFrame(edited, id, page);
                           if (!found) return false;
                           // Each run keeps the place it finds and applies the one it held, so
                           // undo and redo alternate between the two.
                           const BoxPlace place = std::exchange(kept, placeOf(*found));
                           found->moveTo(place.rect);
                           found->m_nPosX = place.offset.x;
                           found->m_nPosY = place.offset.y;
                           layOutFrame(edited, *found);
                           return true;
                       }));
}

}  // namespace

FittedTexts::FittedTexts(CWpDocument& document) : m_document(document), m_editor(document.m_Editor.get()) {
    // The first object of an edit registers itself; those made during its life find the place
    // taken.
    if (m_editor && !m_editor->m_pFittedTexts) m_editor->m_pFittedTexts = this;
}

FittedTexts::~FittedTexts() {
    if (m_editor && m_editor->m_pFittedTexts == this) m_editor->m_pFittedTexts = nullptr;
}

void FittedTexts::note(const CFrame* frame) {
    if (!m_editor) return;
    // An inner object passes the text on, so the outermost holds the measures from before the
    // whole step.
    if (FittedTexts* step = m_editor->m_pFittedTexts; step && step != this) return step->note(frame);
    // Outside slides a cell cannot move by itself, so the text frame around its table is noted
    // instead.
    if (frame && frame->m_pCell && !m_document.m_bSlides)
        frame = findEnclosingTextFrame(*frame->m_pCell->getTable());
    // Only the first note of a frame counts. A later one would measure a text that the step has
    // already changed.
    if (!frame || std::ranges::count(m_texts, frame->getId(), &Text::frameId) > 0) return;
    if (GrowsOnPage(m_document, *frame))
        m_texts.push_back({.frameId = frame->getId(), .beyond = BelowPage(*frame)});
    if (!IsTextOfSlide(m_document, *frame)) return;
    const Text& now = m_texts.emplace_back(frame->getId(), HeightOf(*frame), BeyondSlide(*frame),
                                           getWholeText(*frame).countCells());
    const int32_t scale = getTextScale(m_document, *frame);
    // A text that is already shown smaller has its present height as the standard. One in full
    // size may always use the height allowed for its kind of placeholder.
    const double full = scale != kWholeText ? now.height : std::max(now.height, MostHeightOf(*frame));
    const bool isUnbroken = frame->m_Fit.noWrap && !frame->m_Fit.autoWidth;
    // An existing entry stays, so a series of edits cannot shift the standard little by little.
    m_editor->m_FullTexts.try_emplace(frame->getId(), FullText{full, now.beyond, scale, isUnbroken});
}

bool FittedTexts::fitOnSlide(CFrame& frame, const Text& before) {
    // Relies on the entry that note() makes for each text of a slide.
    const FullText& full = m_editor->m_FullTexts.at(frame.getId());
    // What its file has beyond the slide already is not meant to be seen whole.
    if (full.beyond > 0 && frame.m_Fit.rule != Autofit::shrinkText) return false;
    ScaledText text(m_document, frame, full.scale);
    // What is beyond its place may stay there, but not get larger.
    const auto hasRoom = [&](int32_t scale) {
        // For a scale above the present one the earlier excess does not count. If a text was 300
        // beyond its slide and its file has 0, it may remain at 300 in its size, but grows only if
        // it then reaches 0.
        const Text past = scale > text.scale ? Text() : before;
        const double most =
            scale > full.scale ? full.height : std::max({full.height, past.height, MostHeightOf(frame)});
        return BeyondSlide(frame) <= std::max(full.beyond, past.beyond) &&
               (frame.m_Fit.rule != Autofit::shrinkText || HeightOf(frame) <= most);
    };
    // Either sign is enough: deleted letters need not lower the text, for instance if its number
    // of lines stays.
    const bool isShorter =
        HeightOf(frame) < before.height || getWholeText(frame).countCells() < before.letters;
    // A shorter text goes on even if it has room, because it may be able to grow again.
    if (!isShorter && hasRoom(text.scale)) return false;
    const bool wasUnbroken = frame.m_Fit.noWrap;
    if (wasUnbroken && !hasRoom(text.scale) && HasRoomForLines(m_document, frame))
        BreakLines(m_document, frame);
    // Lines that the standard has unbroken, and an earlier edit broke, are tried unbroken at the
    // standard scale. They are broken again if that has no room.
    if (isShorter && full.isUnbroken && !wasUnbroken) {
        SetWraps(m_document, frame, false);
        text.setScale(full.scale);
        if (!hasRoom(full.scale)) SetWraps(m_document, frame, true);
    }
    // Recorded after all attempts and only for a net change, since the record inverts the flag.
    if (frame.m_Fit.noWrap != wasUnbroken) RecordWraps(m_document, frame);
    // There was no room before, so breaking the lines has made it and the size can stay.
    if (!isShorter && hasRoom(text.scale)) return true;
    std::vector<int32_t> scales(std::begin(kTextScales), std::end(kTextScales));  // files have others, too
    // The list must run from large to small for this search. If it were 100, 90, 80, a file scale
    // of 85 would go between 90 and 80.
    scales.insert(std::ranges::lower_bound(scales, full.scale, std::greater()), full.scale);
    const int64_t beyond = BeyondSlide(frame);
    for (const int32_t scale : scales) {
        // Only a shorter text may grow; any other starts at its present scale.
        if (scale > text.scale && !isShorter) continue;
        text.setScale(scale);
        // As the scales descend, the first one with room is the largest.
        if (hasRoom(scale)) return text.isChanged() || frame.m_Fit.noWrap != wasUnbroken;
    }
    // What gets no nearer to its slide keeps its size.
    if (BeyondSlide(frame) >= beyond && frame.m_Fit.rule != Autofit::shrinkText) text.setScale(text.scale);
    return text.isChanged() || frame.m_Fit.noWrap != wasUnbroken;
}

bool FittedTexts::fit() {
    // Inner objects leave the work to the registered one, which fits once after all of their
    // changes.
    if (!m_editor || m_editor->m_pFittedTexts != this) return false;
    bool isChanged = false;
    for (const Text& before : m_texts) {
        // Null if the edit has deleted the frame.
        CFrame* frame = m_document.findFrameById(before.frameId);
        if (frame && IsTextOfSlide(m_document, *frame)) {
            isChanged |= fitOnSlide(*frame, before);
        } else if (frame && GrowsOnPage(m_document, *frame) && !movesBackOntoPage(*frame) &&
                   BelowPage(*frame) > before.beyond) {  // others move back by themselves (growing_box.h)
            // The top edge must not leave the page: a box 500 below it with its top at 300 moves
            // by 300 only, and one at the top stays.
            const int32_t way = std::min(BelowPage(*frame), frame->m_rcFrame.top);
            if (way <= 0) continue;
            MoveUp(m_document, *frame, way);
            isChanged = true;
        }
    }
    return isChanged;
}

}  // namespace kx
