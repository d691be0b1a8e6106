// Which sheet a reference in a formula means.
#pragma once

#include "engine/sheet/formula/formula_token.h"

namespace kx::sheet {

class xlsSheet;

// The one that it names. Null for several, and for those of a workbook that is not open.
xlsSheet* namedSheet(const TokenReference& reference);

// For a formula on `own`, which a reference need not name.
template <typename Sheet>
Sheet* referencedSheet(const TokenReference& reference, Sheet* own) {
    return reference.externSheet ? namedSheet(reference) : own;
}

}  // namespace kx::sheet
