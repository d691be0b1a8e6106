// Borders and shadings as operands ([MS-DOC] 2.9.16, 2.9.17, 2.9.247, 2.9.248). Each has a short form from
// Word 97 with a palette of 16 colours, and a later one with RGB colours.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"

namespace kx::doc {

// Colours are 0x00BBGGRR, or this value.
constexpr uint32_t cvAuto = 0xFF000000;

uint32_t ReadColor(ByteReader& bytes);
uint32_t ColorOfIco(uint32_t ico);

struct BorderRecord {
    static constexpr uint8_t kNil = 0xFF;  // as a type: no line, overriding the table's

    uint8_t width = 0;  // eighths of a point
    uint8_t type = 0;   // BrcType; 0 for none
    uint32_t colour = cvAuto;
    uint8_t spacing = 0;  // points
    bool shadow = false;

    friend bool operator==(const BorderRecord&, const BorderRecord&) = default;
};

BorderRecord decodeBrc80(ByteReader& bytes);
BorderRecord decodeBrc(ByteReader& bytes);
uint32_t encodeBrc80(const BorderRecord& border);
ByteWriter& encodeBrc(ByteWriter& out, const BorderRecord& border);

// In the order of the modifiers.
enum Side : uint8_t { kTopSide, kLeftSide, kBottomSide, kRightSide, kSideCount };

struct ShadingRecord {
    uint32_t foreground = cvAuto;
    uint32_t background = cvAuto;
    uint16_t ipat = 0;

    friend bool operator==(const ShadingRecord&, const ShadingRecord&) = default;
};

ShadingRecord decodeShd80(ByteReader& bytes);
ShadingRecord decodeShd(ByteReader& bytes);
ByteWriter& encodeShd(ByteWriter& out, const ShadingRecord& shading);

}  // namespace kx::doc
