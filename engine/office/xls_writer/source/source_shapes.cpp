/*
 * Cuts the drawing of a sheet into single shapes that can be saved again with few changes.
 * DrawingCollector joins the drawing data from the record stream and notes at which position the
 * object, text and chart records stood between its pieces; SourceShapes then divides both among
 * the top-level shapes. A SourceShape keeps the raw bytes and the offsets that readArt finds in
 * them, so anchors and picture numbers are later overwritten in place. Formulas in the inserted
 * records are updated through SourceFormulas.
 */
#include "engine/office/xls_writer/source/source_shapes.h"

#include "engine/office/art/art_records.h"
#include "engine/office/xls/chart/chart_records.h"
#include "engine/office/xls/older_objects.h"
#include "engine/office/xls/shape_codes.h"
#include "engine/office/xls_writer/shape_writer.h"

namespace kx::xls {

using namespace sheet;

namespace {

// readArt calls itself for each level, so this limits the use of the stack.
constexpr int kDeepestGroup = 64;

// ---- [MS-XLS] 2.4.181 Obj

enum Subrecord : uint16_t {
    kFtMacro = 0x04,
    kFtPictFmla = 0x09,
    kFtSbsFmla = 0x0E,
    kFtLbsData = 0x13,
    kFtCblsFmla = 0x14,
};
constexpr size_t kSubrecordHead = 4;

// 2.5.187 ObjFmla, without its size: the cells that a control is linked to, or a macro.
void UpdateObjectFormula(std::span<uint8_t> formula, const SourceFormulas& formulas,
                         const SourceSheet& sheet) {
    // The tokens follow two bytes with their size, whose top bit is not part of it, and four other
    // bytes: a size of 5 needs at least 11 bytes. Data too short for these six is left alone.
    constexpr size_t kTokens = 6;
    if (formula.size() < kTokens) return;
    const size_t size = Bits(ByteReader(formula).u16(), 0, 15);
    if (size > formula.size() - kTokens) throw DamagedData("the formula of a control ends early");
    formulas.bringUpToDate(formula.subspan(kTokens, size), &sheet);
}

// The same, with its size before and other data after it.
void UpdateSizedFormula(std::span<uint8_t> fields, const SourceFormulas& formulas, const SourceSheet& sheet) {
    if (fields.size() < sizeof(uint16_t)) return;
    const size_t size = ByteReader(fields).u16();
    // A size that does not fit leaves the record unchanged here, whereas UpdateObjectFormula
    // throws if the tokens end early.
    if (size <= fields.size() - sizeof(uint16_t))
        UpdateObjectFormula(fields.subspan(sizeof(uint16_t), size), formulas, sheet);
}

void UpdateObject(std::span<uint8_t> record, const SourceFormulas& formulas, const SourceSheet& sheet) {
    for (size_t at = 0; record.size() - at >= kSubrecordHead;) {
        ByteReader head(record.subspan(at, kSubrecordHead));
        const uint16_t kind = head.u16();
        // Cutting the size to what is left keeps `at` from passing the end, where the unsigned
        // subtraction in the loop condition would wrap.
        const size_t size = std::min<size_t>(head.u16(), record.size() - at - kSubrecordHead);
        const std::span<uint8_t> body = record.subspan(at + kSubrecordHead, size);
        if (kind == kFtMacro || kind == kFtSbsFmla || kind == kFtCblsFmla)
            UpdateObjectFormula(body, formulas, sheet);
        if (kind == kFtPictFmla) UpdateSizedFormula(body, formulas, sheet);
        // The size field of this subrecord is not a size, and it is the last one.
        if (kind == kFtLbsData)
            return UpdateSizedFormula(record.subspan(at + kSubrecordHead), formulas, sheet);
        at += kSubrecordHead + size;
    }
}

// 2.4.29: the source of a series or a title.
void UpdateChartSource(std::span<uint8_t> record, const SourceFormulas& formulas) {
    constexpr size_t kSizeField = 6;
    if (record.size() < kSizeField + sizeof(uint16_t)) return;
    const size_t size = ByteReader(record.subspan(kSizeField)).u16();
    const std::span<uint8_t> tokens = record.subspan(kSizeField + sizeof(uint16_t));
    if (size > tokens.size()) throw DamagedData("the formula of a chart ends early");
    // No own sheet is given, so only names and references with a sheet are updated.
    formulas.bringUpToDate(tokens.first(size), nullptr);
}

// ---- The records of a sheet

class DrawingCollector {
public:
    explicit DrawingCollector(BiffRecordStream& records) : m_records(records) {}

