// The links of a sheet, each on a range of cells or on a drawing object.
#pragma once

#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

struct xlsHyperlink {
    // The numbers are part of the interface to the app.
    enum Kind : uint8_t {
        kUnknown = 0,
        kFilePath = 1,
        kWebAddress = 3,
        kNetworkPath = 7,   // also a file URL, without its "file:///"
        kMailAddress = 15,  // with its "mailto:"
        kLocationOnly = 32,
    };

    xlsCellRange range = xlsCellRange::unset();
    Kind kind = kUnknown;
    RefString address;
    RefString location;  // within the target, or this workbook
    RefString tooltip;

    // For a location in this workbook, which is a reference such as "Sheet2!B3", or a name.
    template <typename Rewrite>
    void rewriteLocation(const Rewrite& rewrite) {
        if (address.isEmpty()) location = rewrite(location.view());
    }

    friend bool operator==(const xlsHyperlink&, const xlsHyperlink&) = default;
};

}  // namespace kx::sheet
