// The numbers by which the text of a DOC file names what the document knows by numbers of its own. A save
// that leaves the rest of the file as it is names things as that does.
#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/office/doc/records/lists.h"
#include "engine/office/word/list_labels.h"

namespace kx::doc {

// What a shape is called in the file, and in the texts that a save compares: its spid, or one of these with a
// number behind it.
enum ShapeNumber : uint32_t {
    kNewShape = 1u << 30,    // the id of a frame that the file lacks
    kFramedText = 1u << 31,  // paragraphs with a frame, which are no shape in the file
};

struct FileNumbers {
    std::vector<int32_t> fonts;                             // in the document's table, by ftc
    std::vector<int32_t> styles;                            // their ids, by istd
    std::set<uint16_t> emptyStyles;                         // the istds without any
    std::map<uint16_t, word::ListInstance> lists;           // by ilfo
    std::map<int32_t, std::vector<uint16_t>> listsOfItems;  // ilfo, by CLine::m_nBulletId
    // The fcPic of pictures in the text, by the ids of their frames, and the data of form fields, by the ids
    // of their marks.
    std::unordered_map<int32_t, uint32_t> objects;
    // The numbers of floating shapes and their members, by the ids of their frames.
    std::unordered_map<int32_t, uint32_t> shapes;
    std::set<uint32_t> shapesWithText;
    std::set<uint32_t> shapesWithOneMark;    // some files have no guard in an empty text
    const ListTables* listTables = nullptr;  // the file's, which outlives this
    uint32_t dataSize = 0;                   // of the stream "Data"
    std::vector<std::u16string> authors;     // of tracked changes

    // The index of the first that is this one.
    static std::optional<uint16_t> find(const std::vector<int32_t>& numbers, int32_t ofDocument) {
        const auto found = std::ranges::find(numbers, ofDocument);
        return found == numbers.end() ? std::nullopt
                                      : std::optional(static_cast<uint16_t>(found - numbers.begin()));
    }
};

}  // namespace kx::doc
