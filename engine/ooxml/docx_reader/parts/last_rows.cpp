/*
 * Finds the last row of each table in a part by the position of its tag, leaving out rows marked
 * as deleted. The first question about a part runs a RowScan over all of it; the set it finds is
 * stored under the part's name and answers the later ones.
 */
#include "engine/ooxml/docx_reader/parts/last_rows.h"

#include <optional>
#include <utility>
#include <vector>

#include "engine/common/task/task.h"
#include "engine/ooxml/package/package.h"

namespace kx::docx {

namespace {

class RowScan : public ElementHandler {
public:
    std::unordered_set<size_t> found;

    void startElement(ElementEvent& event) override {
        const std::string_view name = XmlLocalName(event.name);
        if (name == "tbl") {
            m_tables.emplace_back();
            event.wantEnd = true;
        } else if (name == "tr" && !m_tables.empty()) {
            YieldToNextTask();
            Table& table = m_tables.back();
            // One step back is enough even for several deleted rows in a run. With rows at 100,
            // 200 and 300, the last two deleted, `last` goes 100, 200, 100, 300, 100.
            table.before = std::exchange(table.last, event.reader.tagStart());
        } else if (name == "trPr") {
            event.data1 = true;
        } else if (name == "del" && event.data1 && !m_tables.empty()) {
            m_tables.back().last = m_tables.back().before;
        } else {
            // Clears the mark of w:trPr, so that a w:del around runs of text is not taken for a
            // deleted row.
            event.data1 = false;
            event.skip = name.ends_with("Pr");
        }
    }

    void endElement(ElementEvent& event) override {
        if (XmlLocalName(event.name) != "tbl") return;
        // Empty if the table has no rows or all of them are deleted; then nothing is recorded.
        if (m_tables.back().last) found.insert(*m_tables.back().last);
        m_tables.pop_back();
    }

private:
    struct Table {
        std::optional<size_t> last;
        std::optional<size_t> before;  // the row before that, in case it is a deleted one
    };
    std::vector<Table> m_tables;  // the open ones, the innermost last
};

}  // namespace

bool DocxLastRows::contains(const std::string& partName, size_t tagStart) {
    auto part = m_byPart.find(partName);
    if (part == m_byPart.end()) {
        RowScan scan;
        m_package.parseItem(partName, {&scan});
        // An empty set is stored too, so a part without tables is not parsed again.
        part = m_byPart.emplace(partName, std::move(scan.found)).first;
    }
    return part->second.contains(tagStart);
}

}  // namespace kx::docx
