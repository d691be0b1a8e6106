/*
 * Goes through the substream of a sheet once more and collects what the workbook does not store.
 * ReadSheetRules finds the start, and RulesReader::run passes one record after another to
 * readRecord until the end. The order of the records matters: the head of a format adds it to the
 * result and selects it through `m_format`, and the rules behind it are appended there, while CfEx
 * selects an earlier format by its number. Formulas become texts at once, seen from the first cell
 * of their range. A damaged record is dropped alone, and reading goes on with the next.
 */
#include "engine/office/xls/sheet_rules.h"

#include <map>

#include "engine/office/xls/formula_decoder.h"
#include "engine/office/xls/rule_looks_format.h"
#include "engine/office/xls/sheet_settings.h"
#include "engine/sheet/formula/formula_text.h"

namespace kx::xls {

using namespace sheet;

namespace {

// The block of the font has a fixed size and other parts may follow it in the same reader, so the
// unused fields must be skipped exactly.
void ReadFont(ByteReader& data, RuleLooks& looks) {
    using namespace dxfn;
    data.skip(kFontNameSize + sizeof(uint32_t));
    const uint32_t styles = data.u32();
    const uint16_t weight = data.u16();
    data.skip(sizeof(uint16_t));
    const uint8_t underline = data.u8();
    data.skip(3);
    const uint32_t color = data.u32();
    data.skip(sizeof(uint32_t));
    const uint32_t keptStyles = data.u32();
    data.skip(sizeof(uint32_t));
    // Declarators are initialized from left to right, so the mark of the underline is the first of
    // the two numbers.
    const bool keepsUnderline = data.u32(), keepsWeight = data.u32();
    data.skip(14);
    // A set bit in `keptStyles` means that the format leaves this style alone, so the member stays
    // empty. The test for bold below asks whether italic has a value, so an italic of false counts
    // too.
    if (!Bit(keptStyles, kItalic)) looks.italic = Bit(styles, kItalic);
    if (!Bit(keptStyles, kStrikeout)) looks.strikeout = Bit(styles, kStrikeout);
    // Bold and italic are one choice in the user interface, so some writers mark only one of them.
    if (!keepsWeight && looks.italic) looks.bold = weight >= kBoldWeight;
    if (!keepsUnderline) looks.underline = underline;
    if (IsStandardColor(color)) looks.fontColor = color;
}

// Styles take four bits each and colours seven. If `sides` is 0x21, the left line has style 1 and
// the right one style 2.
void ReadBorders(ByteReader& data, uint32_t parts, RuleLooks& looks) {
    using namespace dxfn;
    const uint32_t sides = data.u32(), more = data.u32();
    const auto line = [&](int keepsBit, int styleBit, uint32_t color) -> std::optional<BorderLine> {
        if (Bit(parts, keepsBit)) return std::nullopt;
        const uint32_t style = Bits(sides, styleBit, 4);
        // A line with a colour outside the standard ones is kept and gets the automatic colour. In
        // a fill, such a colour is left unset instead.
        return BorderLine{EnumOr(style, BorderStyle::slantDashDot, BorderStyle::thin),
                          IsStandardColor(color) ? color : kAutomaticForeground};
    };
    looks.left = line(kKeepsLeft, 0, Bits(sides, 16, 7));
    looks.right = line(kKeepsRight, 4, Bits(sides, 23, 7));
    looks.top = line(kKeepsTop, 8, Bits(more, 0, 7));
    looks.bottom = line(kKeepsBottom, 12, Bits(more, 7, 7));
}

void ReadFill(ByteReader& data, uint32_t parts, RuleLooks& looks) {
    using namespace dxfn;
    const uint32_t fill = data.u32();
    // For example, 0x068A0400 has the pattern 1, the pattern colour 10 and the fill colour 13.
    const uint32_t patternColor = Bits(fill, 16, 7), fillColor = Bits(fill, 23, 7);
    if (!Bit(parts, kKeepsPattern)) looks.pattern = static_cast<uint8_t>(Bits(fill, 10, 6));
    if (!Bit(parts, kKeepsPatternColor) && IsStandardColor(patternColor)) looks.patternColor = patternColor;
    if (!Bit(parts, kKeepsFillColor) && IsStandardColor(fillColor)) looks.fillColor = fillColor;
}

// 2.5.92
RuleLooks ReadLooks(ByteReader data) {
    using namespace dxfn;
    constexpr size_t kAlignmentSize = 8;
    // The bits tell which parts are present. The parts follow each other without offsets, so each
    // one must be read or skipped in this order, or the next would start at the wrong byte.
    const uint32_t parts = data.u32();
    const bool hasOwnNumberFormat = Bit(data.u16(), 0);
    if (Bit(parts, kHasNumberFormat)) {
        const size_t size = data.u16();
        // The size includes its own two bytes: 20 leaves 18 to skip. The minimum keeps a size of 0
        // or 1 from wrapping around to a huge number. Without an own format, the two bytes just
        // read are the whole part.
        if (hasOwnNumberFormat) data.skip(size - std::min(size, sizeof(uint16_t)));
    }
    RuleLooks looks;
    if (Bit(parts, kHasFont)) ReadFont(data, looks);
    if (Bit(parts, kHasAlignment)) data.skip(kAlignmentSize);
    if (Bit(parts, kHasBorders)) ReadBorders(data, parts, looks);
    if (Bit(parts, kHasFill)) ReadFill(data, parts, looks);
    return looks;
}

class RulesReader {
public:
    RulesReader(BiffReader& file, const SourceSheet& sheet)
        : m_file(file), m_records(file.records), m_sheet(sheet) {}

