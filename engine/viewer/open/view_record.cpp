/*
 * Keeps a file of view positions, with one record of fixed size per document, ordered from the
 * oldest to the latest. SaveViewRecord takes the place from CurrentPlace, merges it with the
 * stored record of the same path and rewrites the whole file; loadPosition finds a record again
 * and returns it if the document is unchanged. ReadRecord and WriteRecord describe the same bytes
 * and must be changed together. Damage ends the reading, but the records before it are still used.
 */
#include "engine/viewer/open/view_record.h"

#include <algorithm>
#include <limits>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/file.h"
#include "engine/common/text/utf8.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// Numbers in this file are big-endian, texts are padded with zeros.
constexpr std::string_view kSignature("Vexalune_info_file", 19);
constexpr std::string_view kLabelStart = "<LABEL>";
constexpr std::string_view kLabelEnd = "</LABEL>";
constexpr size_t kPathSize = 1024;
constexpr size_t kLabelSize = 256;
// The path takes 1024 bytes, the numbers and filler 21, the start mark 7, the label 256 and the
// end mark 8. A change to any field must change this sum too.
constexpr size_t kRecordSize = 1316;
constexpr size_t kMostRecords = 100;

// Consumes the whole field, but returns the text up to the first zero. A text that fills its field
// has no zero and is returned in full.
std::string ReadText(ByteReader& reader, size_t size) {
    const auto bytes = reader.bytes(size);
    return {bytes.begin(), std::find(bytes.begin(), bytes.end(), 0)};
}

ViewRecord ReadRecord(ByteReader reader) {
    ViewRecord record;
    record.path = ReadText(reader, kPathSize);
    record.fileSize = reader.u32be();
    record.modified = reader.u32be();
    const uint16_t zoom = reader.u16be();
    // Zero and values from 0x8000 are not usable as a zoom and become 100.
    record.zoom = zoom == 0 || zoom & 0x8000 ? 100 : zoom;
    // The cast restores the sign: 0xFFFB is read as -5.
    record.position.x = static_cast<int16_t>(reader.u16be());
    record.position.y = static_cast<int16_t>(reader.u16be());
    record.page = std::max<uint16_t>(reader.u16be(), 1);
    const uint8_t quarterTurns = reader.u8();
    // The file has quarter turns, the record degrees: 3 becomes 270, and anything above 3 becomes
    // 0.
    record.rotation = quarterTurns < 4 ? quarterTurns * 90 : 0;
    record.isContinuous = reader.u8() == 1;
    record.refreshLayout = reader.u8() == 1;
    // The two filler bytes at the end of the numbers in WriteRecord.
    reader.skip(2);
    // Only in the continuous view can a page begin below the top of the screen.
    if (!record.isContinuous)
        record.position = {std::max(record.position.x, 0), std::max(record.position.y, 0)};
    // The marks around the label show whether the fields are still in step with the bytes; without
    // them the record counts as damaged.
    if (record.path.empty() || ReadText(reader, kLabelStart.size()) != kLabelStart)
        throw DamagedData("a view record without a path or label");
    record.label = ReadText(reader, kLabelSize);
    if (ReadText(reader, kLabelEnd.size()) != kLabelEnd) throw DamagedData("a view record without its end");
    return record;
}

void WriteText(CStream& target, std::string_view text, size_t size) {
    std::string padded(CutUtf8(text, size));
    // Pads a short text with zeros and gives the field its exact size, on which the place of all
    // later fields depends.
    padded.resize(size);
    target.write(padded.data(), size);
}

// Limits instead of wrapping, so that 40000 becomes 32767 and not a negative position. Negative
// values keep their bits: -5 is stored as 0xFFFB.
uint16_t ToStoredPosition(int32_t pixels) {
    using Stored = std::numeric_limits<int16_t>;
    return static_cast<uint16_t>(std::clamp<int32_t>(pixels, Stored::min(), Stored::max()));
}

