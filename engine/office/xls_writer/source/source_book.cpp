/*
 * Gathers what the writer can carry over from the original XLS file, and answers its queries about
 * it for each sheet. The constructor goes over the record stream in several passes: globals,
 * sheets, copies of sheets, then rules that moved with cut cells. The passes filter records
 * through a RecordMover, which updates or drops them, and the results for sheets are stored in
 * m_sheets. Afterwards the lookups work on this map, and some compare it with the present sheet so
 * that changed content is not taken from the file. The passes share one stream, so each has to
 * seek before it reads.
 */
#include "engine/office/xls_writer/source/source_book.h"

#include <algorithm>
#include <iterator>

#include "engine/office/xls_writer/link_writer.h"
#include "engine/office/xls_writer/source/format_extensions.h"
#include "engine/office/xls_writer/source/record_mover.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::xls {

using namespace sheet;

namespace {

// The present ranges of the tables ([MS-XLS] 2.4.113).
// Whether the cell is in a table of these records, or in a pivot table.
bool IsInTable(const KeptRecords& records, CellPosition cell, bool isPivotTable) {
    return std::ranges::any_of(records.entries(), [&](const KeptRecords::Entry& entry) {
        const bool isTable = isPivotTable ? entry.id == Record::SxView
                                          : entry.id == Record::Feature11 || entry.id == Record::Feature12;
        // A table record has four flag bytes before its range, while a pivot table record begins
        // with it. A record too short for its range counts as no table.
        const size_t start = isPivotTable ? 0 : sizeof(uint32_t);
        if (!isTable || entry.data.size() < start + 4 * sizeof(uint16_t)) return false;
        ByteReader range = ByteReader(entry.data).partAt(start, 4 * sizeof(uint16_t));
        const int32_t firstRow = range.u16(), lastRow = range.u16(), firstCol = range.u16();
        return xlsCellRange{firstRow, firstCol, lastRow, range.u16()}.contains(cell.row, cell.col);
    });
}

// [MS-XLS] SXPI: a field above a pivot table names the list from which its page is chosen.
bool IsListOfPage(const KeptRecords& records, uint16_t objectId) {
    for (const KeptRecords::Entry& entry : records.entries()) {
        if (entry.id != Record::SxPi) continue;
        // Each field takes 6 bytes with the object id in the last two; an incomplete group at the
        // end is ignored.
        for (ByteReader fields(entry.data); fields.left() >= 3 * sizeof(uint16_t);) {
            fields.skip(2 * sizeof(uint16_t));
            if (fields.u16() == objectId) return true;
        }
    }
    return false;
}

// New ones are written for a filter, and the list of a validated cell is made when it is selected.
bool IsMadeAnew(const SourceShape& shape, const KeptRecords& records) {
    const SourceShape::Object list = shape.objects().front();
    const CellPosition cell = shape.anchor()->topLeft();
    switch (list.list) {
        case ListPurpose::pivotPage:
            return !IsListOfPage(records, list.id);
        case ListPurpose::pivotField:
            return !IsInTable(records, cell, true);
        default:
            // A list made by the application or for a filter is kept only inside a table: one at a
            // cell outside every Feature11 and Feature12 range is made anew.
            return (list.isMadeByApplication || list.list == ListPurpose::autoFilter) &&
                   !IsInTable(records, cell, false);
    }
}

void CountValidations(KeptRecords& records) {
    constexpr size_t kObjectField = 10, kCountField = 14;
    const auto isRule = [](const KeptRecords::Entry& entry) { return entry.id == Record::Dv; };
    const auto count = static_cast<uint32_t>(std::ranges::count_if(records.entries(), isRule));
    for (KeptRecords::Entry& entry : records.entries()) {
        if (entry.id != Record::DVal || entry.data.size() < kCountField + sizeof(uint32_t)) continue;
        // The arrow of a validation list is created again whenever its cell is selected.
        ByteWriter fields;
        // The result has 18 bytes: the first 10 as they were, 4 that name no object, and the
        // count.
        fields.bytes(std::span(entry.data).first(kObjectField)).u32(UINT32_MAX).u32(count);
        entry.data.assign(fields.data().begin(), fields.data().end());
    }
}

// Queries, tables, pivot tables, custom views and names for macros: they have names or ids that only one
// sheet may have.
bool IsOfOneSheet(const KeptRecords::Entry& entry) {
    constexpr Record kRecords[] = {Record::Qsi,       Record::CodeName,  Record::WebPub,
                                   Record::FeatHdr11, Record::Feature11, Record::Feature12};
    return entry.place == KeptPlace::pivotTables || entry.place == KeptPlace::customViews ||
           std::ranges::count(kRecords, entry.id) > 0;
}

// DVal is not in the list because it is the head of the validation and not a rule; readMovedRules
// lets it pass separately.
bool IsRule(Record id) {
    using enum Record;
    constexpr Record kRecords[] = {CondFmt, Cf, CondFmt12, Cf12, CfEx, Dv};
    return std::ranges::count(kRecords, id) > 0;
}

// Conditional formats are numbered, and the extensions of a format name its number.
uint16_t NumbersInUse(const KeptRecords& records) {
    constexpr size_t kNumber = sizeof(uint16_t), kFutureHeaderSize = 12;
    // This becomes the highest number plus one, not the number of formats: numbers 1 and 4 give 5,
    // so that raised numbers cannot meet those in use.
    uint16_t count = 0;
    for (const KeptRecords::Entry& entry : records.entries()) {
        const bool isWide = entry.id == Record::CondFmt12;
        // The number follows a field of two bytes, and in the wide record also the 12 bytes of the
        // newer header, so it is at 2 or 14.
        const size_t place = kNumber + (isWide ? kFutureHeaderSize : 0);
        if ((entry.id != Record::CondFmt && !isWide) || entry.data.size() < place + sizeof(uint16_t))
            continue;
        const uint32_t number = Bits(ByteReader(entry.data).partAt(place, sizeof(uint16_t)).u16(), 1, 15);
        count = std::max(count, static_cast<uint16_t>(number + 1));
    }
    return count;
}

// Rules that came with cells from another sheet, each behind those of its kind.
void AddRules(KeptRecords& records, KeptRecords moved) {
    using Entry = KeptRecords::Entry;
    std::vector<Entry>&own = records.entries(), &others = moved.entries();
    // One head goes before all validation.
    if (records.find(Record::DVal) || !moved.find(Record::Dv))
        std::erase_if(others, [](const Entry& entry) { return entry.id == Record::DVal; });
    // The moved records are split in place into formats, CfEx records with what follows them, and
    // validation.
    const auto validation =
        std::ranges::stable_partition(
            others, [](KeptPlace place) { return place == KeptPlace::rules; }, &Entry::place)
            .begin();
    const auto extensions = std::ranges::find(others.begin(), validation, Record::CfEx, &Entry::id);
    // Inserting into own invalidates its iterators, so the place is looked up on each call.
    // Records of custom views do not count as a match; without a match the entries go to the end.
    const auto add = [&](Record before, size_t behind, auto first, auto last) {
        const auto place = std::ranges::find_if(own, [before](const Entry& entry) {
            return entry.id == before && entry.place != KeptPlace::customViews;
        });
        own.insert(place == own.end() ? place : place + static_cast<ptrdiff_t>(behind),
                   std::make_move_iterator(first), std::make_move_iterator(last));
    };
    // Moved formats go before the first CfEx record of the sheet, so that their heads precede the
    // extensions that name them.
    add(Record::CfEx, 0, others.begin(), extensions);
    own.insert(own.end(), std::make_move_iterator(extensions), std::make_move_iterator(validation));
    // The 1 puts the rules right behind the sheet's own DVal. If it has none, the moved ones go to
    // the end, led by the DVal that came with them.
    add(Record::DVal, 1, validation, others.end());
}

// The first record also has the indexes of the last selected and the shown scenario.
void CountScenarios(KeptRecords& records) {
    const auto count = std::ranges::count(records.entries(), Record::Scenario, &RawRecord::id);
    std::erase_if(records.entries(), [&](KeptRecords::Entry& entry) {
        if (entry.id != Record::ScenMan) return false;
        ByteReader before(entry.data);
        if (before.left() < 3 * sizeof(uint16_t) || before.u16() == count) return false;
        ByteWriter fields;
        // The calls on the left are finished before the argument is evaluated, so fields.size() is
        // 6 and the old count and indexes are replaced. The indexes go to 0 because a dropped
        // scenario may have shifted them.
        fields.u16(count).u16(0).u16(0).bytes(std::span(entry.data).subspan(fields.size()));
        entry.data.assign(fields.data().begin(), fields.data().end());
        return count == 0;
    });
}

}  // namespace