    SheetRules run() {
        SheetRules rules;
        while (m_records.nextRecord() && m_records.id() != Record::Eof) {
            try {
                // A rule is appended only after it has been read completely, so an exception
                // leaves no half of one behind.
                readRecord(rules);
            } catch (const DamagedData&) {
            }
        }
        // Formats can end up without rules if these were damaged or of an ignored kind. Removing
        // them shifts the indexes in `m_format` and `m_formats`, so it has to wait until the last
        // record is read.
        std::erase_if(rules.formats, [](const ConditionalFormat& format) { return format.rules.empty(); });
        return rules;
    }

private:
    void readRecord(SheetRules& rules) {
        constexpr size_t kFutureHeaderSize = 12;
        switch (m_records.id()) {
            // The Bof of the sheet itself was taken before run(), so this one starts a nested
            // substream. Its Eof would otherwise end the loop too early.
            case Record::Bof:
                m_records.skipSubstream();
                break;
            // Behind the longer header, the head has the same layout as that of CondFmt.
            case Record::CondFmt12:
                m_records.skip(kFutureHeaderSize);
                [[fallthrough]];
            case Record::CondFmt:
                readFormatHead(rules);
                break;
            case Record::Cf:
                // With `m_format` at SIZE_MAX no format is selected, and the rule is dropped.
                if (m_format < rules.formats.size())
                    rules.formats[m_format].rules.push_back(readRule(rules.formats[m_format].cells));
                break;
            // Has the number of the format to which the next rule belongs.
            case Record::CfEx: {
                m_records.skip(kFutureHeaderSize + sizeof(uint32_t));
                const auto format = m_formats.find(m_records.readUInt16());
                m_format = format == m_formats.end() ? SIZE_MAX : format->second;
                break;
            }
            case Record::Cf12:
                m_records.skip(kFutureHeaderSize);
                if (m_format < rules.formats.size()) readScale(rules.formats[m_format]);
                break;
            case Record::Dv:
                rules.validations.push_back(readValidation());
                break;
            case Record::WsBool:
                rules.totals = OutlineTotals::of(m_records.readUInt16());
                break;
            case Record::SheetExt: {
                m_records.skip(kFutureHeaderSize + sizeof(uint32_t));
                const uint32_t color = Bits(m_records.readUInt32(), 0, 7);
                if (IsStandardColor(color)) rules.tabColor = color;
                break;
            }
            case Record::HeaderFooter:
                m_records.skip(kFutureHeaderSize);
                readHeaders(rules.headers);
                break;
            default:
                break;
        }
    }

    // Takes over the headers only when the whole record has been read, so a damaged one leaves the
    // defaults.
    void readHeaders(OtherHeaders& headers) {
        bool isOfCustomView = false;
        // Goes on after the first byte that is not zero, so that the whole identifier is consumed.
        for (size_t byte = 0; byte < OtherHeaders::kViewIdSize; ++byte)
            isOfCustomView |= m_records.readByte() != 0;
        if (isOfCustomView) return;
        OtherHeaders read{.flags = static_cast<uint16_t>(Bits(m_records.readUInt16(), 0, 4)), .texts = {}};
        std::array<uint16_t, std::tuple_size_v<decltype(read.texts)>> lengths;
        // The four lengths come before the texts. A text of length 0 has no bytes in the record at
        // all, so trying to read it would consume part of the next one.
        for (uint16_t& length : lengths) length = m_records.readUInt16();
        for (size_t index = 0; index < lengths.size(); ++index)
            if (lengths[index] > 0) read.texts[index] = m_records.readLongString();
        headers = read;
    }

    // 2.5.56 CondFmtStructure
    void readFormatHead(SheetRules& rules) {
        constexpr size_t kBoundsSize = 8;
        // Cleared first, so that the rules behind a damaged head are not added to the format
        // before it.
        m_format = SIZE_MAX;
        m_records.skip(sizeof(uint16_t));
        // The lowest bit is a flag and the number is above it: 7 stands for the number 3.
        const auto number = static_cast<uint16_t>(Bits(m_records.readUInt16(), 1, 15));
        m_records.skip(kBoundsSize);
        rules.formats.push_back({readCells(), {}});
        // If a number occurs twice, CfEx finds the later format.
        m_format = m_formats[number] = rules.formats.size() - 1;
    }