// Must write the fields in the order and width in which ReadRecord takes them. The widths of the
// numbers follow from the types of the members of ViewRecord.
void WriteRecord(CStream& target, const ViewRecord& record) {
    WriteText(target, record.path, kPathSize);
    target.writeBigEndian(record.fileSize).writeBigEndian(record.modified).writeBigEndian(record.zoom);
    target.writeBigEndian(ToStoredPosition(record.position.x));
    target.writeBigEndian(ToStoredPosition(record.position.y)).writeBigEndian(record.page);
    target << static_cast<uint8_t>(record.rotation / 90) << static_cast<uint8_t>(record.isContinuous)
           << static_cast<uint8_t>(record.refreshLayout) << uint8_t{0xFF} << uint8_t{0};
    WriteText(target, kLabelStart, kLabelStart.size());
    WriteText(target, record.label, kLabelSize);
    WriteText(target, kLabelEnd, kLabelEnd.size());
}

struct StoredRecords {
    std::vector<ViewRecord> records;  // the records before the first damaged one
    bool isDamaged = false;
};

// A file that cannot be opened gives no records and does not count as damaged. The size is limited
// to the signature and 100 records, so anything behind them is ignored.
StoredRecords ReadStoredRecords() {
    CFile file;
    if (!file.open(BGetBookmarkPath(), FileMode::read)) return {};
    const HeapBlock bytes =
        file.readBlock(std::min(file.getSize(), kSignature.size() + kMostRecords * kRecordSize));
    StoredRecords stored;
    try {
        ByteReader reader(bytes.span());
        const auto signature = reader.bytes(kSignature.size());
        if (!std::equal(signature.begin(), signature.end(), kSignature.begin()))
            throw DamagedData("no file of view records");
        while (!reader.atEnd()) stored.records.push_back(ReadRecord(reader.part(kRecordSize)));
    } catch (const DamagedData&) {
        // A record is added after it has been read completely, so the list holds whole records
        // here. Those behind the damaged one are lost, even if they are intact.
        stored.isDamaged = true;
    }
    return stored;
}

}  // namespace

std::vector<ViewRecord> ReadViewRecords() { return ReadStoredRecords().records; }

void WriteViewRecords(const std::vector<ViewRecord>& records) {
    FileReplacement replacement(BGetBookmarkPath());
    replacement.file().write(kSignature.data(), kSignature.size());
    // The oldest records are at the front and are dropped first: of 101 records, the one at index
    // 0 is left out.
    const size_t dropped = records.size() > kMostRecords ? records.size() - kMostRecords : 0;
    for (size_t i = dropped; i < records.size(); ++i) WriteRecord(replacement.file(), records[i]);
    // Looks at the old file, which is still in place until the commit, because the two ways to
    // commit depend on its state.
    if (ReadStoredRecords().isDamaged) return replacement.commitOverDamaged();
    replacement.commit();
}

// ---- The open document's record

namespace {

// The result points into the caller's vector, and is its end if no record has exactly this path.
auto FindRecord(const std::vector<ViewRecord>& records, std::string_view path) {
    return std::find_if(records.begin(), records.end(),
                        [path](const ViewRecord& record) { return record.path == path; });
}

// The path must be shorter than its field: a cut path would never be found again by FindRecord.
bool IsRemembered(const std::string& path) {
    constexpr uint16_t kViewOption = 0x0F;
    const OpenOptions& open = Status().open;
    return !Globals().containerOperation && (open.mode & kViewOption) == 0 && !open.isReflowSource() &&
           GetFileFormat() != FileFormat::sms && path.size() < kPathSize && !BGetBookmarkPath().empty();
}

// The special views come first, because their position is not a plain scroll offset. A single
// canvas stores its first column and row. The web layout packs its long y: 100000 becomes x = 3
// and y = 1696, as 3 * 32768 + 1696 is 100000.
VxPoint PositionOnPage(const EngineContext& context) {
    if (IsSingleCanvasView(context)) return {context.grid.first.column, context.grid.first.row};
    if (IsXwpWebLayout(context)) return ViewRecord::packLong(context.scroll);
    if (!context.isContinuous()) return context.scroll;
    const VxRect page = context.layout->findLayoutPageRect(context.currentPage);
    // The distance from the corner of the page to that of the screen. A page that begins 250
    // pixels above the screen gives 250, one that begins 100 below its top gives -100.
    return {-page.left, -page.top};
}

// Relies on the order of FileFormat: whatever is declared between htm and mhtml counts as a web
// page.
bool IsWebPage() { return FileFormat::htm <= GetFileFormat() && GetFileFormat() <= FileFormat::mhtml; }

// The file name, such as "a.txt" for "/docs/a.txt". The place is used only for a path without a
// slash.
std::string MakeLabel(const std::string& path, size_t place) {
    const size_t slash = path.rfind('/');
    return slash == path.npos ? "LABEL " + std::to_string(place) : path.substr(slash + 1);
}

}  // namespace

