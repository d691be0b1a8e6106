/*
 * Translates between the modifiers of a table row and a Tap with its cells. decodeTableSprm tries
 * the field tables first, then the properties of the whole row, and passes the rest to
 * DecodeCellSprm, which works on ranges of cells. The modifiers build on each other: the
 * definition creates the cells, and later ones change those that exist. encodeTableProps therefore
 * writes the definition before the shadings and the details that it can't hold.
 */
#include "engine/office/doc/records/table_props.h"

#include <span>

#include "engine/office/doc/records/sprm_fields.h"

namespace kx::doc {

namespace {

using Cells = std::span<TableCellProps>;

constexpr size_t kTc80Size = 20, kBrc80Size = 4, kBrcSize = 8, kShd80Size = 2, kShdSize = 10;
// The units of a width: ftsDxa is for twips, ftsPercent for fiftieths of a percent.
constexpr uint8_t ftsPercent = 2, ftsDxa = 3;
// The shadings of a row come in three modifiers.
constexpr SprmCode kShadingCodes[] = {sprmTDefTableShd, sprmTDefTableShd2nd, sprmTDefTableShd3rd};
// These repeat them, but may shade wide rows alone.
constexpr SprmCode kRawShadingCodes[] = {sprmTDefTableShdRaw, sprmTDefTableShdRaw2nd, sprmTDefTableShdRaw3rd};
// With 10 bytes for each, a full modifier has 220 bytes of shadings. The three together cover 66
// cells.
constexpr size_t kShadingsEach = 22;
// In the order of the sides in Tap::distances, which the loops index with the same number.
constexpr SprmCode kDistanceCodes[] = {sprmTDyaFromText, sprmTDxaFromText, sprmTDyaFromTextBottom,
                                       sprmTDxaFromTextRight};
// These follow the bits 1, 2, 4 and 8 of the four sides in the same byte.
constexpr uint8_t kTl2brBit = 0x10, kTr2blBit = 0x20;

// TCGRF
constexpr int kTextFlowShift = 2, kVertMergeShift = 5, kVertAlignShift = 7, kWidthUnitShift = 9,
              kHideMarkShift = 14;

// A start behind the last cell gives an empty span, as subspan must not begin beyond the end.
Cells CellsFrom(Tap& tap, size_t first) {
    return Cells(tap.cells).subspan(std::min(first, tap.cells.size()));
}

// ItcFirstLim
Cells ReadRange(Tap& tap, ByteReader& operand) {
    // The limit is one past the last cell. Cells 2 to 5 in a row of four give cells 2 and 3; a
    // limit below the first gives none, as the inner minimum keeps the subtraction from wrapping.
    // The operand is left at the byte after the range.
    const size_t first = operand.u8(), limit = operand.u8();
    const Cells rest = CellsFrom(tap, first);
    return rest.first(std::min(limit - std::min(first, limit), rest.size()));
}

void ReadTc80(ByteReader& bytes, TableCellProps& cell) {
    const uint16_t flags = bytes.u16();
    // Of the two lowest bits, only the value 2 marks a merged cell.
    cell.fMerged = (flags & 3) == 2;
    cell.textFlow = flags >> kTextFlowShift & 7;
    cell.vertMerge = flags >> kVertMergeShift & 3;
    cell.vertAlign = flags >> kVertAlignShift & 3;
    cell.fHideMark = flags >> kHideMarkShift & 1;
    // It still has to be skipped to reach the borders; DefineCells has the width from the edges.
    bytes.skip(2);  // the preferred width
    for (BorderRecord& border : cell.borders) border = decodeBrc80(bytes);
}

void DefineCells(Tap& tap, ByteReader operand) {
    // Replaces all cells, so borders and shadings set by earlier modifiers are gone.
    tap.cells.assign(operand.u8(), {});
    // A row of n cells has n + 1 edges, the first being the left end of the row.
    int32_t edge = tap.left = operand.i16();
    for (TableCellProps& cell : tap.cells) {
        // Edges that run backwards give a width of 0 and don't move the edge: -108, 2000, 1900,
        // 4000 become the widths 2108, 0 and 2000.
        cell.width = std::max(operand.i16() - edge, 0);
        edge += cell.width;
    }
    // There may be fewer of these records than cells; the remaining cells keep their defaults.
    for (TableCellProps& cell : tap.cells)
        if (operand.left() >= kTc80Size) ReadTc80(operand, cell);
}

void InsertCells(Tap& tap, ByteReader operand) {
    // A place behind the last cell means the end of the row.
    const size_t place = std::min<size_t>(operand.u8(), tap.cells.size()), count = operand.u8();
    // A definition counts its cells in one byte, so an insertion that would pass 255 is ignored as
    // a whole.
    if (tap.cells.size() + count > UINT8_MAX) return;
    tap.cells.insert(tap.cells.begin() + static_cast<ptrdiff_t>(place), count, {.width = operand.u16()});
}

// The range must point into tap.cells, because its address is turned back into an iterator. An
// empty one deletes nothing.
void DeleteCells(Tap& tap, Cells range) {
    const auto first = tap.cells.begin() + (range.data() - tap.cells.data());
    tap.cells.erase(first, first + std::ssize(range));
}

// One border serves the whole range, and the bits tell on which sides. The decoder is passed in
// because the short and the full form differ only in the border itself.
void SetBorders(Tap& tap, ByteReader operand, BorderRecord (*decode)(ByteReader&)) {
    const Cells range = ReadRange(tap, operand);
    const uint8_t sides = operand.u8();
    const BorderRecord border = decode(operand);
    for (TableCellProps& cell : range) {
        for (size_t side = 0; side < kSideCount; ++side)
            if (sides >> side & 1) cell.borders[side] = border;
        if (sides & kTl2brBit) cell.tl2br = border;
        if (sides & kTr2blBit) cell.tr2bl = border;
    }
}

// The rest of a CSSA.
void SetPadding(CellPadding& padding, ByteReader operand) {
    constexpr int kPartsOfPercent = 50;
    const uint8_t sides = operand.u8(), unit = operand.u8();
    const auto width = static_cast<int16_t>(operand.i16() / (unit == ftsPercent ? kPartsOfPercent : 1));
    for (size_t side = 0; side < kSideCount; ++side)
        if ((sides >> side & 1) && unit >= ftsPercent && width >= 0) padding[side] = width;
}

// The operand after a range of cells applies to each of them.
template <typename Set>
void ForEachInRange(Tap& tap, ByteReader operand, Set set) {
    // ReadRange moves the operand past the range before the first call. Each cell then gets its
    // own copy of the reader, so all of them read the same value.
    for (TableCellProps& cell : ReadRange(tap, operand)) set(cell, ByteReader(operand));
}

// Each modifier shades the cells from its own start, 0, 22 or 44, up to the end of its operand. A
// code that is in neither list is ignored, which makes this a suitable end for unknown modifiers.
void ShadeCells(Tap& tap, Sprm sprm) {
    for (size_t third = 0; third < std::size(kShadingCodes); ++third) {
        const bool isRaw = sprm.code == kRawShadingCodes[third];
        if (!isRaw && sprm.code != kShadingCodes[third]) continue;
        for (TableCellProps& cell : CellsFrom(tap, third * kShadingsEach)) {
            if (sprm.operand.left() < kShdSize) return;
            // Read even when the cell keeps its shading, so that the next cell gets its own
            // record.
            const ShadingRecord shading = decodeShd(sprm.operand);
            // The raw form only fills cells that have no shading yet.
            if (!isRaw || cell.shading == ShadingRecord()) cell.shading = shading;
        }
    }
}

void DecodeCellSprm(Tap& tap, Sprm sprm) {
    ByteReader& operand = sprm.operand;
    const auto inRange = [&](auto set) { ForEachInRange(tap, operand, set); };
    switch (sprm.code) {
        case sprmTDefTable:
            return DefineCells(tap, operand);
        case sprmTInsert:
            return InsertCells(tap, operand);
        case sprmTDelete:
            return DeleteCells(tap, ReadRange(tap, operand));
        case sprmTDxaCol:
            return inRange([](auto& cell, ByteReader rest) { cell.width = rest.u16(); });
        case sprmTSplit:
            return inRange([](auto& cell, ByteReader) { cell.fMerged = false; });
        case sprmTMerge:
            // The first cell of the range stays as the visible one, and those after it are marked
            // as merged into it.
            if (const Cells range = ReadRange(tap, operand); !range.empty())
                for (TableCellProps& cell : range.subspan(1)) cell.fMerged = true;
            return;
        case sprmTVertMerge:
            // Here the operand has a single cell index instead of a range, followed by the value.
            if (const Cells rest = CellsFrom(tap, operand.u8()); !rest.empty())
                rest[0].vertMerge = operand.u8();
            return;
        case sprmTTextFlow:
            return inRange([](auto& cell, ByteReader rest) { cell.textFlow = rest.u8(); });
        case sprmTVertAlign:
            return inRange([](auto& cell, ByteReader rest) { cell.vertAlign = rest.u8(); });
        case sprmTCellFHideMark:
            return inRange([](auto& cell, ByteReader rest) { cell.fHideMark = rest.u8() != 0; });
        case sprmTCellPadding:
            return inRange([](auto& cell, ByteReader rest) { SetPadding(cell.padding, rest); });
        case sprmTSetShd80:
            return inRange([](auto& cell, ByteReader rest) { cell.shading = decodeShd80(rest); });
        case sprmTSetShd:
            return inRange([](auto& cell, ByteReader rest) { cell.shading = decodeShd(rest); });
        case sprmTSetBrc80:
            return SetBorders(tap, operand, decodeBrc80);
        case sprmTSetBrc:
            return SetBorders(tap, operand, decodeBrc);
        case sprmTBrcTopCv:
        case sprmTBrcLeftCv:
        case sprmTBrcBottomCv:
        case sprmTBrcRightCv:
            // One colour for each cell from the first on, for the side given by the distance from
            // the code of the top. Only the colour changes, so type and width must come from a
            // border set before.
            for (TableCellProps& cell : tap.cells)
                if (operand.left() >= sizeof(uint32_t))
                    cell.borders[sprm.code - sprmTBrcTopCv].colour = ReadColor(operand);
            return;
        case sprmTDefTableShd80:
            for (TableCellProps& cell : tap.cells)
                if (operand.left() >= kShd80Size) cell.shading = decodeShd80(operand);
            return;
        default:
            // Either a shading of the whole row or a modifier that is not known here.
            ShadeCells(tap, sprm);
    }
}

constexpr SprmField<Tap> kFields[] = {
    {sprmTDxaGapHalf, &Tap::dxaGapHalf},    {sprmTDyaRowHeight, &Tap::dyaRowHeight},
    {sprmTFCantSplit90, &Tap::fCantSplit},  {sprmTFCantSplit, &Tap::fCantSplit},
    {sprmTTableHeader, &Tap::fTableHeader},
};
constexpr SprmField<AbsolutePosition> kPositionFields[] = {
    {sprmTDxaAbs, &AbsolutePosition::dxaAbs},
    {sprmTDyaAbs, &AbsolutePosition::dyaAbs},
};

// ---- Writing

void EncodeDefinition(const Tap& tap, PropertyBuffer& out) {
    // Mirrors DefineCells: the count, the edges, then a record of kTc80Size bytes for each cell.
    ByteWriter operand;
    int32_t edge = tap.left;
    // Only the written number is clamped. The sum goes on in 32 bits, so later edges don't shift
    // after one that is out of range.
    const auto addEdge = [&] { operand.u16(std::clamp<int32_t>(edge, INT16_MIN, INT16_MAX)); };
    operand.u8(tap.cells.size());
    addEdge();
    for (const TableCellProps& cell : tap.cells) {
        edge += cell.width;
        addEdge();
    }
    for (const TableCellProps& cell : tap.cells) {
        operand.u16(cell.textFlow << kTextFlowShift | cell.vertMerge << kVertMergeShift |
                    cell.vertAlign << kVertAlignShift | ftsDxa << kWidthUnitShift |
                    cell.fHideMark << kHideMarkShift);
        // The width is given again as the preferred one, in the unit set in the flags above.
        operand.u16(std::min<int32_t>(cell.width, INT16_MAX));
        for (const BorderRecord& border : cell.borders) operand.u32(encodeBrc80(border));
    }
    out.add(sprmTDefTable, operand);
}

void EncodeShadings(const Tap& tap, PropertyBuffer& out) {
    // A row of 30 cells is split into cells 0 to 21 and 22 to 29, each part with its own code.
    for (size_t first = 0; first < tap.cells.size(); first += kShadingsEach) {
        const auto cells =
            std::span(tap.cells).subspan(first, std::min(kShadingsEach, tap.cells.size() - first));
        // A part without shading needs no modifier. In a part with some, the plain cells are
        // written as well, since a shading belongs to a cell by its position.
        if (std::ranges::all_of(cells, [](const auto& cell) { return cell.shading == ShadingRecord(); }))
            continue;
        ByteWriter operand;
        for (const TableCellProps& cell : cells) encodeShd(operand, cell.shading);
        out.add(kShadingCodes[first / kShadingsEach], operand);
    }
}

// Calls `write` with the start of an operand for each range of consecutive cells with the same value.
template <typename ValueOf, typename Write>
void ForEachStretch(const Tap& tap, ValueOf valueOf, Write write) {
    // The values a, a, b give the ranges 0 to 2 and 2 to 3, with the limit one past the end as
    // ReadRange expects. The first comparison is of a cell with itself, so every round moves on.
    for (size_t first = 0, limit = 0; first < tap.cells.size(); first = limit) {
        const auto value = valueOf(tap.cells[first]);
        while (limit < tap.cells.size() && valueOf(tap.cells[limit]) == value) ++limit;
        ByteWriter operand;
        write(operand.u8(first).u8(limit), value);
    }
}

// Writes the properties that a TC80 does not have: colours outside the palette, diagonals and padding.
void EncodeCellDetails(const Tap& tap, PropertyBuffer& out) {
    const auto addBorders = [&](uint8_t sideBit, auto borderOf) {
        ForEachStretch(tap, borderOf, [&](ByteWriter& operand, const BorderRecord& border) {
            // For these colours the short border in the definition is enough, so a side is not
            // written again. Diagonals are not in the definition and are written with any colour.
            const bool isInPalette = border.colour == cvAuto || border.colour == 0;
            if (border.type != 0 && border.type != BorderRecord::kNil &&
                (sideBit >= kTl2brBit || !isInPalette))
                out.add(sprmTSetBrc, encodeBrc(operand.u8(sideBit), border));
        });
    };
    addBorders(kTl2brBit, [](const TableCellProps& cell) { return cell.tl2br; });
    addBorders(kTr2blBit, [](const TableCellProps& cell) { return cell.tr2bl; });
    for (size_t side = 0; side < kSideCount; ++side) {
        addBorders(static_cast<uint8_t>(1 << side),
                   [&](const TableCellProps& cell) { return cell.borders[side]; });
        ForEachStretch(
            tap, [&](const TableCellProps& cell) { return cell.padding[side]; },
            [&](ByteWriter& operand, std::optional<int16_t> width) {
                // Cells without a padding of their own are passed over and keep that of the table.
                if (width) out.add(sprmTCellPadding, operand.u8(1 << side).u8(ftsDxa).u16(*width));
            });
    }
}

}  // namespace

void decodeTableSprm(Tap& tap, Sprm sprm) {
    // SetField leaves the operand unread when it finds no entry, so the second table and the
    // switch can still read it from the start.
    if (SetField<Tap>(tap, sprm, kFields) || SetField<AbsolutePosition>(tap.position, sprm, kPositionFields))
        return;
    ByteReader& operand = sprm.operand;
    switch (sprm.code) {
        case sprmTJc90:
        case sprmTJc:
            tap.jc = operand.u16();
            // The older modifier gives the physical side and the newer one the logical side, so
            // whichever comes last decides how jc is to be understood.
            tap.isJcPhysical = sprm.code == sprmTJc90;
            break;
        case sprmTDxaLeft:
            // The stored position is that of the text, and the cell begins half a gap before it: 0
            // with a half gap of 108 gives -108. The gap must therefore have been set earlier.
            tap.left = operand.i16() - tap.dxaGapHalf;
            break;
        case sprmTFBiDi:
            tap.fBiDi = operand.u16() != 0;
            break;
        case sprmTTlp:
            tap.tlp = {.itl = operand.i16(), .flags = operand.u16()};
            break;
        case sprmTTableBorders80:
            for (BorderRecord& border : tap.borders)
                if (operand.left() >= kBrc80Size) border = decodeBrc80(operand);
            break;
        case sprmTTableBorders:
            for (BorderRecord& border : tap.borders)
                if (operand.left() >= kBrcSize) border = decodeBrc(operand);
            break;
        case sprmTCellPaddingDefault:
            // The range of cells has no use in a default for the whole table.
            operand.skip(2);
            SetPadding(tap.padding, operand);
            break;
        case sprmTPc:
            tap.position.setBases(operand.u8());
            break;
        default:
            // A distance also goes on to DecodeCellSprm, which has no case for it.
            for (size_t side = 0; side < kSideCount; ++side)
                if (sprm.code == kDistanceCodes[side]) tap.distances[side] = operand.i16();
            DecodeCellSprm(tap, sprm);
    }
}

void encodeTableProps(const Tap& tap, PropertyBuffer& out) {
    // The logical value comes last, so that it is the one that stays when read. A right-to-left
    // row gets both even with jcLeft.
    if (tap.jc != jcLeft || tap.fBiDi) out.add(sprmTJc90, tap.mirroredJc()).add(sprmTJc, tap.jc);
    out.add(sprmTDxaGapHalf, tap.dxaGapHalf);
    if (tap.dyaRowHeight != 0) out.add(sprmTDyaRowHeight, tap.dyaRowHeight);
    if (tap.fCantSplit) out.add(sprmTFCantSplit90, 1).add(sprmTFCantSplit, 1);
    if (tap.fTableHeader) out.add(sprmTTableHeader, 1);
    if (tap.fBiDi) out.add(sprmTFBiDi, 1);
    // The cast keeps a negative itl out of the upper half: -1 with the flags 0x20 gives
    // 0x0020FFFF.
    if (tap.tlp != Tlp()) out.add(sprmTTlp, int64_t{tap.tlp.flags} << 16 | uint16_t(tap.tlp.itl));
    // This must come before the shadings and details, as DefineCells starts with fresh cells.
    EncodeDefinition(tap, out);
    EncodeShadings(tap, out);
    EncodeCellDetails(tap, out);
    // Position and distances have a meaning only for a floating table.
    if (!tap.floats()) return;
    out.add(sprmTPc, tap.position.positionCode());
    out.add(sprmTDxaAbs, tap.position.dxaAbs).add(sprmTDyaAbs, tap.position.dyaAbs);
    for (size_t side = 0; side < kSideCount; ++side) out.add(kDistanceCodes[side], tap.distances[side]);
}

}  // namespace kx::doc
