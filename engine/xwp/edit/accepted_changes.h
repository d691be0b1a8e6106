// Texts for documents and files that know no tracked changes: what is left when these are accepted. Where the
// end of a paragraph is deleted, its text begins the next one. Lists are counted without what is gone.
#pragma once

#include <span>
#include <vector>

#include "engine/xwp/edit/text_fragment.h"

namespace kx {

class CWpDocument;

// For text that goes into another document: hidden text stays behind, too. Also in the notes and frames of
// the text. `firstHead` is that of the paragraph in which it begins. All attributes are those of the
// document.
void acceptChanges(CWpDocument& document, ParagraphHead& firstHead, TextFragment& text);

// While one of these exists, the document has only that text. It must be neither edited nor laid out
// meanwhile.
class ChangesAccepted {
public:
    explicit ChangesAccepted(CWpDocument& document);
    ~ChangesAccepted();
    ChangesAccepted(const ChangesAccepted&) = delete;
    ChangesAccepted& operator=(const ChangesAccepted&) = delete;

private:
    struct Content {
        CLine* line;
        CTextCharArray chars;
        int32_t number;  // CLine::m_nOutlineOrder
        bool hasPositions = false;
    };

    void addText(std::span<CLine* const> lines);
    void countItems(std::span<CLine* const> lines);
    void exchange(Content& content);

    CWpDocument& m_document;
    std::vector<Content> m_contents;  // what the lines had, or will have
};

}  // namespace kx
