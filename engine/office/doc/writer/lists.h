// The lists of a file that is written. The model keeps each label as text, while a file only names list and
// level and has its reader count. So the writer counts along, and begins a new list wherever that would give
// another label.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string_view>

#include "engine/office/doc/records/lists.h"
#include "engine/xwp/text/numbering.h"

namespace kx::doc {

struct ListItem {
    const CLine& line;
    std::u16string_view label;  // with the tab or space behind it
    const CCharAttr& look;      // of the label
    const CCharAttr& mark;      // of the paragraph's mark, which the label takes after
};

class ListWriter {
public:
    // With the tables of a file, the new lists follow those that it has.
    explicit ListWriter(const CWpDocument& document, const ListTables* inFile = nullptr)
        : m_document(document), m_inFile(inFile) {}

    // Adds the modifiers that give the paragraph its label. False when no list can: the label stays text
    // then.
    bool applyListToParagraph(const ListItem& item, PropertyBuffer& papx);
    const ListTables& tables() const { return m_tables; }

private:
    using Numbers = std::array<int32_t, ListLevel::kCount>;

    // All definitions of the model that have the same levels.
    struct Family {
        const CNumberingDef* definition;
        Numbers numbers;  // of the last item and those above it
        // Its last list in the file, and what a reader counts next in that: nothing where readers differ.
        uint16_t ilfo = 0;
        std::array<std::optional<int32_t>, ListLevel::kCount> next;
        std::array<bool, ListLevel::kCount> hasLook{};
    };

    Family& familyOf(const CNumberingDef& definition);
    std::optional<int32_t> findNumber(const Family& family, size_t level, const ListItem& item) const;
    void beginList(Family& family, size_t level);

    uint32_t newListId() const;

    const CWpDocument& m_document;
    const ListTables* m_inFile;
    ListTables m_tables;
    std::vector<Family> m_families;
    std::map<const CNumberingDef*, size_t> m_familyIndexes;
};

}  // namespace kx::doc
