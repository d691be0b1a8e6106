/*
 * Reads the header at the start of a document into a Fib, and writes one back in a fixed layout.
 * The reader goes to known offsets while the writer only appends, so each item written, zeros
 * included, keeps the later ones where read expects them. rangeOf then derives the position of
 * each part of the text from the lengths.
 */
#include "engine/office/doc/records/fib.h"

#include <algorithm>
#include <span>

namespace kx::doc {

namespace {

constexpr size_t kLanguageAt = 6, kFlagsAt = 10, kTextEndAt = 28, kShortCountAt = 32,
                 kEastAsianLanguageAt = 60, kStreamSizeAt = 64, kLengthsAt = 76, kPlaceCountAt = 152,
                 kPlacesAt = 154;
constexpr uint16_t kShortCount = 14, kLongCount = 22;
constexpr uint16_t kLastOldVersion = 105;

// The number depends on the version. In a protected file, it can be read only after decryption.
size_t CountPlaces(const ByteReader& bytes) {
    constexpr size_t kCounts[] = {93, 108, 136, 164, 183};
    const size_t declared = bytes.partAt(kPlaceCountAt, 2).u16();
    // An unknown number falls back to 93, the smallest, so that no bytes behind the shortest table
    // are taken for places.
    const bool isKnown = std::ranges::find(kCounts, declared) != std::end(kCounts);
    return isKnown ? std::min(declared, Fib::kPlaceCount) : kCounts[0];
}

}  // namespace

CpRange Fib::rangeOf(TextPart part) const {
    uint64_t start = 0;
    // The parts follow one another in the order of TextPart, which must match that of ccp. With
    // lengths 100, 20 and 5, the third part goes from 120 to 125. The sum has 64 bits, so that
    // damaged lengths can't wrap, and both ends are then limited.
    for (size_t before = 0; before < static_cast<size_t>(part); ++before) start += ccp[before];
    const auto bounded = [](uint64_t cp) { return static_cast<Cp>(std::min<uint64_t>(cp, INT32_MAX)); };
    return {bounded(start), bounded(start + ccp[static_cast<size_t>(part)])};
}

Fib Fib::read(ByteReader bytes) {
    // A low version number alone is not enough to refuse the file; the count of short values must
    // differ from 14 as well.
    if (bytes.partAt(2, 2).u16() <= kLastOldVersion && bytes.partAt(kShortCountAt, 2).u16() != kShortCount)
        throw UnsupportedFile("a document of a version before 1997");
    Fib fib;
    fib.lid = bytes.partAt(kLanguageAt, 2).u16();
    fib.lidFE = bytes.partAt(kEastAsianLanguageAt, 2).u16();
    fib.flags = bytes.partAt(kFlagsAt, 2).u16();
    fib.fcMac = bytes.partAt(kTextEndAt, 4).u32();
    fib.cbMac = bytes.partAt(kStreamSizeAt, 4).u32();
    bytes.seek(kLengthsAt);
    for (uint32_t& length : fib.ccp) length = bytes.u32();
    bytes.seek(kPlacesAt);
    // Places beyond the count keep their initial values.
    for (Place& place : std::span(fib.places).first(CountPlaces(bytes))) place = {bytes.u32(), bytes.u32()};
    return fib;
}

// Writes the version of Word 2003, which is the first with backgrounds of printed pages.
void Fib::writeFib(ByteWriter& out) const {
    constexpr uint16_t wIdent = 0xA5EC, nFib = 0xC1, nProduct = 0x4D, nFibBack = 0xBF;
    constexpr uint16_t wMagic = 0x6A62, wMagicPrivate = 0x3227, cswNew = 2, nFibNew = 0x10C;
    constexpr uint32_t lProduct = 0x5845, pnNone = 0xFFFFF;
    constexpr uint8_t fWord97Saved = 0x10;

    out.u16(wIdent).u16(nFib).u16(nProduct).u16(lid).u16(0).u16(flags).u16(nFibBack).u32(lKey);
    out.u8(0).u8(fWord97Saved).u32(0).u32(kTextStart).u32(fcMac);
    // The count promises 14 words, up to the East Asian language at offset 60; the 22 long values
    // after it end at 152, where the number of places belongs.
    out.u16(kShortCount).u16(wMagic).u16(wMagic).u16(wMagicPrivate).u16(wMagicPrivate).zeros(18).u16(lidFE);
    out.u16(kLongCount).u32(cbMac).u32(lProduct).u32(lProduct);
    for (uint32_t length : ccp) out.u32(length);
    out.u32(pnNone).zeros(8).u32(pnNone).zeros(8).u32(pnNone).zeros(16);
    out.u16(kPlaceCount);
    for (const Place& place : places) out.u32(place.fc).u32(place.lcb);
    out.u16(cswNew).u16(nFibNew).u16(0);
}

}  // namespace kx::doc