std::unique_ptr<SourceBook> SourceBook::of(xlsWorkbook& workbook, LinkWriter& links) {
    auto* file = dynamic_cast<BiffReader*>(workbook.source());
    if (!file || !file->records.isBiff8()) return nullptr;
    return std::unique_ptr<SourceBook>(new SourceBook(*file, links));
}

SourceBook::SourceBook(BiffReader& file, LinkWriter& links) : m_file(file) {
    for (uint16_t index = 0; const xlsExternSheet* sheets = file.links.externSheet(index); ++index)
        links.indexOf(*sheets);
    readGlobals(links);
    const SourceFormulas formulas(file, links);
    // Originals come first, then copies. Sheets deleted from the workbook have no sheet pointer
    // and are skipped.
    for (const SourceSheet& sheet : file.cells.sheets())
        if (sheet.sheet) readSheet(sheet, file.positionOf(sheet), formulas);
    for (const auto& sheet : file.workbook.sheets()) {
        const SourceSheet* source = file.cells.find(*sheet);
        if (source && source->original) readSheet(*source, file.positionOf(*source), formulas);
    }
    // This comes last because the moved rules are added to the records that the loops above have
    // stored, and are numbered after them.
    for (const auto& sheet : file.workbook.sheets())
        for (const SourceSheet* origin : file.cells.originsOf(*sheet))
            readMovedRules(*sheet, *origin, formulas);
}

