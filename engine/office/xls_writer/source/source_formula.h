// Updates formulas in records that are copied from the original XLS file. Their tokens are kept, even with
// unsupported functions; only the references to cells, sheets and names are changed.
#pragma once

#include <optional>
#include <span>

#include "engine/sheet/model/source_cells.h"

namespace kx::xls {

class BiffReader;
class LinkWriter;

class SourceFormulas {
public:
    SourceFormulas(BiffReader& file, LinkWriter& links) : m_file(file), m_links(links) {}

    // `tokens` are those of [MS-XLS] 2.5.198.104, and are changed in place. References without a sheet are on
    // `own`. Relative parts stored as distances are relative to `cell`; without one they are not changed.
    // Throws DamagedData.
    void bringUpToDate(std::span<uint8_t> tokens, const sheet::SourceSheet* own,
                       std::optional<sheet::SourceCells::KeptCell> cell = {}) const {
        bringUpToDate(tokens, own, cell, own ? own->sheet : nullptr);
    }
    // The same for a formula that is on another sheet now.
    void bringUpToDate(std::span<uint8_t> tokens, const sheet::SourceSheet* own,
                       std::optional<sheet::SourceCells::KeptCell> cell, const sheet::xlsSheet* target) const;

private:
    BiffReader& m_file;
    LinkWriter& m_links;
};

}  // namespace kx::xls
