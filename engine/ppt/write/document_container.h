// Writes the DocumentContainer: that of the original file, or a minimal one, with the present slides and
// their additions to its tables.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "engine/ppt/write/document_tables.h"
#include "engine/ppt/write/record_builder.h"
#include "engine/xwp/model/page_setup.h"

namespace kx::ppt {

// Each is the body of a SlideListWithTextContainer.
struct SlideLists {
    std::optional<Bytes> masters;  // if missing, those of the original file
    Bytes slides;
    Bytes notes;
    uint32_t newNotesMaster = 0;  // the persist id; 0 for none
    uint32_t mostCopies = 1;      // of one slide in the original file
    std::set<uint32_t> slideIds;
    // Of the slides, by their numbers in the original file, as links name them.
    std::map<int32_t, std::u16string> places;
    std::optional<CPageSize> newSize;  // of the slides, if it has changed
};

void AppendSlidePersistAtom(Bytes& list, uint32_t persistId, uint32_t slideId);

// The body of a minimal container without slides, fonts and pictures.
Bytes EmptyDocument(const CPageSize& slideSize, int32_t firstSlideNumber);
// The complete record, based on the body of the original one.
Bytes copyDocumentContainer(ByteReader source, const SlideLists& lists, const DocumentTables& tables);

}  // namespace kx::ppt
