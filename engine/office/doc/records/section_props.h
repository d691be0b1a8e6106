// The pages of a section ([MS-DOC] 2.6.4). The defaults are those of a Letter page. Lengths are twips.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/office/doc/records/borders.h"
#include "engine/office/doc/records/modifiers.h"

namespace kx::doc {

// The stories in the part for headers ([MS-DOC] 2.8.22 Plcfhdd): the separators of notes, then these for each
// section.
constexpr size_t kSeparatorStoryCount = 6;
enum HeaderStory : uint8_t {
    kEvenHeader,
    kOddHeader,
    kEvenFooter,
    kOddFooter,
    kFirstHeader,
    kFirstFooter,
    kHeaderStoryCount
};

struct Sep {
    enum BreakCode : uint8_t { bkcContinuous, bkcNewColumn, bkcNewPage, bkcEvenPage, bkcOddPage };
    static constexpr size_t kMostColumns = 44;

    struct Column {
        int32_t width = 0;
        int32_t spacing = 0;
        friend bool operator==(const Column&, const Column&) = default;
    };

    int32_t bkc = bkcNewPage;
    int32_t xaPage = 12240;
    int32_t yaPage = 15840;
    int32_t dmPaperReq = 0;
    static constexpr int32_t dmOrientPortrait = 1, dmOrientLandscape = 2;
    int32_t dmOrientPage = dmOrientPortrait;
    int32_t dxaLeft = 1800;
    int32_t dxaRight = 1800;
    int32_t dyaTop = 1440;
    int32_t dyaBottom = 1440;
    int32_t dzaGutter = 0;
    int32_t dyaHdrTop = 720;
    int32_t dyaHdrBottom = 720;
    int32_t fTitlePage = 0;
    int32_t vjc = 0;  // the vertical alignment of its text
    int32_t fBiDi = 0;
    static constexpr int32_t msotxflTtoBA = 1, msotxflTtoBN = 3, msotxflVertN = 5;  // the vertical flows
    int32_t textFlow = 0;

    int32_t ccolM1 = 0;  // the number of columns minus one
    int32_t dxaColumns = 720;
    int32_t fEvenlySpaced = 1;
    std::vector<Column> columns;  // if they are not
    int32_t fLBetween = 0;        // lines between them

    int32_t clm = 0;  // the kind of its grid, 0 for none
    int32_t dyaLinePitch = 0;
    int32_t nfcPgn = 0;
    int32_t fPgnRestart = 0;
    int32_t pgnStart = 1;
    int32_t rncFtn = 0;  // NoteRestart
    std::array<BorderRecord, kSideCount> pageBorders;
    // The lowest three bits tell which pages have the borders, the highest three what these are measured
    // from: 0 for the text.
    static constexpr int32_t pgbApplyToBits = 0x07, pgbOffsetFromBits = 0xE0, pgbFromEdge = 0x20;
    int32_t pgbProp = 0;

    friend bool operator==(const Sep&, const Sep&) = default;
};

// Ignores unknown modifiers.
void applySectionGrpprl(Sep& sep, Grpprl grpprl);
void encodeSectionProps(const Sep& sep, PropertyBuffer& out);

}  // namespace kx::doc
