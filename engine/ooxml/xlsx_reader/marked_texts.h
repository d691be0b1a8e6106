// What an XLSX file says of the text in a cell beyond its letters and their fonts. The workbook has no place
// for it, and texts are shared between copies until one of them changes. So a text is known by where it lies
// in memory: what is said of it goes wherever it is copied, moved or sorted to, and ends when the cell is
// edited.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx::xlsx {

// How a text is read (ECMA-376 18.4.6), as users of East Asian scripts type it.
struct Phonetics {
    struct Run {
        int32_t start;
        int32_t end;
        RefString sounds;
    };
    std::vector<Run> runs;
    std::vector<std::pair<std::string, std::string>> properties;  // names and values
};

struct TextMarks {
    std::shared_ptr<const Phonetics> phonetics;
    bool showsPhonetics = false;
    // A record of the file's metadata, from 1 on, that is in the cell in place of the text: a picture. The
    // text is the error value that other programs show for it.
    int32_t valueMetadata = 0;
};

class MarkedTexts {
public:
    // Not for an empty text: those are all one.
    TextMarks& marksOf(const RefString& text) {
        return m_entries.try_emplace(text.units(), Entry{text, {}}).first->second.marks;
    }
    // Null for all but a few.
    const TextMarks* find(const RefString& text) const {
        const auto entry = m_entries.find(text.units());
        return entry == m_entries.end() ? nullptr : &entry->second.marks;
    }

private:
    struct Entry {
        RefString text;  // so that no other comes to lie there
        TextMarks marks;
    };
    std::unordered_map<const char16_t*, Entry> m_entries;
};

}  // namespace kx::xlsx
