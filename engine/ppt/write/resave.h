// A slide of the source, and its notes, as they are written again.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/ppt/write/slides.h"

namespace kx::ppt {

class SlideFilter;

class SlideResaver {
public:
    // The page is read, and comes from the source. Of a slide that stands on several pages, all but one are
    // copies.
    SlideResaver(CWpDocument& document, DocumentTables& tables, const DocumentRecords& source, CPage& page,
                 bool isCopy);
    ~SlideResaver();

    const SlideEntry& entry;
    const SlideEntry* notesEntry = nullptr;
    bool isUnreadable = false;  // so that nothing can be carried into it

    // Each gives the whole record, or nothing where that of the source holds as it is.
    std::optional<Bytes> rewriteSlide(const SlideIds& ids);
    std::optional<Bytes> rewriteNotes(const SlideIds& ids);
    // The notes page of the source has no place for text, which the slide has now.
    bool needsNewNotes() const;

    // After each of those: its texts are in its shapes, and no longer in the document's list.
    bool hasMovedOutline = false;

private:
    void readAgain();
    Bytes rewrite(const SlideEntry& listed, std::vector<CFrame*> asRead, std::vector<CFrame*> edited,
                  const SlideIds& ids);

    CWpDocument& m_document;
    DocumentTables& m_tables;
    const DocumentRecords& m_source;
    CPage& m_page;
    bool m_isCopy;
    bool m_mayBeEdited = false;
    uint32_t m_notesId = 0;
    std::vector<std::unique_ptr<CFrame>> m_asRead;
    std::unique_ptr<CFrame> m_notesAsRead;
    std::vector<int32_t> m_fieldIds;
};

}  // namespace kx::ppt