// Damaged records can be kept unchanged as long as the cells have not moved.
bool SourceBook::staysDespiteDamage() {
    // Callers keep the damaged item if this is true. Otherwise they drop it, and the loss is
    // recorded here, so calling this has a side effect.
    const bool stays = m_file.cells.areInPlace();
    m_hasLoss |= !stays;
    return stays;
}

void SourceBook::readGlobals(LinkWriter& links) {
    const SourceFormulas formulas(m_file, links);
    RecordMover mover(m_file.cells, formulas, nullptr);
    const auto update = [&](KeptRecords::Entry& entry) {
        try {
            ByteReader data(entry.data);
            if (entry.id == Record::Format) readNumberFormat(data);
            if (entry.id == Record::Style) m_namedFormats.insert(Bits(data.u16(), 0, 12));
            if (entry.id == Record::RRTabId) entry.data = sheetIdsToday(data);
            return mover.move(entry.id, entry.data);
        } catch (const DamagedData&) {
            return staysDespiteDamage();
        }
    };
    m_file.records.seek(0);
    m_file.records.nextRecord();
    m_globals = KeptRecords(m_file.records, false, update);
    m_hasFormatExtensions = HasValidExtensions(m_file.records);
}

// [MS-XLS] 2.4.126 Format
void SourceBook::readNumberFormat(ByteReader data) {
    xlsStringBuffer& code = m_numberFormats[data.u16()];
    size_t length = data.u16();
    const bool hasWideUnits = Bit(data.u8(), 0);
    for (; length > 0; --length) code += static_cast<char16_t>(hasWideUnits ? data.u16() : data.u8());
}

