// The main text of a document as files with sections have it, and the notes that it refers to.
//
// Documents that were read from such a file bring their sections. In any other, a section begins with each
// page whose paper, margins, columns, header or footer differ from those of the page before.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/model/section_break.h"

namespace kx {

class CWpDocument;

struct ExportSection {
    // Always with furniture, whose frames are the document's. Its kind tells how the section begins: the page
    // or column break that the mark before it has is the layout's, and not to be written.
    CSectionBreak format;
    std::vector<Paragraph> paragraphs;
};

using NotesByNumber = std::map<int32_t, std::vector<Paragraph>>;  // by the code of their reference

struct DocumentText {
    std::vector<ExportSection> sections;  // one at least
    NotesByNumber footnotes;
    NotesByNumber endnotes;
    // The frames that lie on a page and hang in no text, by the first line of a paragraph on or before it.
    std::multimap<const CLine*, CFrame*> looseFrames;
};

// It holds until the document is changed or laid out again.
DocumentText CollectDocumentText(CWpDocument& document);

}  // namespace kx
