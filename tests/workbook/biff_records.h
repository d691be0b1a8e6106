// Records of an XLS workbook, spelled out.
#pragma once

#include <string>

#include "engine/office/xls/record_ids.h"

namespace kx::xls {

// Pairs of hexadecimal digits, and texts between apostrophes.
inline std::string Bytes(std::string_view spelled) {
    // Each number needs both its digits and each text its closing apostrophe: "0100 'a'" gives
    // three bytes.
    std::string bytes;
    for (size_t at = 0; at < spelled.size(); ++at) {
        if (spelled[at] == '\'') {
            while (spelled[++at] != '\'') bytes += spelled[at];
        } else if (spelled[at] != ' ') {
            // at++ passes the first digit and the loop passes the second.
            bytes += static_cast<char>(std::stoi(std::string(spelled.substr(at++, 2)), nullptr, 16));
        }
    }
    return bytes;
}

// The lower byte comes first, so 0x0204 becomes 04 02; what lies above 16 bits is lost.
inline std::string Word(size_t value) { return {static_cast<char>(value), static_cast<char>(value >> 8)}; }
// Number, length of the data, data: an empty record has four bytes.
inline std::string Raw(Record id, const std::string& data) {
    return Word(static_cast<size_t>(id)) + Word(data.size()) + data;
}
inline std::string R(Record id, std::string_view spelled = "") { return Raw(id, Bytes(spelled)); }

}  // namespace kx::xls