void SourceBook::readSheet(const SourceSheet& source, size_t position, const SourceFormulas& formulas) {
    BiffRecordStream& records = m_file.records;
    records.seek(position);
    if (!records.nextRecordIf(Record::Bof)) return;
    const bool isCopy = source.original != nullptr,
               isChart = source.sheet->sheetKind == SheetKind::chartSheet;
    if (isCopy && isChart) return;
    Sheet& sheet = m_sheets[source.sheet];
    sheet.source = &source;
    if (isChart) return readChartSheet(sheet, formulas);

    readFormulas(sheet, formulas);
    RecordMover mover(m_file.cells, formulas, &source);
    sheet.records = KeptRecords(records, true, [&](KeptRecords::Entry& entry) {
        try {
            // For a copy, records tied to one sheet are dropped before they are moved, so damage
            // in them is not counted as loss.
            return !(isCopy && IsOfOneSheet(entry)) && mover.move(entry.id, entry.data);
        } catch (const DamagedData&) {
            return staysDespiteDamage();
        }
    });
    for (const KeptRecords::Entry& entry : sheet.records.entries()) AddColorsOf(entry, m_colors);
    CountValidations(sheet.records);
    CountScenarios(sheet.records);
    if (isCopy) {
        std::erase_if(sheet.records.entries(), IsOfOneSheet);
        return;
    }
    const auto* drawing = m_file.drawings.drawingOf(*source.sheet);
    if (!drawing || drawing->shapeIds.empty()) return;
    // Reading the records has used up the stream, so the sheet is read a second time for its
    // shapes, from behind its Bof record.
    records.seek(position);
    records.nextRecord();
    readShapes(sheet, formulas);
}

// Cells that were cut on another sheet have brought them along.
void SourceBook::readMovedRules(const xlsSheet& target, const SourceSheet& origin,
                                const SourceFormulas& formulas) {
    m_file.records.seek(m_file.positionOf(origin));
    if (target.sheetKind == SheetKind::chartSheet || !m_file.records.nextRecordIf(Record::Bof)) return;
    // A sheet without an entry gets one here, possibly with a null source; an existing entry keeps
    // its records.
    Sheet& sheet = m_sheets.try_emplace(&target, Sheet{.source = m_file.cells.find(target)}).first->second;
    // If the sheet has numbers up to 4, the moved format 0 becomes 5.
    RecordMover mover(m_file.cells, formulas, origin, target, NumbersInUse(sheet.records));
    KeptRecords moved(m_file.records, true, [&](KeptRecords::Entry& entry) {
        try {
            return (IsRule(entry.id) || entry.id == Record::DVal) && mover.move(entry.id, entry.data);
        } catch (const DamagedData&) {
            // These cells have changed sheets, so a damaged rule cannot stay as it was and is
            // dropped in any case.
            m_hasLoss = true;
            return false;
        }
    });
    for (const KeptRecords::Entry& entry : moved.entries()) AddColorsOf(entry, m_colors);
    AddRules(sheet.records, std::move(moved));
    CountValidations(sheet.records);
}

void SourceBook::readFormulas(Sheet& sheet, const SourceFormulas& formulas) {
    // Unread formulas are filed under the sheet that was read, so a copy of a copy is followed
    // back to it.
    const SourceSheet* first = sheet.source;
    while (first->original) first = &first->original->sheet;
    const auto unread = m_file.unreadFormulas.find(first->sheet);
    if (unread == m_file.unreadFormulas.end()) return;
    // The formula is taken by value, because every copy of the sheet has to update the original
    // tokens for itself.
    for (UnreadFormula formula : unread->second) {
        const auto place = m_file.cells.placeOf(*sheet.source, xlsCellRange(formula.cell));
        if (!place || place->sheet != sheet.source->sheet) continue;
        try {
            formulas.bringUpToDate(std::span(formula.bytes).first(formula.tokenLength), sheet.source);
            sheet.formulas.emplace(place->range.topLeft(), std::move(formula));
        } catch (const DamagedData&) {
            // Unlike a record, a damaged formula is not kept even if the cells are in place; it
            // then just does not count as loss.
            m_hasLoss |= !m_file.cells.areInPlace();
        }
    }
}

