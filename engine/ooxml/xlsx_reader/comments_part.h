// The comments part of a sheet (ECMA-376 18.7).
#pragma once

#include "engine/common/xml/element_handler.h"
#include "engine/sheet/model/comments.h"

namespace kx::xlsx {

class CellCommentReader : public ElementHandler {
public:
    explicit CellCommentReader(sheet::CellCommentList& list) : m_comments(list.comments) {}

    // Slanted, underlined or struck through text, which the list does not tell from plain text.
    bool hasOtherLooks() const { return m_hasOtherLooks; }

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    std::vector<sheet::CellCommentRecord>& m_comments;
    std::vector<RefString> m_authors;
    sheet::CellCommentRun m_run;
    bool m_hasOtherLooks = false;
};

}  // namespace kx::xlsx
