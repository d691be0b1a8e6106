// The main text of a document, divided into sections, and its notes.
//
// Documents that were read from a file with sections keep these. In others, a section begins with each page
// whose paper, margins, columns, header or footer differ from those of the previous page.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/section_break.h"

namespace kx {

class CPage;
class CWpDocument;

struct ExportSection {
    // Always with `furniture`, whose frames are those of the document. `kind` defines how the section begins:
    // the page or column break in the mark before it is only for the layout, and must not be written.
    CSectionBreak format;
    std::vector<Paragraph> paragraphs;
};

using NotesByNumber = std::map<int32_t, std::vector<Paragraph>>;  // by the code of their reference

using PageLayers = std::vector<std::unique_ptr<CFrame>>;

struct DocumentText {
    std::vector<ExportSection> sections;  // one at least
    NotesByNumber footnotes;
    NotesByNumber endnotes;
    // The frames on a page without an anchor, by the first line of a paragraph on this or an earlier page.
    // From the bottom up, with the layers below and above the whole page.
    std::multimap<const CLine*, CFrame*> looseFrames;
    PageLayers pageLayers;  // floating copies, since other formats have none
};

// The format of a page in a document that is not divided into sections, without header and footer.
CSectionBreak getSectionLike(const CPage& page);

// The result is valid until the document is changed or laid out again.
DocumentText CollectDocumentText(CWpDocument& document);

}  // namespace kx