void SourceBook::readShapes(Sheet& sheet, const SourceFormulas& formulas) {
    try {
        sheet.shapes = SourceShapes(m_file.records);
    } catch (const DamagedData&) {
        m_hasLoss = true;
    }
    std::erase_if(sheet.shapes.shapes, [&](SourceShape& shape) {
        try {
            shape.updateFormulas(formulas, *sheet.source);
            shape.addColorsTo(m_colors);
            return false;
        } catch (const DamagedData&) {
            return !staysDespiteDamage();
        }
    });
    const auto* read = m_file.drawings.drawingOf(*sheet.source->sheet);
    for (const SourceShape& shape : sheet.shapes.shapes) {
        // The position of the shape id in the list is also the index of the anchor; a shape that
        // is not in the list gets the size of the list.
        const size_t anchor = std::ranges::find(read->shapeIds, shape.id()) - read->shapeIds.begin();
        if (anchor < read->shapeIds.size() &&
            read->objects.isAsRead(anchor, *sheet.source->sheet, m_file.cells))
            for (const xlsShapeBase* object : read->objects.objectsOf(anchor)) m_keptObjects.insert(object);
    }
}

void SourceBook::readChartSheet(Sheet& sheet, const SourceFormulas& formulas) {
    const xlsSheet& today = *sheet.source->sheet;
    const auto* drawing = m_file.drawings.drawingOf(today);
    if (!drawing || !drawing->objects.isAsRead(0, today, m_file.cells)) return;
    // With more than its chart it is written as a worksheet.
    if (xlsDrawingList::objectsOf(today).size() > 1 || today.cells.getLastUsedRow() >= 0 ||
        !today.comments.comments.empty())
        return;
    try {
        sheet.chart = ReadRawSubstream(m_file.records);
        for (RawRecord& record : sheet.chart) UpdateFormulas(record, formulas, *sheet.source);
        // This comes after the formulas, so that a damaged chart is not marked as kept.
        for (const xlsShapeBase* object : drawing->objects.objectsOf(0)) m_keptObjects.insert(object);
    } catch (const DamagedData&) {
        sheet.chart.clear();
    }
}

// [MS-XLS] 2.4.241 RRTabId: the ids by which custom views and the change history refer to sheets.
std::vector<uint8_t> SourceBook::sheetIdsToday(ByteReader before) const {
    std::map<const xlsSheet*, uint16_t> ids;
    // The ids match the sheets of the file by position. The highest one also counts if its sheet
    // is deleted, so it is not given out again: with ids 1, 3, 2, the second sheet deleted and one
    // added at the end, the result is 1, 2, 4.
    uint16_t last = 0;
    for (const SourceSheet& sheet : m_file.cells.sheets()) {
        if (before.left() < sizeof(uint16_t)) break;
        const uint16_t id = before.u16();
        last = std::max(last, id);
        if (sheet.sheet) ids[sheet.sheet] = id;
    }
    ByteWriter today;
    for (const auto& sheet : m_file.workbook.sheets()) {
        const auto id = ids.find(sheet.get());
        today.u16(id != ids.end() ? id->second : ++last);
    }
    return {today.data().begin(), today.data().end()};
}

const SourceBook::Sheet* SourceBook::find(const xlsSheet& sheet) const {
    const auto found = m_sheets.find(&sheet);
    return found == m_sheets.end() ? nullptr : &found->second;
}

const KeptRecords& SourceBook::recordsOf(const xlsSheet& sheet) const {
    static const KeptRecords kNone;
    const Sheet* source = find(sheet);
    return source ? source->records : kNone;
}

