// What comments are about (ECMA-376 17.13.4), in one text and its tables. The ranges may overlap, and go on
// over paragraphs.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/xml/element_handler.h"
#include "engine/xwp/model/text_char.h"

namespace kx {
class CHyperlink;
}

namespace kx::docx {

class DocxModel;

class CommentRanges {
public:
    // The marks for the start or the end of a range, and for the reference to a comment without one. None for
    // any other element.
    CTextCharArray read(DocxModel& model, const ElementEvent& event);
    // The last one that has begun and not ended. Null for none.
    const CHyperlink* innermost() const { return m_open.empty() ? nullptr : m_open.back().comment; }

private:
    void open(DocxModel& model, int32_t id, CTextCharArray& marks);
    void close(int32_t id, CTextCharArray& marks);

    struct Range {
        int32_t id;  // in the file
        const CHyperlink* comment;
    };
    std::vector<Range> m_open;
};

}  // namespace kx::docx
