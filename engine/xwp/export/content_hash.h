// What a piece of a document is like, in one number. A writer tells by it whether anybody has changed the
// piece since it was read, and takes it over from the file if not. It is the same before and after the
// layout.
#pragma once

#include <cstddef>
#include <cstdint>
#include <unordered_map>
#include <vector>

namespace kx {

class CFrame;
class CWpDocument;
struct Paragraph;

constexpr size_t CombinedHash(size_t first, size_t next) {
    constexpr size_t kPrime = 1099511628211u;
    return (first ^ next) * kPrime;
}

// The numbers that notes had when a text was read, by their present ones: a text is the same as long as it
// refers to the same notes.
struct FormerNotes {
    std::unordered_map<int32_t, int32_t> footnotes;
    std::unordered_map<int32_t, int32_t> endnotes;
};

size_t HashContent(const CWpDocument& document, CFrame& frame);
// Of where it leads, and the picture that it shows.
size_t HashLinkAndPicture(const CWpDocument& document, CFrame& frame);
// All but the label of its list. The layout may break the page behind the last paragraph of a section, which
// changes nothing. Without `notes`, they have the numbers that they were read with.
size_t HashContent(const CWpDocument& document, const Paragraph& paragraph, bool endsSection = false,
                   const FormerNotes* notes = nullptr);

struct TableHash {
    struct Cell {
        size_t form = 0;  // its look, wherever it is
        size_t text = 0;
        size_t characters = 0;  // of the text, whatever they look like
    };
    struct Row {
        size_t form = 0;  // its cells without their texts
        size_t text = 0;
        size_t characters = 0;
        size_t height = 0;        // and the like
        std::vector<Cell> cells;  // by column
    };
    size_t frame = 0;  // where it is
    int32_t style = 0;
    size_t columns = 0;
    std::vector<Row> rows;
};
TableHash HashTable(const CWpDocument& document, CFrame& table, const FormerNotes* notes = nullptr);

}  // namespace kx