const UnreadFormula* SourceBook::unreadFormulaAt(const xlsSheet& sheet, CellPosition cell) const {
    const Sheet* source = find(sheet);
    if (!source || source->formulas.empty()) return nullptr;
    const auto formula = source->formulas.find(cell);
    // The old formula counts only while the cell still has the value it had in the file; a changed
    // value gives null.
    const bool hasResult =
        formula != source->formulas.end() && sheet.valueAt(cell.row, cell.col) == formula->second.result;
    return hasResult ? &formula->second : nullptr;
}

const std::vector<RawRecord>& SourceBook::chartSheetOf(const xlsSheet& sheet) const {
    static const std::vector<RawRecord> kNone;
    const Sheet* source = find(sheet);
    return source ? source->chart : kNone;
}

// ---- Drawings

SourceShapes* SourceBook::shapesOf(const xlsSheet& sheet) {
    const auto found = m_sheets.find(&sheet);
    // A drawing id of 0 means that no shapes were read.
    return found == m_sheets.end() || found->second.shapes.drawing == 0 ? nullptr : &found->second.shapes;
}

std::vector<DrawnItem> SourceBook::arrangeShapes(const xlsSheet& sheet,
                                                 std::span<const xlsShapeBase* const> objects) {
    SourceShapes* shapes = shapesOf(sheet);
    const auto* read = m_file.drawings.drawingOf(sheet);
    if (shapes && read) {
        // Shapes exist only if readShapes has filled them, which needs a source, so file.source is
        // not null here.
        const Sheet& file = *find(sheet);
        return ArrangeShapes(objects, *read, *shapes, m_file.cells, *file.source,
                             [&](const SourceShape& shape) { return IsMadeAnew(shape, file.records); });
    }
    std::vector<DrawnItem> items;
    for (const xlsShapeBase* object : objects) items.push_back({object});
    return items;
}

SourceShape* SourceBook::boxOf(const xlsSheet& sheet, const CellCommentRecord& comment) {
    SourceShapes* shapes = shapesOf(sheet);
    if (!shapes || comment.objectId == 0) return nullptr;
    const auto box = std::ranges::find_if(shapes->shapes, [&](const SourceShape& shape) {
        const std::vector<SourceShape::Object> objects = shape.objects();
        return objects.size() == 1 && objects[0].type == ObjectType::comment &&
               objects[0].id == comment.objectId;
    });
    // If the text has been changed, the old box is not used.
    return box != shapes->shapes.end() && RefString(box->text()) == comment.text() ? &*box : nullptr;
}

// Some files store a smaller count than the ids they use.
std::vector<art::COfficeArtReader::IdCluster> SourceBook::idClusters() const {
    constexpr uint32_t kMostClusters = 1 << 16;
    std::vector<art::COfficeArtReader::IdCluster> clusters = m_file.drawings.group().idClusters();
    for (const auto& [sheet, source] : m_sheets) {
        for (const SourceShape& shape : source.shapes.shapes) {
            for (const uint32_t id : shape.allIds()) {
                // Clusters count from 1 in the list. With 1024 ids to a cluster, id 2050 is in
                // cluster 2 and needs a count of 3 there; ids below 1024 belong to none.
                const uint32_t cluster = id / kIdsPerCluster, used = id % kIdsPerCluster + 1;
                if (cluster == 0 || cluster > kMostClusters) continue;
                // Clusters skipped on the way are given to the same drawing with a count of 0, and
                // the next line raises a count but does not lower it.
                if (cluster > clusters.size()) clusters.resize(cluster, {source.shapes.drawing, 0});
                clusters[cluster - 1].shapeCount = std::max(clusters[cluster - 1].shapeCount, used);
            }
        }
    }
    return clusters;
}

WorkbookStorage SourceBook::openStorage() const {
    // A reader without a file gives an empty storage.
    if (!m_file.file) return {};
    WorkbookStorage storage(m_file.file);
    // The copy of the workbook for older programs, and signatures, are no longer valid.
    for (std::u16string_view name : {u"Book", u"_signatures", u"_xmlsignatures"}) storage.remove(name);
    return storage;
}

}  // namespace kx::xls
