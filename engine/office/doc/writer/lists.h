// Writes the lists of a file. A file has no labels, only the list and level of a paragraph, and its reader
// counts. So the writer counts too, and begins a new list wherever the reader's label would be different.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <tuple>

#include "engine/office/doc/reader/file_numbers.h"
#include "engine/office/doc/records/fib.h"
#include "engine/office/doc/records/lists.h"
#include "engine/office/word/new_list.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/text/numbering.h"

namespace kx::doc {

struct ListItem {
    TextPart part;
    const CLine& line;
    std::u16string_view label;  // including the tab or space after it
    const CCharAttr& look;      // of the label
    // That, and the look of the paragraph mark on which it is based, with the file's numbers of their fonts.
    CCharAttr lookInFile, markInFile;
};

// The lists that a file has already. An item stays in one as long as the file's reader, which counts, gives
// it the label that it has.
class FileLists {
public:
    // Returns the ilfo of the file's list that the item stays in; nothing when it needs a new list.
    // A sign of a symbol font is a letter where the list names no font.
    std::optional<uint16_t> findFor(const FileNumbers& numbers, const CLine& item, std::u16string_view label,
                                    bool isSymbol);
    // Any list of the file with such items, given by their CLine::m_nBulletId.
    static std::optional<uint16_t> findListOf(const FileNumbers& numbers, int32_t bulletId);
    word::ListCounters& counters() { return m_counters; }

private:
    word::ListCounters m_counters;
    std::map<int32_t, uint16_t> m_last;  // of the items so far, by CLine::m_nBulletId
};

class ListWriter {
public:
    // With the tables of a file, the new lists follow those that it has. `fontInFile` gives the file's number
    // of a font.
    ListWriter(const CWpDocument& document, const ListTables* inFile,
               std::function<int32_t(int32_t)> fontInFile)
        : m_document(document), m_numbers(document), m_inFile(inFile), m_fontInFile(std::move(fontInFile)) {}

    // Adds the modifiers that give the paragraph its label. Returns false when that is not possible with a
    // list: the label is then written as text.
    bool applyListToParagraph(const ListItem& item, PropertyBuffer& papx);
    // For a deleted item, which readers do not count, of this list of the model (CLine::m_nBulletId).
    std::optional<uint16_t> listOfHidden(TextPart part, int32_t bulletId);
    // What comes next is counted on its own.
    void startHeader();
    const ListTables& tables() const { return m_tables; }

private:
    // A level of a list has one bullet, while the model's levels do not know its font.
    struct Bullet {
        size_t level;
        std::u16string text;
        int32_t fontInFile;
        friend auto operator<=>(const Bullet&, const Bullet&) = default;
    };

    // All definitions of the model with the same levels and bullets, in one part of the text.
    struct Family {
        TextPart part;
        const CNumberingDef* definition;
        std::optional<word::NewList> list = std::nullopt;  // the last one in the file
        uint16_t ilfo = 0;                                 // its number; 0 before the first
        std::set<Bullet> bullets = {};                     // of the levels that have been used
    };

    // The bullet is that of an item; nothing for numbers.
    Family& familyOf(TextPart part, const CNumberingDef& definition, const std::optional<Bullet>& bullet);
    void encodeBulletFont(const RefString& font, ListLevel& level) const;
    // False when the file has no room for another one.
    bool beginList(Family& family, std::u16string_view label);
    uint16_t numberInFile(const Family& family) const;

    uint32_t newListId() const;

    const CWpDocument& m_document;
    ItemNumbers m_numbers;
    const ListTables* m_inFile;
    std::function<int32_t(int32_t)> m_fontInFile;
    ListTables m_tables;
    std::set<std::pair<uint16_t, size_t>> m_usedLevels;  // with the ilfo of their list
    std::vector<Family> m_families;
    std::map<std::tuple<TextPart, const CNumberingDef*, std::optional<Bullet>>, size_t> m_familyIndexes;
};

}  // namespace kx::doc
