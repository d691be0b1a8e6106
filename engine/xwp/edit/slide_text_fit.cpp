#include "engine/xwp/edit/slide_text_fit.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/font_spacing.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/model/slide_info.h"
#include "engine/xwp/text/text_scale.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

bool IsPlaceholderText(const CFrame& frame) {
    using Type = PlaceholderType;
    constexpr Type kTypes[] = {Type::title, Type::centredTitle, Type::subtitle, Type::body, Type::object};
    return std::ranges::count(kTypes, static_cast<Type>(frame.m_nPlaceholderType)) > 0;
}

// Whether its text gets smaller when it has no room: that of placeholders, and of boxes that say so.
bool MayShrink(const CWpDocument& document, const CFrame& frame) {
    return document.m_bSlides && !document.m_bMasterEditing && frame.m_pPage && frame.getLastLine() &&
           (IsPlaceholderText(frame) || frame.m_nAutofit == Autofit::shrinkText) &&
           frame.m_nAutofit != Autofit::growFrame && !frame.m_bVerticalText && frame.getRotation() == 0;
}

// Below the top of the frame. Text in the middle of its frame leaves that on both sides.
struct Extent {
    explicit Extent(const CFrame& frame) {
        const CLine &first = *frame.getFirstLine(), &last = *frame.getLastLine();
        if (!first.isPlaced() || !last.isPlaced()) return;
        top = std::min(first.getTop(), 0);
        bottom = last.m_nBaseline + last.m_nDescent;
    }

    int32_t top = 0, bottom = 0;
};

// With its insets, wherever it stands in its frame: as files of slides are measured when they are read.
int32_t HeightOf(const CFrame& frame) {
    const CLine &first = *frame.getFirstLine(), &last = *frame.getLastLine();
    if (!first.isPlaced() || !last.isPlaced()) return 0;
    const FrameInsets& inset = frame.m_rcTextInset;
    return last.m_nBaseline + last.m_nDescent - first.getTop() + inset.top + inset.bottom;
}

// Where there is another text above or below the frame, the room ends there, else with the slide.
bool HasRoom(CWpDocument& document, const CFrame& frame) {
    const Extent text(frame);
    const VxRect& own = frame.m_rcFrame;
    int32_t top = 0, bottom = frame.m_pPage->m_Size.height;
    for (const CFrame& other : frame.m_pPage->getDocFrameList(document)) {
        const VxRect& place = other.m_rcFrame;
        if (&other == &frame || other.m_pPage != frame.m_pPage || !MayShrink(document, other) ||
            !IsPlaceholderText(other) || place.left >= own.right || place.right <= own.left)
            continue;
        if (place.center().y > own.bottom) bottom = std::min(bottom, std::max(place.top, own.bottom));
        if (place.center().y < own.top) top = std::max(top, std::min(place.bottom, own.top));
    }
    return own.top + text.bottom <= bottom && (text.top >= 0 || own.top + text.top >= top);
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
        const auto scaled = [&](const CCharAttr& attr) {
            const bool isChosen = attr.ownSize == 0 && wanted > scale;
            return isChosen || wanted == scale ? attr : ShownInScale(WithOwnSize(attr, scale), wanted);
        };
        if (CCharAttr* typed = typedNext()) *typed = scaled(m_typed);
        std::vector<int32_t> looks;
        for (const int32_t look : m_looks)
            looks.push_back(m_document.m_CharAttrPool.findOrAdd(scaled(m_document.m_CharAttrPool.get(look))));
        if (looks == m_shown.value_or(m_looks)) return;
        const CRange text = getWholeText(m_frame);
        const FontSpacing spacing(m_document, text);
        if (!m_shown) recordCharFormats(m_document, text, false);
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

TextAsFound MeasureText(const CWpDocument& document, const CFrame& frame) {
    TextAsFound text{.frameSize = SizeOf(frame.m_rcFrame), .scale = getTextScale(document, frame)};
    for (const CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) {
        for (const CTextChar& letter : line->m_Chars) {
            if (IsListLabelChar(letter)) continue;
            const int32_t size = WithOwnSize(document.getCharAttr(letter)).size;
            text.amount += size;
            text.largest = std::max(text.largest, size);
        }
    }
    return text;
}

// A file knows better how large its text may be than our measures of other fonts. What is no less than it had
// is not shown larger, and what is no more, not smaller.
struct ScaleLimits {
    ScaleLimits(const CWpDocument& document, const CFrame& frame) {
        const auto known = document.m_Editor->m_TextsAsFound.find(frame.getId());
        if (known == document.m_Editor->m_TextsAsFound.end()) return;
        const TextAsFound &found = known->second, now = MeasureText(document, frame);
        if (now.frameSize != found.frameSize || now.largest > found.largest) return;
        if (now.amount >= found.amount) most = found.scale;
        if (now.amount <= found.amount) least = found.scale;
    }

    int32_t least = 0;
    int32_t most = kWholeText;
};

}  // namespace

