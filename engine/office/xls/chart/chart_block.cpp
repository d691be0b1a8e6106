/*
 * Turns the flat records of a chart substream into a tree and reads typed fields from the bytes in
 * it. Records are appended to the block that is open, and a Begin opens the last one appended, so
 * nested records become children of the record just before their Begin. Lookups return references
 * or spans into this tree, or a shared empty block when nothing matches, so that callers can chain
 * them without checks.
 */
#include "engine/office/xls/chart/chart_block.h"

#include <algorithm>
#include <cmath>

namespace kx::xls {

namespace {

// Past this depth a Begin opens its parent again rather than a child, so deeper records land flat
// in that parent while the matching End still has an entry to close.
constexpr size_t kMaxDepth = 16;

// [MS-XLS] 2.4.130: a complete record within one that older programs ignore.
void Unwrap(ChartBlock& record) {
    constexpr size_t kInnerId = 4, kInnerBytes = 8;
    const std::span<const uint8_t> inner = record.rest(kInnerBytes);
    // The new block copies the inner bytes before the assignment replaces the buffer that the span
    // points into.
    record = {ChartRecordId{record.u16(kInnerId)}, {inner.begin(), inner.end()}};
}

}  // namespace

ChartBlock ChartBlock::readSubstream(BiffRecordStream& records) {
    ChartBlock root;
    std::vector<ChartBlock*> open{&root};
    while (records.nextRecord() && records.id() != Record::Eof) {
        if (records.id() == Record::Bof) {
            records.skipSubstream();
            continue;
        }
        ChartBlock record{static_cast<ChartRecordId>(records.id()), records.readRest()};
        if (record.id == ChartRecordId::FrtWrapper) Unwrap(record);
        if (record.id == ChartRecordId::OldBrai) record.id = ChartRecordId::Brai;
        ChartBlock& parent = *open.back();
        if (record.id == ChartRecordId::Begin) {
            // The pointers stay valid because a block gets new children only while it is on top,
            // when no child of it is open.
            open.push_back(parent.children.empty() || open.size() > kMaxDepth ? &parent
                                                                              : &parent.children.back());
        } else if (record.id != ChartRecordId::End) {
            parent.children.push_back(std::move(record));
        } else if (open.size() > 1) {
            open.pop_back();
        }
    }
    return root;
}

const ChartBlock& FindRecord(std::span<const ChartBlock> blocks, ChartRecordId wanted) {
    static const ChartBlock kMissing;
    const auto found = std::ranges::find(blocks, wanted, &ChartBlock::id);
    return found == blocks.end() ? kMissing : *found;
}

const ChartBlock& ChartBlock::operator[](ChartRecordId child) const { return FindRecord(children, child); }

std::span<const ChartBlock> ChartBlock::behind(const ChartBlock& child) const {
    // The child has to be an element of this vector, not a copy, since its index comes from its
    // address.
    const std::span<const ChartBlock> later = std::span(children).subspan(&child - children.data() + 1);
    return {later.begin(), std::ranges::find(later, child.id, &ChartBlock::id)};
}

bool ChartBlock::containsAnywhere(ChartRecordId wanted) const {
    return id == wanted || std::ranges::any_of(children, [&](const ChartBlock& each) {
               return each.containsAnywhere(wanted);
           });
}

// [MS-XLS] 2.4.70
std::optional<double> ChartBlock::tokenValue(chart_codes::TokenTag wanted) const {
    using enum chart_codes::TokenType;
    constexpr size_t kFirstToken = 20;
    for (const ChartBlock& record : all(ChartRecordId::CrtMlFrt)) {
        for (size_t at = kFirstToken; record.has(at, 4);) {
            const chart_codes::TokenType type = EnumOr(record.u8(at), blob, blob);
            const bool isWanted = record.u16(at + 2) == wanted;
            const size_t value = at + 4;
            if (isWanted && type == flag) return record.u8(value) != 0;
            if (isWanted && type == real) return record.f64(value + 4);
            if (isWanted && type == number) return record.i32(value);
            const uint64_t length = static_cast<uint32_t>(record.i32(value));
            // After a 4-byte head, the value's size depends on its type: a text of length 5 takes
            // 4 + 5 * 2 = 14 bytes. The cap keeps a huge length from overflowing the offset, and
            // has() then ends the loop.
            const uint64_t size = type == start || type == end   ? 0
                                  : type == flag || type == code ? 2
                                  : type == real                 ? 12
                                  : type == number               ? 4
                                                                 : 4 + length * (type == text ? 2 : 1);
            at = value + static_cast<size_t>(std::min<uint64_t>(size, record.bytes.size()));
        }
    }
    return {};
}

double ChartBlock::f64(size_t at) const {
    const double value = has(at, sizeof(double)) ? from(at).f64() : 0;
    return std::isfinite(value) ? value : 0;
}

RefString ChartBlock::text(size_t at, size_t count, const BiffRecordStream& records) const {
    if (!records.isBiff8())
        return RefString(records.decodeBytes(rest(at).first(std::min(count, rest(at).size()))));
    // In BIFF8 a flag byte precedes the characters, and its low bit selects two bytes for each.
    const size_t width = u8(at) & 1 ? 2 : 1;
    std::u16string characters;
    for (++at; characters.size() < count && has(at, width); at += width)
        characters += static_cast<char16_t>(width == 2 ? u16(at) : u8(at));
    return RefString(characters);
}

}  // namespace kx::xls
