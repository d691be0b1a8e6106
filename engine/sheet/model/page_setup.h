// The print settings of a sheet.
#pragma once

#include <cstdint>
#include <set>

#include "engine/common/text/ref_string.h"

namespace kx::sheet {

// The rows, or columns, with which a new page begins.
using BreakList = std::set<int32_t>;
// The first at or behind the index, or -1.
inline int32_t nextBreak(const BreakList& breaks, int32_t index) {
    auto found = breaks.lower_bound(index);
    return found == breaks.end() ? -1 : *found;
}

struct xlsPageSetup {
    static constexpr uint16_t kLetterPaper = 1;
    static constexpr uint16_t kA4Paper = 9;

    // What a file means that says nothing. New sheets have the other values here.
    static xlsPageSetup ofFile() { return {.printGridlines = false, .headerText = {}, .footerText = {}}; }

    bool printGridlines = true;
    bool printHeadings = false;
    bool printHeadingsForced = false;
    bool centerHorizontally = false;
    bool centerVertically = false;
    bool leftToRight = false;  // the order of pages
    bool landscape = false;
    bool noPrinterSettings = true;  // the paper was not set by a file
    bool blackAndWhite = false;
    bool fitToPage = false;
    bool autoPageStart = true;

    uint16_t paperSize = kLetterPaper;
    uint16_t scale = 100;
    uint16_t pageStart = 1;
    // In pages; 0 for as many as there are.
    uint16_t fitWidth = 1;
    uint16_t fitHeight = 1;
    uint16_t resolution = 0;
    uint16_t verticalResolution = 0;
    uint16_t copies = 1;

    RefString headerText = "&A";
    RefString footerText = "Page &P";

    // In inches.
    double leftMargin = 0.75;
    double rightMargin = 0.75;
    double topMargin = 1;
    double bottomMargin = 1;
    double headerMargin = 0.5;
    double footerMargin = 0.5;

    BreakList rowBreaks;
    BreakList columnBreaks;
};

}  // namespace kx::sheet
