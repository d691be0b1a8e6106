/*
 * Converts between bytes and text in groups of 24 bits: three bytes or four digits. Both
 * directions share one alphabet, from which the reverse table is built at compile time. A file is
 * encoded in one piece, so padding occurs only at its end.
 */
#include "engine/common/stream/base64.h"

#include <array>

#include "engine/common/stream/file.h"

namespace kx {

namespace {

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
// 19 groups of 4 digits make a line of 76.
constexpr int kGroupsInLine = 19;

constexpr auto kValues = [] {
    std::array<int8_t, 256> values;
    values.fill(-1);
    for (size_t i = 0; i < kAlphabet.size(); ++i)
        values[static_cast<uint8_t>(kAlphabet[i])] = static_cast<int8_t>(i);
    return values;
}();

}  // namespace

std::vector<uint8_t> Base64Decode(std::string_view text) {
    std::vector<uint8_t> bytes;
    bytes.reserve(text.size() / 4 * 3);
    uint32_t group = 0;
    // Digits since the last whole group. At the end 2 give one byte, 3 give two, and a lone one is
    // dropped.
    int digits = 0;
    for (uint8_t c : text) {
        if (c == '=') break;
        if (kValues[c] < 0) continue;
        group = group << 6 | kValues[c];
        if (++digits < 4) continue;
        for (int shift : {16, 8, 0}) bytes.push_back(static_cast<uint8_t>(group >> shift));
        digits = 0;
    }
    // Two or three digits are left of the last one or two bytes.
    for (int i = 1; i < digits; ++i)
        bytes.push_back(static_cast<uint8_t>(group << 6 * (4 - digits) >> (24 - 8 * i)));
    return bytes;
}

std::string Base64Encode(std::span<const uint8_t> bytes) {
    std::string text;
    text.reserve(bytes.size() / 3 * 4 + bytes.size() / 28 + 8);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        // Breaks come before a group, first at byte 57, so none ends the text.
        if (i > 0 && i / 3 % kGroupsInLine == 0) text += "\r\n";
        uint32_t group = bytes[i] << 16;
        // Absent bytes count as zero: 0x4D alone becomes "TQ==".
        if (i + 1 < bytes.size()) group |= bytes[i + 1] << 8;
        if (i + 2 < bytes.size()) group |= bytes[i + 2];
        text += kAlphabet[group >> 18];
        text += kAlphabet[group >> 12 & 63];
        text += i + 1 < bytes.size() ? kAlphabet[group >> 6 & 63] : '=';
        text += i + 2 < bytes.size() ? kAlphabet[group & 63] : '=';
    }
    return text;
}

std::optional<std::string> FileToBase64(const Utf8Text& path) {
    CFile file;
    if (!file.open(path, FileMode::read)) return std::nullopt;
    return Base64Encode(file.readRest().span());
}

}  // namespace kx
