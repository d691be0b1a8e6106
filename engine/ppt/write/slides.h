// Writes new slides, masters and notes pages as complete records.
#pragma once

#include <cstdint>

#include "engine/ppt/read/slide_context.h"
#include "engine/ppt/write/shapes.h"

namespace kx::ppt {

// The ids to which a slide's records refer.
struct SlideIds {
    uint32_t slide = 0;
    uint32_t master = 0;
    uint32_t notes = 0;  // 0 for none
};

class PageWriter {
public:
    PageWriter(CWpDocument& document, DocumentTables& tables) : m_document(document), m_tables(tables) {}

    Bytes writeSlideContainer(const CPage& page, const SlideIds& ids, const ColorScheme& scheme);
    Bytes writeNotesContainer(CFrame& notes, uint32_t slideId);
    // With what the page shows, and the one under it; `page` may be null.
    Bytes writeMainMasterContainer(const CPage* page, const ColorScheme& scheme);
    Bytes writeNotesMaster();

private:
    ShapeWriter newDrawing() { return {m_document, m_tables, m_tables.newDrawingId()}; }

    CWpDocument& m_document;
    DocumentTables& m_tables;
};

}  // namespace kx::ppt
