// Rows on their way from one part of a table to another, and the anchors of the parts.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/xwp/tableflow/row_band.h"

namespace kx {

class CTable;
class CWpDocument;

// The rows of a part and of those behind it as one sequence of bands with whole cells. It takes from the
// later parts only what is asked for.
class BandSource {
public:
    BandSource(LayoutPass& pass, CTable& part);

    // The band behind a row of the part, or its first; without `first` at the end of the table. Its cells
    // are below those before it as they all stood at the beginning.
    BandExtent getBandAfter(CTableRow* row);

    // The rows from one on become the beginning of the next part. Answers the part that has those before,
    // which may be a new one.
    CTable& passOn(CTableRow& first);
    // Those that have given all their rows away.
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
