/*
 * Keeps a list of bookclips in memory and mirrors it in a file of fixed-size records. The
 * constructor reads the whole file once; from then on queries are answered from the list, and each
 * change rewrites the complete file through a replacement. Values are brought into the range of
 * the file format before they are compared or stored, so a bookclip looks the same before and
 * after it is read back.
 */
#include "engine/note/bookclip_file.h"

#include <algorithm>

#include "engine/common/platform.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/utf8.h"

namespace kx::note {

namespace {

constexpr std::string_view kSignature = "Vexalune_BookClip_V3.50";
// The record size is the sum of its parts: 24 + 1024 + 256 bytes of text, four 16-bit numbers (8),
// and three single bytes for rotation, view and end mark, which makes 1315. A change to one part
// must be made in ReadRecord, WriteRecord and here.
constexpr size_t kSignatureSize = 24, kPathSize = 1024, kNameSize = 256, kRecordSize = 1315;
constexpr size_t kMostRecords = 100;
// Bounds the memory for reading at 10,000 records, or 13,150,000 bytes, whatever the size of the
// file.
constexpr size_t kMostRecordsRead = 100 * kMostRecords;  // copies replace no other records

// The text ends at the first zero byte, or fills the whole field if there is none.
std::string ReadText(ByteReader& record, size_t size) {
    const auto bytes = record.bytes(size);
    return {bytes.begin(), std::ranges::find(bytes, 0)};
}

// Only in the continuous view can a page begin below the top of the screen.
VxPoint OnPage(const BookclipPlace& place) {
    const VxPoint at = place.position;
    return place.isContinuous ? at : VxPoint{std::max(at.x, 0), std::max(at.y, 0)};
}

Bookclip ReadRecord(ByteReader record) {
    if (ReadText(record, kSignatureSize) != kSignature) throw DamagedData("no bookclip");
    Bookclip clip{ReadText(record, kPathSize), ReadText(record, kNameSize)};
    BookclipPlace& place = clip.place;
    place.page = std::max<uint16_t>(record.u16be(), 1);
    // A zoom of 0 or above 32767 is not taken over, so the default of 100 stays.
    if (const uint16_t zoom = record.u16be(); zoom != 0 && zoom <= INT16_MAX) place.zoom = zoom;
    place.position.x = static_cast<int16_t>(record.u16be());
    place.position.y = static_cast<int16_t>(record.u16be());
    // Stored as quarter turns: 3 gives 270 degrees. Values from 4 on leave the rotation at 0.
    if (const uint8_t quarterTurns = record.u8(); quarterTurns < 4) place.rotation = 90 * quarterTurns;
    place.isContinuous = record.u8() != 0;
    place.position = OnPage(place);
    return clip;
}

void WriteText(CStream& out, std::string_view text, size_t size) {
    std::string padded(text);
    padded.resize(size);
    out.write(padded.data(), size);
}

void WriteRecord(CStream& out, const Bookclip& clip) {
    constexpr uint8_t kEndMark = 0xFF;

    WriteText(out, kSignature, kSignatureSize);
    WriteText(out, clip.document, kPathSize);
    WriteText(out, clip.name, kNameSize);
    const BookclipPlace& place = clip.place;
    for (const int32_t value :
         {int32_t{place.page}, int32_t{place.zoom}, place.position.x, place.position.y}) {
        // Negative positions survive the conversion: -5 is written as 65531, and ReadRecord turns
        // that back into -5 by way of int16_t.
        out.writeBigEndian(static_cast<uint16_t>(value));
    }
    out << static_cast<uint8_t>(place.rotation / 90) << uint8_t{place.isContinuous} << kEndMark;
}

auto IsNamed(const std::string& document, const std::string& name) {
    // The name is cut just as add() cuts it, so a long name still finds its bookclip. The document
    // is held by reference and must outlive the returned function.
    return [&document, name = CutUtf8(name, kNameSize - 1)](const Bookclip& clip) {
        return clip.document == document && clip.name == name;
    };
}

}  // namespace

BookclipFile::BookclipFile(const std::string& path) : m_path(path.empty() ? "xmvbookclip.dat" : path) {
    CFile file;
    if (!file.open(m_path, FileMode::read) || file.getSize() == 0) return;
    try {
        const HeapBlock bytes = file.readBlock(std::min(file.getSize(), kMostRecordsRead * kRecordSize));
        // Tested before any record is read, so that a file of another kind counts as foreign and
        // not as damaged.
        m_isForeign = !AsText(bytes.span()).starts_with(kSignature);
        if (m_isForeign) return;
        for (ByteReader records(bytes.data(), bytes.size()); !records.atEnd();) {
            m_clips.push_back(ReadRecord(records.part(kRecordSize)));
        }
    } catch (const DamagedData&) {
        m_isDamaged = true;
    }
}

void BookclipFile::write() {
    FileReplacement replacement(m_path);
    for (const Bookclip& clip : m_clips) WriteRecord(replacement.file(), clip);
    // The flag is cleared with the first write, so only that one keeps the damaged file.
    if (std::exchange(m_isDamaged, false)) return replacement.commitOverDamaged();
    replacement.commit();
}

std::vector<Bookclip> BookclipFile::of(const std::string& document) const {
    std::vector<Bookclip> clips = m_clips;
    std::erase_if(clips, [&](const Bookclip& clip) { return clip.document != document; });
    return clips;
}

// The pointer leads into the list, so any later change to the list can invalidate it.
const Bookclip* BookclipFile::find(const std::string& document, const std::string& name) const {
    const auto clip = std::ranges::find_if(m_clips, IsNamed(document, name));
    return clip == m_clips.end() ? nullptr : &*clip;
}

BookclipAnswer BookclipFile::add(Bookclip clip) {
    if (m_isForeign || clip.document.size() >= kPathSize) return BookclipAnswer::refused;
    clip.name = std::string(CutUtf8(clip.name, kNameSize - 1));
    const VxPoint position = OnPage(clip.place);
    clip.place.position = {std::clamp(position.x, INT16_MIN, INT16_MAX),
                           std::clamp(position.y, INT16_MIN, INT16_MAX)};
    // Both tests come before the oldest record is dropped, so a rejected bookclip costs no other
    // one its place.
    for (const Bookclip& other : of(clip.document)) {
        if (other.name == clip.name) return BookclipAnswer::nameIsUsed;
        if (other.place == clip.place) return BookclipAnswer::placeIsStored;
    }
    // Removes one record at most: a list of 120, grown by copies, stays at 120.
    if (m_clips.size() >= kMostRecords) m_clips.erase(m_clips.begin());
    m_clips.push_back(std::move(clip));
    write();
    return BookclipAnswer::added;
}

void BookclipFile::remove(const std::string& document, const std::string& name) {
    if (std::erase_if(m_clips, IsNamed(document, name)) != 0) write();
}

void BookclipFile::copyForFile(const std::string& from, const std::string& to) {
    // A separate copy is needed, because adding to m_clips while walking through it would
    // invalidate the iteration.
    const std::vector<Bookclip> clips = of(from);
    for (const Bookclip& clip : clips) m_clips.push_back({to, clip.name, clip.place});
    if (!clips.empty()) write();
}

void BookclipFile::moveForFile(const std::string& from, const std::string& to) {
    if (of(from).empty()) return;
    for (Bookclip& clip : m_clips) {
        if (clip.document == from) clip.document = to;
    }
    write();
}

void BookclipFile::deleteForFile(const std::string& document) {
    if (std::erase_if(m_clips, [&](const Bookclip& clip) { return clip.document == document; }) != 0) write();
}

}  // namespace kx::note
