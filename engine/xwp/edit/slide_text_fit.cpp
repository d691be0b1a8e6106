/*
 * Measures the text of shrinking frames on slides before and after a change, and chooses a text
 * scale from the difference. note() keeps the height and cell count from before the change, and
 * leaves with the editor the limits up to which the text may grow again. fit() measures once more
 * and calls Shrink or Grow, which try scales from large to small through ScaledText. Each trial
 * that alters letters lays them out at once, because HeightOf reads the placed lines.
 */
#include "engine/xwp/edit/slide_text_fit.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <optional>
#include <utility>

#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/font_spacing.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_info.h"
#include "engine/xwp/text/text_scale.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

bool ShrinksText(const CWpDocument& document, const CFrame& frame) {
    // HeightOf dereferences the first and last line, so this test must come before it.
    return document.m_bSlides && !document.m_bMasterEditing && frame.m_nAutofit == Autofit::shrinkText &&
           frame.getLastLine();
}

// With its insets, in heights of its frame.
double HeightOf(const CFrame& frame) {
    const CLine &first = *frame.getFirstLine(), &last = *frame.getLastLine();
    if (!first.isPlaced() || !last.isPlaced()) return 0;
    const FrameAxes axes(frame);
    const int32_t height =
        last.m_nBaseline + last.m_nDescent - first.getTop() + axes.insetBefore + axes.insetAfter;
    // Text of 120 with insets of 10 and 10 in a depth of 100 gives 1.4, which a title may have. A
    // depth of 0 counts as 1, to avoid a division by zero.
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

// The letters of a text, with the scale that they had first, and what is typed next there.
class ScaledText {
public:
    ScaledText(CWpDocument& document, const CFrame& frame) : m_document(document), m_frame(frame) {
        forEachLetter([&](const CTextChar& letter) { m_looks.push_back(letter.attrIndex); });
        scale = getTextScale(document, frame);
        if (const CCharAttr* typed = typedNext()) {
            m_typed = *typed;
            const CCharAttr* const letters[] = {typed};
            scale = std::min(scale, FindTextScale(letters));
        }
    }

    void setScale(int32_t wanted) {
        // Starts from the looks that were there first, not from the last trial, so that trials
        // don't add up. The first scale gives back exactly those looks.
        const auto scaled = [&](const CCharAttr& attr) {
            const bool isChosen = attr.ownSize == 0 && wanted > scale;
            return isChosen || wanted == scale ? attr : ShownInScale(WithOwnSize(attr, scale), wanted);
        };
        if (CCharAttr* typed = typedNext()) *typed = scaled(m_typed);
        std::vector<int32_t> looks;
        for (const int32_t look : m_looks)
            looks.push_back(m_document.m_CharAttrPool.findOrAdd(scaled(m_document.m_CharAttrPool.get(look))));
        // Nothing changes for the letters, so neither an undo record nor a layout is needed. The
        // typing format above is set regardless.
        if (looks == m_shown.value_or(m_looks)) return;
        const CRange text = getWholeText(m_frame);
        const FontSpacing spacing(m_document, text);
        // Only before the first change: later trials belong to the same record, and undo leads
        // back to the looks before all of them.
        if (!m_shown) recordCharFormats(m_document, text, false);
        // Relies on the letters being the same, in the same order, as when the constructor
        // collected them.
        forEachLetter([look = looks.begin()](CTextChar& letter) mutable { letter.attrIndex = *look++; });
        m_shown = std::move(looks);
        spacing.follow(text);
        layOutEdit(m_document, text);
    }

    int32_t scale = kWholeText;

private:
    template <typename Action>
    void forEachLetter(Action action) const {
        for (const auto& [line, from, to] : getWholeText(m_frame).getLineParts())
            for (int32_t i = from; i < to; ++i) action(*line->getChar(i));
    }

    CCharAttr* typedNext() const {
        CCaret& caret = *m_document.m_Caret;
        return caret.getFrame() == &m_frame ? &caret.m_TypingAttr : nullptr;
    }

    CWpDocument& m_document;
    const CFrame& m_frame;
    CCharAttr m_typed;
    std::vector<int32_t> m_looks;                 // as they were first
    std::optional<std::vector<int32_t>> m_shown;  // once that has changed
};

// If no scale is small enough, the text stays at the last one tried.
void Shrink(CWpDocument& document, const CFrame& frame, double most) {
    ScaledText text(document, frame);
    for (const int32_t scale : kTextScales) {
        if (scale >= text.scale) continue;
        text.setScale(scale);
        if (HeightOf(frame) <= most) return;
    }
}

// Files have other scales, too.
void Grow(CWpDocument& document, const CFrame& frame, const FullText& full) {
    ScaledText text(document, frame);
    std::vector<int32_t> scales(std::begin(kTextScales), std::end(kTextScales));
    // The list runs from large to small, and the search for the largest fitting scale needs that
    // order kept.
    scales.insert(std::ranges::lower_bound(scales, full.scale, std::greater()), full.scale);
    for (const int32_t scale : scales) {
        if (scale <= text.scale) break;
        text.setScale(scale);
        if (HeightOf(frame) <= full.height) return;
    }
    // No larger scale fitted, so the last trial is taken back.
    text.setScale(text.scale);
}

}  // namespace

void TextsOnSlide::note(const CFrame* frame) {
    // A frame noted twice keeps its first measurement, the one from before the whole change.
    if (!frame || !ShrinksText(m_document, *frame) ||
        std::ranges::count(m_texts, frame->getId(), &Text::frameId) > 0)
        return;
    const double height = HeightOf(*frame);
    m_texts.push_back({frame->getId(), height, getWholeText(*frame).countCells()});
    const int32_t scale = getTextScale(m_document, *frame);
    const double full = scale != kWholeText ? height : std::max(height, MostHeightOf(*frame));
    // An existing entry stays, so later edits of a text that is already smaller don't lower its
    // limits. fit() relies on the entry, since at() throws without one.
    m_document.m_Editor->m_FullTexts.try_emplace(frame->getId(), FullText{full, scale});
}

void TextsOnSlide::fit() const {
    for (const auto& [id, before, letters] : m_texts) {
        // Looked up by id, as the change may have removed the frame.
        const CFrame* frame = m_document.findFrameById(id);
        if (!frame || !ShrinksText(m_document, *frame)) continue;
        // A title noted at 1.2 may reach 1.5 before it shrinks, while one noted at 1.8 may stay at
        // 1.8.
        const double now = HeightOf(*frame), most = std::max(before, MostHeightOf(*frame));
        // Fewer cells lead to Grow even at an equal height: deleting within a line can make room
        // for a larger scale without removing the line.
        if (now > most)
            Shrink(m_document, *frame, most);
        else if (now < before || getWholeText(*frame).countCells() < letters)
            Grow(m_document, *frame, m_document.m_Editor->m_FullTexts.at(id));
    }
}

}  // namespace kx