    // A Continue is more of the drawing after drawing data, and also after the objects, texts and
    // charts that interrupt it. After other records it is ignored, as are further ones directly
    // behind it. The Continue records with the characters and runs of a text, and the Eof of a
    // chart, do not get here, because insertText and insertChart consume them.
    void run() {
        bool continuesDrawing = false;
        while (m_records.nextRecord() && m_records.id() != Record::Eof) {
            const bool wasDrawing = std::exchange(continuesDrawing, true);
            switch (m_records.id()) {
                case Record::MsoDrawing:
                    addDrawing();
                    break;
                case Record::Continue:
                    if (wasDrawing) addDrawing();
                    continuesDrawing = wasDrawing;
                    break;
                case Record::Obj:
                    if (!IsOlderObject(m_records)) insert();
                    break;
                case Record::TxO:
                    insertText();
                    break;
                case Record::Bof:
                    insertChart();
                    break;
                default:
                    continuesDrawing = false;
            }
        }
    }

    std::vector<uint8_t> drawing;
    // In ascending order, with each position only once; the SourceShapes constructor relies on
    // this order.
    std::vector<SourceShape::Insertion> insertions;

private:
    std::vector<uint8_t> recordData() { return m_records.readBytes(m_records.left()); }

    void addDrawing() {
        const std::vector<uint8_t> data = recordData();
        drawing.insert(drawing.end(), data.begin(), data.end());
    }

    void insert() {
        // Records with no drawing data between them share an insertion. This keeps the parts of a
        // text behind its TxO record, where text() looks for them.
        if (insertions.empty() || insertions.back().position != drawing.size())
            insertions.push_back({drawing.size(), {}});
        insertions.back().records.push_back({m_records.id(), recordData()});
    }

    // 2.4.329: its characters and its runs are in Continue records.
    void insertText() {
        constexpr size_t kLengthField = 10;
        insert();
        ByteReader fields(insertions.back().records.back().data);
        fields.skip(kLengthField);
        size_t length = fields.u16(), runsSize = fields.u16();
        // An empty text has no Continue records of its own, so one that follows is left for the
        // drawing.
        if (length == 0) return;
        while (length > 0 && m_records.nextRecordIf(Record::Continue)) {
            insert();
            const std::vector<uint8_t>& part = insertions.back().records.back().data;
            // A part starts with a flag byte: 11 bytes hold 10 narrow or 5 wide characters.
            const size_t width = !part.empty() && Bit(part[0], 0) ? 2 : 1;
            length -= std::min(length, part.empty() ? 0 : (part.size() - 1) / width);
        }
        while (runsSize > 0 && m_records.nextRecordIf(Record::Continue)) {
            insert();
            runsSize -= std::min(runsSize, insertions.back().records.back().data.size());
        }
    }

    void insertChart() {
        insert();
        std::ranges::move(ReadRawSubstream(m_records), std::back_inserter(insertions.back().records));
    }