    std::vector<xlsCellRange> readCells() {
        std::vector<xlsCellRange> cells;
        for (uint16_t count = m_records.readUInt16(); count > 0; --count)
            cells.push_back(ReadRange(m_records));
        // The callers use the first range as the base of their formulas, so the list must not be
        // empty.
        if (cells.empty()) throw DamagedData("a rule for no cells");
        return cells;
    }

    // Decodes the tokens like a shared formula at the top left cell of the range, so relative
    // references are resolved from there. The texts of a rule for B2:B9 are those that hold for
    // B2.
    RefString formulaText(std::span<const uint8_t> tokens, const xlsCellRange& cells) {
        if (tokens.empty()) return {};
        const CellPosition first = cells.topLeft();
        const FormulaPtr formula =
            DecodeFormula(tokens, tokens.size(), {FormulaOwner::Kind::sharedFormula, xlsCellRange(first)},
                          m_file.links, m_records);
        if (!formula) throw DamagedData("a rule with an unknown formula");
        // Cells of a deleted sheet may be on another one.
        xlsSheet& sheet = m_sheet.sheet ? *m_sheet.sheet : *m_file.workbook.getSheet(0);
        return formulaToText(*formula, FormulaSite(sheet, first.row, first.col));
    }

    // 2.4.42
    ConditionalRule readRule(std::span<const xlsCellRange> cells) {
        constexpr uint8_t kComparesValue = 1;
        const uint8_t kind = m_records.readByte(), comparison = m_records.readByte();
        const size_t first = m_records.readUInt16(), second = m_records.readUInt16();
        const std::vector<uint8_t> rest = m_records.readRest();
        if (rest.size() < first + second) throw DamagedData("a conditional format ends early");
        // The size of the looks is not stored, so the formulas are taken from the end and the
        // looks are what remains. Of 60 bytes with formulas of 5 and 3, the looks get the first
        // 52.
        const std::span<const uint8_t> formulas = std::span(rest).last(first + second);
        return {.comparison = kind == kComparesValue ? comparison : uint8_t{0},
                .formulas = {formulaText(formulas.first(first), cells[0]),
                             formulaText(formulas.subspan(first), cells[0])},
                .looks = ReadLooks(ByteReader(std::span(rest).first(rest.size() - first - second)))};
    }

    // 2.4.43. Other kinds are ignored.
    void readScale(ConditionalFormat& format) {
        constexpr size_t kPriorityAndTemplateSize = 5;
        const uint8_t kind = m_records.readByte();
        if (kind != RuleScale::colorScale && kind != RuleScale::dataBar && kind != RuleScale::iconSet) return;
        const std::vector<uint8_t> rest = m_records.readRest();
        ByteReader bytes(rest);
        bytes.skip(1);
        const size_t first = bytes.u16(), second = bytes.u16(), looksSize = bytes.u32();
        // Without looks, two unused bytes are in their place.
        bytes.skip(looksSize > 0 ? looksSize : sizeof(uint16_t));
        bytes.skip(first + second);
        bytes.skip(bytes.u16());  // a formula for when the rule is active
        bytes.skip(kPriorityAndTemplateSize);
        // The parameters of the template have their length in one byte before them. Behind them
        // the data of the scale begins.
        bytes.skip(bytes.u8());
        format.rules.push_back({.scale = ReadRuleScale(static_cast<RuleScale::Kind>(kind), bytes,
                                                       [&](std::span<const uint8_t> tokens) {
                                                           return formulaText(tokens, format.cells[0]);
                                                       })});
    }

    // 2.4.94
    ValidationRule readValidation() {
        ValidationRule rule{.options = m_records.readUInt32()};
        for (RefString* text : {&rule.promptTitle, &rule.errorTitle, &rule.prompt, &rule.error}) {
            *text = m_records.readLongString();
            // The format cannot store an empty text here and writes a single null character for
            // it.
            if (*text == RefString(char16_t{0})) *text = {};
        }
        std::array<std::vector<uint8_t>, 2> formulas;
        for (std::vector<uint8_t>& tokens : formulas) {
            const size_t size = m_records.readUInt16();
            m_records.skip(sizeof(uint16_t));
            tokens = m_records.readBytes(size);
        }
        rule.cells = readCells();
        // The cells are behind the formulas in the record, so the tokens are kept until the base
        // cell is known.
        for (size_t index = 0; index < formulas.size(); ++index)
            rule.formulas[index] = formulaText(formulas[index], rule.cells[0]);
        return rule;
    }

    BiffReader& m_file;
    BiffRecordStream& m_records;
    const SourceSheet& m_sheet;
    std::map<uint16_t, size_t> m_formats;  // by their numbers in the file
    size_t m_format = SIZE_MAX;            // the format of the next rule
};

}  // namespace

// Moves the record stream that `file` shares with its other readers, so it must not be called
// while one of them is in the middle of a sheet.
SheetRules ReadSheetRules(BiffReader& file, const SourceSheet& sheet) {
    if (!file.records.isBiff8()) return {};
    file.records.seek(file.positionOf(sheet));
    return file.records.nextRecordIf(Record::Bof) ? RulesReader(file, sheet).run() : SheetRules();
}

}  // namespace kx::xls
