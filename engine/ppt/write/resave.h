// A slide of the source, and its notes, as they are written again.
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
    // The page comes from the source. Of a slide that is on several pages all but one are copies, and
    // those are read.
    SlideResaver(CWpDocument& document, DocumentTables& tables, const PptSourceFile& source, CPage& page,
                 bool isCopy);

    const SlidePersistEntry& entry;
    const SlidePersistEntry* notesEntry = nullptr;
    bool isUnreadable = false;  // so that nothing can be carried into it

    // Each gives the whole record, or nothing where that of the source holds as it is.
    std::optional<Bytes> rewriteSlide(const SlideIds& ids);
    std::optional<Bytes> rewriteNotes(const SlideIds& ids);
    // The notes page of the source has no place for text, which the slide has now.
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
    std::optional<SlideAsRead> m_asRead;  // of one that may be edited
};

}  // namespace kx::ppt