void noteTextOnSlide(CWpDocument& document, const CFrame* frame) {
    if (!frame || !MayShrink(document, *frame)) return;
    const auto [text, isNew] = document.m_Editor->m_TextsAsFound.try_emplace(frame->getId());
    if (isNew || text->second.frameSize != SizeOf(frame->m_rcFrame))
        text->second = MeasureText(document, *frame);
}

TextRoom getTextRoom(CWpDocument& document, const CFrame* frame) {
    if (!frame || !MayShrink(document, *frame)) return TextRoom::none;
    const bool mustFitFrame =
        frame->m_nAutofit == Autofit::shrinkText || getTextScale(document, *frame) != kWholeText;
    if (mustFitFrame && HeightOf(*frame) <= frame->getHeight() * kTextFitTolerance) return TextRoom::enough;
    return !HasRoom(document, *frame) ? TextRoom::none : mustFitFrame ? TextRoom::onSlide : TextRoom::enough;
}

void keepTextOnSlide(CWpDocument& document, CFrame& frame, TextRoom before) {
    if (!MayShrink(document, frame)) return;
    const ScaleLimits limits(document, frame);
    ScaledText text(document, frame);
    const int32_t start = std::min(text.scale, limits.most);
    text.setScale(start);
    if (start <= limits.least || getTextRoom(document, &frame) >= before) return;
    for (const int32_t scale : kTextScales) {
        if (scale >= start) continue;
        text.setScale(scale);
        if (getTextRoom(document, &frame) == TextRoom::enough) return;
    }
}

void growTextOnSlide(CWpDocument& document, const CFrame* frame) {
    if (!frame || !MayShrink(document, *frame)) return;
    const ScaleLimits limits(document, *frame);
    ScaledText text(document, *frame);
    const int32_t least = std::max(text.scale, limits.least);
    for (const int32_t step : kTextScales) {
        const int32_t scale = std::min(step, limits.most);
        if (scale <= least) break;
        text.setScale(scale);
        if (getTextRoom(document, frame) == TextRoom::enough) return;
    }
    text.setScale(least);
}

void TextsOnSlide::note(const CFrame* frame) {
    if (!frame || !m_document.m_Editor || !MayShrink(m_document, *frame) ||
        std::ranges::count(m_texts, frame->getId(), &Text::frameId) > 0)
        return;
    noteTextOnSlide(m_document, frame);
    m_texts.push_back({frame->getId(), HeightOf(*frame), MeasureText(m_document, *frame).amount,
                       getTextRoom(m_document, frame)});
}

void TextsOnSlide::fitAgain() const {
    for (const auto& [id, height, sizes, room] : m_texts) {
        CFrame* frame = m_document.findFrameById(id);
        const int32_t now = frame ? HeightOf(*frame) : height;
        const bool hasOtherFrame = frame && m_change == Change::frames;
        if (now == height && !hasOtherFrame) continue;
        if (m_change == Change::letters && MeasureText(m_document, *frame).amount != sizes) continue;
        // What its file knew was for other fonts and paragraphs.
        if (m_change != Change::words) m_document.m_Editor->m_TextsAsFound.erase(id);
        if (hasOtherFrame ? getTextRoom(m_document, frame) < room : now > height)
            keepTextOnSlide(m_document, *frame, room);
        else
            growTextOnSlide(m_document, frame);
    }
}

}  // namespace kx
