// Remembers the number of the paragraph that was counted last, so that a long row of edits one after the other need not
// count the whole text for each of them.
//
// It serves CDocPosition while it exists, for the text in the document's body. Whoever removes or adds paragraphs meanwhile
// calls forget().
#pragma once

#include <cstdint>
#include <optional>

#include "engine/xwp/model/tracked_place.h"

namespace kx {

class CountedParagraph {
public:
    explicit CountedParagraph(CWpDocument& document);
    ~CountedParagraph();
    CountedParagraph(const CountedParagraph&) = delete;
    CountedParagraph& operator=(const CountedParagraph&) = delete;

    // The one that serves this document now, or null.
    static CountedParagraph* of(const CWpDocument& document);

    // Both take the first line of a paragraph.
    void note(CLine& first, int32_t ordinal);
    std::optional<int32_t> ordinalOf(const CLine& first) const;  // nothing when it is not near
    // The first line of that paragraph, or null when counting from the start of the text is as good.
    CLine* find(int32_t ordinal) const;
    void forget() { m_first = nullptr; }

private:
    CLine* known() const;

    const CWpDocument& m_document;
    TrackedPlace m_place;
    const CLine* m_first = nullptr;  // to tell when the place is no longer the paragraph's start
    int32_t m_ordinal = 0;
};

}  // namespace kx