    BiffRecordStream& m_records;
};

}  // namespace

// The Bof of the substream must have been read already, hence the initial depth of 1. A nested Bof
// raises it to 2, so that the nested Eof does not end the loop. The result lacks the first Bof but
// includes the last Eof.
std::vector<RawRecord> ReadRawSubstream(BiffRecordStream& source) {
    std::vector<RawRecord> records;
    for (int depth = 1; depth > 0;) {
        if (!source.nextRecord()) throw DamagedData("a chart has no end");
        depth += (source.id() == Record::Bof) - (source.id() == Record::Eof);
        records.push_back({source.id(), source.readBytes(source.left())});
    }
    return records;
}

void UpdateFormulas(RawRecord& record, const SourceFormulas& formulas, const SourceSheet& sheet) {
    if (record.id == Record::Obj) UpdateObject(record.data, formulas, sheet);
    if (static_cast<ChartRecordId>(record.id) == ChartRecordId::Brai)
        UpdateChartSource(record.data, formulas);
}

// ---- One shape

SourceShape::SourceShape(std::span<const uint8_t> art, std::vector<Insertion> insertions)
    : m_art(art.begin(), art.end()), m_insertions(std::move(insertions)) {
    readArt(ByteReader(m_art), 0, 0);
    if (m_ids.empty()) throw DamagedData("a shape without an id");
}

// `start` is the offset of `records` in m_art, so the saved positions count from the beginning of
// m_art at every depth. With headers of 8 bytes, the first record inside a container at 0 is at 8
// and its body at 16.
void SourceShape::readArt(ByteReader records, size_t start, int depth) {
    constexpr size_t kPropertySize = 6, kAnchorSize = 18;
    if (depth > kDeepestGroup) throw DamagedData("groups of shapes are nested too deeply");
    for (size_t at = records.position(); auto record = art::NextRecord(records); at = records.position()) {
        const size_t body = start + at + art::RecordHeader::kSize;
        switch (record->type) {
            case art::kSpgrContainer:
            case art::kSpContainer:
                readArt(record->body, body, depth + 1);
                break;
            case art::kFSP:
                m_ids.push_back(record->body.u32());
                break;
            case art::kFOPT:
            case art::kSecondaryFOPT:
            case art::kTertiaryFOPT:
                // The instance is the number of properties, each with 2 bytes of id and 4 of
                // value. Properties that the body is too short for are not noted.
                for (size_t index = 0; index < record->instance; ++index)
                    if ((index + 1) * kPropertySize <= record->body.left())
                        m_properties.push_back(body + index * kPropertySize);
                break;
            case art::kClientAnchor:
                // Only the first sufficiently long anchor counts. An offset of 0 can mean none,
                // because a body comes after a header. The two bytes before the corners are
                // skipped.
                if (m_corners == 0 && record->body.left() >= kAnchorSize) m_corners = body + sizeof(uint16_t);
                break;
            default:
                break;
        }
    }
}

std::vector<SourceShape::Object> SourceShape::objects() const {
    std::vector<Object> objects;
    for (const Insertion& insertion : m_insertions) {
        for (const RawRecord& record : insertion.records) {
            // The type, id and flags are taken from the start of the first subrecord, so 4 + 6 =
            // 10 bytes are needed.
            if (record.id != Record::Obj || record.data.size() < kSubrecordHead + 6) continue;
            ByteReader fields(record.data);
            fields.skip(kSubrecordHead);
            const auto type = static_cast<ObjectType>(fields.u16());
            const uint16_t id = fields.u16();
            objects.push_back(
                {type, id, (fields.u16() & kMadeByApplication) != 0, ListPurposeOf(record.data)});
        }
    }
    return objects;
}

std::u16string SourceShape::text() const {
    constexpr size_t kLengthField = 10;
    std::u16string text;
    for (const Insertion& insertion : m_insertions) {
        if (insertion.records.front().id != Record::TxO) continue;
        const size_t length = ByteReader(insertion.records.front().data).partAt(kLengthField, 2).u16();
        // Each part has its own flag byte, so narrow and wide parts can be mixed. The length keeps
        // the runs, which follow in the same insertion, from being taken for text.
        for (const RawRecord& record : std::span(insertion.records).subspan(1)) {
            ByteReader part(record.data);
            for (const bool isWide = !part.atEnd() && Bit(part.u8(), 0);
                 text.size() < length && part.left() > isWide;)
                text += isWide ? part.u16() : part.u8();
        }
        break;
    }
    return text;
}

std::optional<xlsClientAnchor> SourceShape::anchor() const {
    if (m_corners == 0) return std::nullopt;
    ByteReader corners(std::span<const uint8_t>(m_art).subspan(m_corners));
    return ReadClientAnchor(corners);
}

void SourceShape::setAnchor(const xlsClientAnchor& anchor) {
    if (m_corners == 0) return;
    const ByteWriter corners = CornersOf(anchor);
    // The bytes are overwritten without moving others, so the saved positions of the properties
    // stay valid.
    std::ranges::copy(corners.data(), m_art.begin() + m_corners);
}

void SourceShape::updateFormulas(const SourceFormulas& formulas, const SourceSheet& sheet) {
    for (Insertion& insertion : m_insertions)
        for (RawRecord& record : insertion.records) UpdateFormulas(record, formulas, sheet);
}

void SourceShape::renumberPictures(const std::function<uint32_t(uint32_t)>& newNumberOf) {
    constexpr uint16_t kIdBits = 0x3FFF, kIsPicture = 0x4000, kIsComplex = 0x8000;
    // Some programs do not mark them.
    const auto isKnownPicture = [](uint16_t id) {
        const auto property = static_cast<art::Property>(id & kIdBits);
        return property == art::Property::pib || property == art::Property::fillBlip;
    };
    for (const size_t property : m_properties) {
        ByteReader fields(std::span<const uint8_t>(m_art).subspan(property));
        const uint16_t id = fields.u16();
        const uint32_t number = fields.u32();
        // The value of a complex property is the size of its data and not a picture number, and 0
        // stands for no picture.
        if (!((id & kIsPicture) || isKnownPicture(id)) || (id & kIsComplex) || number == 0) continue;
        ByteWriter renumbered;
        renumbered.u32(newNumberOf(number));
        std::ranges::copy(renumbered.data(), m_art.begin() + property + sizeof id);
    }
}

// Goes by the value alone and not by the id of the property: 0x08000012 adds the palette index
// 0x12.
void SourceShape::addColorsTo(std::set<ColorValue>& colors) const {
    constexpr uint32_t kIsPaletteIndex = 0x08;
    for (const size_t property : m_properties) {
        const uint32_t value = ByteReader(m_art).partAt(property + 2, 4).u32();
        if (value >> 24 == kIsPaletteIndex) colors.insert(value & 0xFFFFFF);
    }
}

// ---- All of them

SourceShapes::SourceShapes(BiffRecordStream& sheet) {
    DrawingCollector collector(sheet);
    collector.run();
    const std::span<const uint8_t> art = collector.drawing;
    auto insertion = collector.insertions.begin();

    // A shape gets the insertions after `start` up to and including `end`, since its records come
    // behind its bytes. For a shape from 100 to 220, an Obj at 220 gets position 120 within the
    // shape, while one at 100 belongs to what came before. The shapes must be added in order,
    // because `insertion` only moves forward.
    const auto addShape = [&](size_t start, size_t end) {
        std::vector<SourceShape::Insertion> own;
        for (; insertion != collector.insertions.end() && insertion->position <= end; ++insertion) {
            if (insertion->position <= start) continue;
            insertion->position -= start;
            own.push_back(std::move(*insertion));
        }
        shapes.emplace_back(art.subspan(start, end - start), std::move(own));
    };
    ByteReader top(art);
    const auto container = art::NextRecord(top);
    if (!container || container->type != art::kDgContainer) return;
    ByteReader records = container->body;
    // `at` counts from the start of the whole drawing, so the header of the container is added to
    // the position in its body.
    for (size_t at = art::RecordHeader::kSize; auto record = art::NextRecord(records);
         at = art::RecordHeader::kSize + records.position()) {
        if (record->type == art::kFDG) drawing = record->instance;
        if (record->type == art::kSolverContainer)
            connections.assign(art.begin() + at, art.begin() + art::RecordHeader::kSize + records.position());
        if (record->type != art::kSpgrContainer) continue;
        // The first shape is the drawing itself.
        const size_t start = at + art::RecordHeader::kSize;
        ByteReader& members = record->body;
        art::NextRecord(members);
        // The condition steps over the member, so the position afterwards is its end. A group is a
        // single member here and stays whole.
        for (size_t member = members.position(); art::NextRecord(members); member = members.position())
            addShape(start + member, start + members.position());
    }
}

}  // namespace kx::xls
