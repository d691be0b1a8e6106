#include "engine/ooxml/writer/docx/drawing_stack.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/office/word/file_marks.h"
#include "engine/ooxml/vml/style.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/frame_list.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"

namespace kx::docx_writer {
namespace {

constexpr int64_t kStep = 1024;  // as Word numbers them
constexpr int32_t kBehindText = vml::Style::kBehindText;

}  // namespace

DrawingStack::DrawingStack(const CFrameList& frames, const word::FileMarks* ofFile) : m_ofFile(ofFile) {
    // Headers and footers are behind the text with all their drawings, which are numbered like those in
    // front.
    enum Side { ofHeaders, behindText, inFront };
    const auto sideOf = [this](const CFrame& frame) {
        return !isBehindText(frame) ? inFront : frame.m_nZOrderKey < 0 ? behindText : ofHeaders;
    };
    for (const Side side : {ofHeaders, behindText, inFront}) {
        std::vector<const CFrame*> drawings;
        for (const CFrame& frame : frames)
            if (sideOf(frame) == side && !frame.isInline() && !frame.getTable()) drawings.push_back(&frame);
        stack(drawings);
    }
    for (const auto& [frame, height] : m_heights)
        if (!isBehindText(*frame)) m_highest = std::max(m_highest, height);
    for (const CFrame* frame : m_moved) noteParagraphs(*frame);
}

int32_t DrawingStack::heightOf(const CFrame& frame) const {
    const auto found = m_heights.find(&frame);
    if (found != m_heights.end()) return found->second;
    return isBehindText(frame) ? 0 : static_cast<int32_t>(std::min<int64_t>(m_highest + kStep, INT32_MAX));
}

int32_t DrawingStack::zIndexOf(const CFrame& frame) const {
    return heightOf(frame) - (isBehindText(frame) ? kBehindText : 0);
}

// A file may say so of a drawing that text flows around.
bool DrawingStack::isBehindText(const CFrame& frame) const {
    const bool isWrapped = frame.m_nWrapMode != WrapMode::none;
    return frame.m_bBehindText || (isWrapped && heightInFile(frame) && frame.m_nZOrderKey < 0);
}

std::optional<int64_t> DrawingStack::heightInFile(const CFrame& frame) const {
    const int64_t key = frame.m_nZOrderKey;
    if (!m_ofFile || key == CFrameList::kTop || m_ofFile->isCopy(frame)) return std::nullopt;
    return key < 0 ? key + kBehindText : key;
}

// Drawings in headers and footers have no order.
bool DrawingStack::isBeforeInText(const CFrame& frame, const CFrame& other) {
    CWpDocument* document = frame.getOwnerDocument();
    for (CLine* line = m_placesInText.empty() && document ? getFirstLine(*document) : nullptr; line;
         line = line->getNextLine()) {
        for (int32_t i = 0; mayHoldAnchors(*line) && i < line->getCharCount(); ++i) {
            const CFrame* anchored = line->getChar(i)->getAnchoredFrame(document);
            if (!anchored) continue;
            m_placesInText.emplace(anchored, m_placesInText.size());
            for (const CFrame* held : anchored->getHeldFrames(*document))
                m_placesInText.emplace(held, m_placesInText.size());
        }
    }
    const auto own = m_placesInText.find(&frame), others = m_placesInText.find(&other);
    return own != m_placesInText.end() && others != m_placesInText.end() && own->second < others->second;
}

// Numbers the drawings from the lowest to the highest. A drawing whose number is too low for its place gets a
// new one, and so do those above it when no number is left between.
void DrawingStack::stack(std::span<const CFrame* const> frames) {
    std::vector<const CFrame*> waiting;
    const CFrame* lower = nullptr;
    std::optional<int64_t> below;  // its number
    const auto placeWaiting = [&](std::optional<int64_t> above) {
        const int64_t count = std::ssize(waiting);
        const int64_t lowest =
            !above ? kFirstHeight - kStep : std::max<int64_t>(*above - kStep * (count + 1), -1);
        const int64_t start = below.value_or(lowest);
        const int64_t step = std::min(kStep, (above.value_or(INT32_MAX) - start) / (count + 1));
        for (int64_t i = 0; i < count; ++i)
            m_heights[waiting[i]] = static_cast<int32_t>(start + step * (i + 1));
        waiting.clear();
    };
    for (const CFrame* frame : frames) {
        const std::optional<int64_t> own = heightInFile(*frame);
        const int64_t room = own ? *own - below.value_or(-1) : 0;
        // Drawings with the same number lie in the order of the text. A pasted copy may be in none.
        const bool isNext = below && own == below && waiting.empty() && frame->m_pAnchorLine &&
                            lower->m_pAnchorLine && !isBeforeInText(*frame, *lower);
        if (room <= std::ssize(waiting) && !isNext) {
            waiting.push_back(frame);
            if (own || (m_ofFile && m_ofFile->isCopy(*frame))) m_moved.insert(frame);
            continue;
        }
        placeWaiting(own);
        m_heights[frame] = static_cast<int32_t>(*own);
        lower = frame;
        below = own;
    }
    placeWaiting(std::nullopt);
}

void DrawingStack::noteParagraphs(const CFrame& frame) {
    const CFrame* hanging = &frame;
    while (hanging && hanging->m_pAnchorLine) {
        if (!m_paragraphs.insert(hanging->m_pAnchorLine->getParaFirstLine()).second) return;
        hanging = hanging->m_pAnchorLine->getFrame();
        if (hanging && hanging->m_pCell) hanging = hanging->m_pCell->getTableFrame();
    }
}

}  // namespace kx::docx_writer