std::optional<ViewRecord> loadPosition(std::string_view path) {
    const std::vector<ViewRecord> records = ReadViewRecords();
    const auto record = FindRecord(records, path);
    const auto file = GetFileInfo(std::string(path));
    if (record == records.end() || !file) return {};
    // Size and time are cut to 32 bits here as in SaveViewRecord, so that larger values still
    // match their stored form.
    const bool isUnchanged = record->fileSize == static_cast<uint32_t>(file->size) &&
                             record->modified == static_cast<uint32_t>(file->modified);
    return isUnchanged ? std::optional(*record) : std::nullopt;
}

// Other formats of the screen have the user's own zoom, and not the one that a landscape format has chosen.
static ViewRecord AtOwnZoom(ViewRecord place, const EngineContext& context) {
    // Zero means that no zoom was set aside, and the place is already right.
    if (context.zoomBeforeTurn == 0) return place;
    // Needs the old zoom of the place, so it must come before the zoom is replaced.
    place.position = AtZoom(place.position, place.zoom, context.zoomBeforeTurn);
    place.zoom = static_cast<uint16_t>(context.zoomBeforeTurn);
    return place;
}

// An open PDF and an edited text have their own sources for the place. An edited text in the web
// layout goes the general way instead, where PositionOnPage packs its long y. The first two leave
// isContinuous false, so ReadRecord will raise negative positions to 0.
ViewRecord CurrentPlace(const EngineContext& context) {
    if (IsPdfModuleOpen()) {
        const PdfPlace place = GetPdfPlace();
        return {.zoom = static_cast<uint16_t>(place.zoom),
                .position = place.offset,
                .page = static_cast<uint16_t>(place.page),
                .rotation = place.rotation};
    }
    if (context.isEdited() && !IsXwpWebLayout(context)) {
        const XwpPlace place = GetXwpPlace(context);
        return AtOwnZoom({.zoom = static_cast<uint16_t>(context.zoom),
                          .position = place.scrolledOff,
                          .page = static_cast<uint16_t>(place.page),
                          .rotation = context.rotation},
                         context);
    }
    return AtOwnZoom({.zoom = static_cast<uint16_t>(context.zoom),
                      .position = PositionOnPage(context),
                      .page = static_cast<uint16_t>(context.currentPage),
                      .rotation = context.rotation,
                      .isContinuous = context.isContinuous()},
                     context);
}

bool SaveViewRecord(const EngineContext& context, std::string_view label) {
    const std::string& path = Globals().document.path;
    const auto file = GetFileInfo(path);
    if (!file || !IsRemembered(path)) return false;

    ViewRecord latest = CurrentPlace(context);
    // The app's labels lead to the top of a web page, whose layout depends on the screen.
    if (IsWebPage() && !label.empty()) {
        // Size and time stay 0, so loadPosition does not return this record for a file whose size
        // or time is not 0.
        latest = {.zoom = latest.zoom};
    } else {
        latest.fileSize = static_cast<uint32_t>(file->size);
        latest.modified = static_cast<uint32_t>(file->modified);
    }
    latest.path = path;
    latest.label = label;
    std::vector<ViewRecord> records = ReadViewRecords();
    auto place = records.cend();
    if (const auto known = FindRecord(records, path); known != records.end()) {
        if (latest.label.empty()) latest.label = known->label;
        // CurrentPlace does not set this, so the stored value would be lost without the copy. Both
        // copies must precede the erasure, which ends the validity of `known`.
        latest.refreshLayout = known->refreshLayout;
        // The app identifies labels by their index, so changing a label must keep the order.
        place = records.erase(known);
        // Without a new label the record moves to the end as the latest. The end is fetched again,
        // since the erasure has invalidated the earlier one.
        if (label.empty()) place = records.cend();
    }
    // The number is the index that the record will have in the file. With 100 others it is 99,
    // because writing then drops the oldest.
    if (latest.label.empty()) latest.label = MakeLabel(path, std::min(records.size(), kMostRecords - 1));
    records.insert(place, std::move(latest));
    WriteViewRecords(records);
    return true;
}

}  // namespace kx
