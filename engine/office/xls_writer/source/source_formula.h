// Formulas of the XLS file in records that a save takes over. Their tokens stay as they are, whatever they
// calculate: only the cells, sheets and names in them become those of today.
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

    // `tokens` are those of [MS-XLS] 2.5.198.104, and are changed in place. What names no sheet is on `own`.
    // Relative parts that are stored as distances count from `cell`; without one they stay. Throws
    // DamagedData.
    void bringUpToDate(std::span<uint8_t> tokens, const sheet::SourceSheet* own,
                       std::optional<sheet::SourceCells::KeptCell> cell = {}) const;

private:
    BiffReader& m_file;
    LinkWriter& m_links;
};

}  // namespace kx::xls
