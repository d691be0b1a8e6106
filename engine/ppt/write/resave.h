// Writes a slide of the original file, and its notes, again.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/ppt/save/slide_frames.h"
#include "engine/ppt/write/slides.h"

namespace kx::ppt {

class PptDrawingRewriter;

class SlideResaver {
public:
    // The page must be from the original file. If a slide is on several pages, all except one are copies, and
    // must be loaded.
    SlideResaver(CWpDocument& document, DocumentTables& tables, const PptSourceFile& source, CPage& page,
                 bool isCopy);

    const SlidePersistEntry& entry;
    const SlidePersistEntry* notesEntry = nullptr;
    bool isUnreadable = false;  // so that changes cannot be merged

    // Each returns the complete record, or nothing if the original one can be used unchanged.
    std::optional<Bytes> rewriteSlide(const SlideIds& ids);
    std::optional<Bytes> rewriteNotes(const SlideIds& ids);
    // Whether the slide has notes now, but the original notes page has no text placeholder.
    bool needsNewNotes() const;

    // After each of those: its texts are in its shapes, and no longer in the document's list.
    bool hasMovedOutline = false;

private:
    Bytes rewrite(const SlidePersistEntry& listed, PptDrawingRewriter& drawing, const SlideIds& ids);
    bool rewriteSlideAtom(CStream& out, const art::Record& atom, const SlideIds& ids,
                          bool hasOtherBackground) const;
    bool hasOtherShowInfo() const;

    CWpDocument& m_document;
    DocumentTables& m_tables;
    const PptSourceFile& m_source;
    CPage& m_page;
    bool m_isCopy;
    std::optional<SlideAsRead> m_asRead;  // for a slide that may have been edited
};

}  // namespace kx::ppt
