// The DocumentContainer of a file that is written: that of the source, or the least that a file needs, with
// the slides of now and what they have added to its tables.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <vector>

#include "engine/ppt/write/document_tables.h"
#include "engine/ppt/write/record_builder.h"
#include "engine/xwp/model/page_setup.h"

namespace kx::ppt {

// Each is the body of a SlideListWithTextContainer.
struct SlideLists {
    std::optional<Bytes> masters;  // none: those of the source
    Bytes slides;
    Bytes notes;
    uint32_t newNotesMaster = 0;  // its persist id, 0 for none
    uint32_t mostCopies = 1;      // of one slide of the source
    std::set<uint32_t> slideIds;
    std::optional<CPageSize> newSize;  // of the slides, where it is no longer the source's
};

void AppendSlidePersistAtom(Bytes& list, uint32_t persistId, uint32_t slideId);

// The body of one without slides, fonts and pictures.
Bytes EmptyDocument(const CPageSize& slideSize, int32_t firstSlideNumber);
// The whole record, from the body of the old one.
Bytes copyDocumentContainer(ByteReader source, const SlideLists& lists, const DocumentTables& tables);

}  // namespace kx::ppt
