// Moves rows from one part of a table to another, and creates and removes parts with their anchors.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/xwp/tableflow/row_band.h"

namespace kx {

class CTable;
class CWpDocument;

// The rows of a part and of the later ones as one sequence of bands with undivided cells. Rows are only taken
// from the later parts on demand.
class BandSource {
public:
    BandSource(LayoutPass& pass, CTable& part);

    // The band after a row of the part, or its first one; `first` is null at the end of the table. Its cells
    // are placed below the previous ones as at the beginning.
    BandExtent getBandAfter(CTableRow* row);

    // Moves the rows from this one on to the beginning of the next part. Returns the part with the rows
    // before it, which may be a new one.
    CTable& passOn(CTableRow& first);
    // Removes the parts after this one that have no rows left.
    void removeEmptyParts(CTable& part);

private:
    CTableRow* pullBand();
    void joinPieces(BandExtent& band);
    CTable& addPart(bool inFront);

    LayoutPass& m_pass;
    CWpDocument& m_document;
    CTable& m_part;
    CTable* m_lender;  // the part that rows come from
    int32_t m_left;
    int32_t m_bottom = 0;  // of the last band
};

}  // namespace kx
