#include "engine/xwp/edit/slide_text_fit.h"

#include <algorithm>
#include <cmath>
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
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

bool IsContent(const CWpDocument& document, const CFrame& frame) {
    using Type = PlaceholderType;
    constexpr Type kTypes[] = {Type::title, Type::centredTitle, Type::subtitle, Type::body, Type::object};
    return document.m_bSlides && !document.m_bMasterEditing && frame.m_pPage && frame.getLastLine() &&
           std::ranges::count(kTypes, static_cast<Type>(frame.m_nPlaceholderType)) > 0 &&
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
    int32_t height() const { return bottom - top; }

    int32_t top = 0, bottom = 0;
};

// Where there is another text above or below the frame, the room ends there, else with the slide.
bool HasRoom(CWpDocument& document, const CFrame& frame) {
    const Extent text(frame);
    const VxRect& own = frame.m_rcFrame;
    int32_t top = 0, bottom = frame.m_pPage->m_Size.height;
    for (const CFrame& other : frame.m_pPage->getDocFrameList(document)) {
        const VxRect& place = other.m_rcFrame;
        if (&other == &frame || other.m_pPage != frame.m_pPage || !IsContent(document, other) ||
            place.left >= own.right || place.right <= own.left)
            continue;
        if (place.center().y > own.bottom) bottom = std::min(bottom, std::max(place.top, own.bottom));
        if (place.center().y < own.top) top = std::max(top, std::min(place.bottom, own.top));
    }
    return own.top + text.bottom <= bottom && (text.top >= 0 || own.top + text.top >= top);
}

// In whole points. Small letters stay as they are.
uint16_t ScaledSize(uint16_t full, double scale) {
    constexpr int32_t kPoint = 20, kSmallest = 10 * kPoint;
    const int32_t smaller = static_cast<int32_t>(std::lround(full * scale)) / kPoint * kPoint;
    return static_cast<uint16_t>(std::min<int32_t>(full, std::max(smaller, kSmallest)));
}

// A part of the running step, so that undo gives back what goes with the sizes that it gives back.
void ReplaceFullSizes(CWpDocument& document, FullSizes sizes) {
    if (sizes == document.m_Editor->m_FullSizes) return;
    auto exchange = [sizes = std::move(sizes)](CWpDocument& edited) mutable {
        edited.m_Editor->m_FullSizes.swap(sizes);
        return true;
    };
    exchange(document);
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(UndoType::charFormat, MakeSwapRecord(std::move(exchange)));
}

// The sizes of a text's letters, and which they would have if there were room.
class LetterSizes {
public:
    LetterSizes(CWpDocument& document, const CFrame& frame)
        : m_document(document), m_frame(frame), m_full(document.m_Editor->m_FullSizes) {}

    // What is left of the full sizes; 1 for a text that has them.
    double scale() const {
        double largest = 0;
        const auto look = [&](const CCharAttr& attr, uint8_t level) {
            if (const uint16_t full = fullSize(level, attr.size); full != attr.size)
                largest = std::max(largest, 1.0 * attr.size / full);
        };
        forEachLetter([&](const CTextChar& letter, uint8_t level) { look(letter.getAttr(), level); });
        if (const CLine* typed = lineOfCaret()) look(m_document.m_Caret->m_TypingAttr, typed->m_nLevel);
        return largest > 0 ? largest : 1;
    }

    // What is typed next follows. False when nothing has changed.
    bool setScale(double scale) {
        FullSizes known = m_full;
        const auto scaled = [&](CCharAttr attr, uint8_t level) {
            for (uint16_t* size : {&attr.size, &attr.size2}) {
                const uint16_t full = fullSize(level, *size);
                *size = ScaledSize(full, scale);
                if (*size != full) known[{m_frame.getId(), level, *size}] = full;
            }
            return attr;
        };
        if (const CLine* typed = lineOfCaret())
            m_document.m_Caret->m_TypingAttr = scaled(m_document.m_Caret->m_TypingAttr, typed->m_nLevel);
        std::vector<int32_t> looks;
        bool isChanged = false;
        forEachLetter([&](const CTextChar& letter, uint8_t level) {
            looks.push_back(m_document.m_CharAttrPool.findOrAdd(scaled(letter.getAttr(), level)));
            isChanged |= looks.back() != letter.attrIndex;
        });
        ReplaceFullSizes(m_document, std::move(known));
        if (!isChanged) return false;
        const CRange text = getWholeText(m_frame);
        const FontSpacing spacing(m_document, text);
        recordCharFormats(m_document, text, false);
        forEachLetter(
            [look = looks.begin()](CTextChar& letter, uint8_t) mutable { letter.attrIndex = *look++; });
        spacing.follow(text);
        layOutEdit(m_document, text);
        return true;
    }

private:
    template <typename Action>
    void forEachLetter(Action action) const {
        for (const auto& [line, from, to] : getWholeText(m_frame).getLineParts())
            for (int32_t i = from; i < to; ++i) action(*line->getChar(i), line->m_nLevel);
    }

    const CLine* lineOfCaret() const {
        const CCaret& caret = *m_document.m_Caret;
        return caret.getFrame() == &m_frame ? caret.getLine() : nullptr;
    }

    uint16_t fullSize(uint8_t level, uint16_t size) const {
        const auto full = m_full.find({m_frame.getId(), level, size});
        return full == m_full.end() ? size : full->second;
    }

    CWpDocument& m_document;
    const CFrame& m_frame;
    const FullSizes& m_full;
};

// From this scale down to the first one above `least` with which the text fits into its frame.
bool FitText(LetterSizes& letters, const CFrame& frame, double scale, double least) {
    constexpr double kMost = 0.95, kLeast = 0.5;
    constexpr int kMostTries = 8;
    for (int tries = 0; tries < kMostTries && scale > least; ++tries) {
        if (!letters.setScale(scale) && tries > 0) return false;
        const int32_t height = Extent(frame).height();
        if (height <= frame.getHeight()) return true;
        // Smaller letters also make fewer lines.
        scale *= std::clamp(std::sqrt(1.0 * frame.getHeight() / height), kLeast, kMost);
    }
    return false;
}

}  // namespace

bool hasRoomForText(CWpDocument& document, const CFrame* frame) {
    return frame && IsContent(document, *frame) && HasRoom(document, *frame);
}

void keepTextOnSlide(CWpDocument& document, CFrame& frame) {
    if (!IsContent(document, frame)) return;
    LetterSizes letters(document, frame);
    const double before = letters.scale();
    if (before < 1 || !HasRoom(document, frame)) FitText(letters, frame, before, 0);
}

void growTextOnSlide(CWpDocument& document, const CFrame* frame) {
    if (!frame || !IsContent(document, *frame)) return;
    LetterSizes letters(document, *frame);
    const double before = letters.scale();
    if (before == 1) return;
    const double room = 1.0 * frame->getHeight() / std::max(Extent(*frame).height(), 1);
    if (!FitText(letters, *frame, std::min(before * room, 1.0), before)) letters.setScale(before);
}

void keepChosenSizes(CWpDocument& document, const CFrame* frame) {
    if (!frame) return;
    std::erase_if(document.m_Editor->m_FullSizes,
                  [&](const auto& letters) { return letters.first.frame == frame->getId(); });
}

}  // namespace kx
