/*
 * Keeps one paragraph start with its ordinal and counts from there to others nearby. note() stores
 * the pair, known() checks that it still marks a paragraph's start, and ordinalOf() and find()
 * walk from it in either direction.
 */
#include "engine/xwp/model/counted_paragraph.h"

#include "engine/xwp/model/line.h"

namespace kx {

static CountedParagraph* serving = nullptr;

// The first object alive serves; one created meanwhile is never returned by of().
CountedParagraph::CountedParagraph(CWpDocument& document) : m_document(document) {
    if (!serving) serving = this;
}

CountedParagraph::~CountedParagraph() {
    if (serving == this) serving = nullptr;
}

CountedParagraph* CountedParagraph::of(const CWpDocument& document) {
    return serving && &serving->m_document == &document ? serving : nullptr;
}

void CountedParagraph::note(CLine& first, int32_t ordinal) {
    m_place.set(&first, 0);
    m_first = &first;
    m_ordinal = ordinal;
}

CLine* CountedParagraph::known() const {
    // An edit may move the tracked place or join the paragraph to the one before, and then the
    // ordinal is not used.
    const bool isStart = m_first && m_place.line == m_first && m_place.index == 0;
    const CLine* previous = isStart ? m_place.line->getPrevLine() : nullptr;
    return isStart && (!previous || previous->m_bParaEnd) ? m_place.line : nullptr;
}

std::optional<int32_t> CountedParagraph::ordinalOf(const CLine& first) const {
    constexpr int kNearLines = 200;
    CLine* const start = known();
    int32_t ordinal = m_ordinal;
    int left = kNearLines;
    for (const CLine* line = start; line && left > 0; line = line->getNextLine(), --left) {
        if (line == &first) return ordinal;
        if (line->m_bParaEnd) ++ordinal;
    }
    ordinal = m_ordinal;
    left = kNearLines;
    for (const CLine* line = start ? start->getPrevLine() : nullptr; line && left > 0;
         line = line->getPrevLine(), --left) {
        // Going backwards, a paragraph's last line is met first, so the ordinal drops before the
        // comparison.
        if (line->m_bParaEnd) --ordinal;
        if (line == &first) return ordinal;
    }
    return {};
}

CLine* CountedParagraph::find(int32_t ordinal) const {
    CLine* line = known();
    // With 100 known, 40 is nearer to the start of the text (60 > 40), but 50 is walked to.
    if (!line || m_ordinal - ordinal > ordinal) return nullptr;
    int32_t left = m_ordinal - ordinal;
    for (; line && left < 0; line = line->getNextLine()) {
        if (line->m_bParaEnd) ++left;
    }
    // Backwards, it comes to the last line of the paragraph first.
    while (line && left > 0) {
        line = line->getPrevLine();
        if (line && line->m_bParaEnd) --left;
    }
    while (line && line->getPrevLine() && !line->getPrevLine()->m_bParaEnd) line = line->getPrevLine();
    return line;
}

}  // namespace kx
