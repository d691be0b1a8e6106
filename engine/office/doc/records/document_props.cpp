/*
 * Reads the settings from a record of any length into a Dop, and writes them as a record of 616
 * bytes. Both directions treat the record as 16-bit words at even offsets and share the offsets
 * and flags below, so a change to one of these affects reading and writing alike. writeCompleteDop
 * joins the two: it keeps the given bytes and takes only the missing tail from a newly written
 * record.
 */
#include "engine/office/doc/records/document_props.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace kx::doc {

namespace {

// Offsets of 16-bit words, and bits in them.
constexpr size_t kFlagsAt = 0, kFootnoteStartAt = 2, kHyphenationAt = 4, kProtectionAt = 6, kTabAt = 10,
                 kEndnoteStartAt = 52, kNotePlacesAt = 54, kKeyAt = 78, kViewAt = 82, kOlderOptionsAt = 84,
                 kBordersAt = 410, kFootnoteFormatAt = 492, kEndnoteFormatAt = 494, kOptionsAt = 508,
                 kCompatibilityAt = 512, kLockAt = 594, kDisplayAt = 598;
// Equal values belong to different words: fAutoHyphen and fIncludeHeader are both 0x1000, but at
// offsets 4 and 410. A flag is meaningful only together with its offset.
constexpr uint16_t fFacingPages = 1, fProtEnabled = 0x200, fRMView = 0x800, fRevMarking = 0x8000,
                   fMirrorMargins = 0x20, fAutoHyphen = 0x1000, fIncludeHeader = 0x1000,
                   fIncludeFooter = 0x2000, iGutterPos = 0x8000, fDontUseHTMLParagraphAutoSpacing = 4,
                   fDontAdjustLineHeightInTable = 8, fTreatLockAtnAsReadOnly = 1, fDispBkSpSaved = 0x80;
constexpr int kNoteStartShift = 2, kNoteRestart = 3;  // whose bits are below the start

}  // namespace

Dop readDop(ByteReader bytes) {
    // A word that is not wholly inside the record counts as absent and gives the second argument.
    // This is what lets short records be read without a check at each field.
    const auto word = [&](size_t offset, uint16_t otherwise = 0) {
        return offset + 2 <= bytes.size() ? bytes.partAt(offset, 2).u16() : otherwise;
    };
    // The number and the restart rule share a word: 22 is a start of 5 with restart 2, by page. A
    // start of 0, also from an absent word, becomes 1.
    const auto notes = [&](size_t formatAt, size_t startAt) {
        const uint16_t start = word(startAt);
        return Dop::NoteNumbers{word(formatAt), static_cast<uint16_t>(std::max(start >> kNoteStartShift, 1)),
                                static_cast<uint8_t>(start & kNoteRestart)};
    };
    Dop dop;
    dop.fFacingPages = word(kFlagsAt) & fFacingPages;
    dop.fProtEnabled = word(kProtectionAt) & fProtEnabled;
    dop.lKeyProtDoc = word(kKeyAt) | uint32_t{word(kKeyAt + 2)} << 16;
    dop.isReadOnly = word(kLockAt) & fTreatLockAtnAsReadOnly;
    dop.isGutterAtTop = word(kViewAt) & iGutterPos;
    // The flag has the opposite sense of the field. The size is tested too, since an absent word
    // would read as 0 and turn the grid on; a record that ends at offset 512 or before gives
    // false.
    dop.snapsToGridInTables =
        bytes.size() > kCompatibilityAt && !(word(kCompatibilityAt) & fDontAdjustLineHeightInTable);
    // The flag itself is the fallback here, so a record without this word gives true.
    dop.addsParagraphSpaces =
        word(kCompatibilityAt, fDontUseHTMLParagraphAutoSpacing) & fDontUseHTMLParagraphAutoSpacing;
    dop.dxaTab = word(kTabAt, dop.dxaTab);
    dop.footnotes = notes(kFootnoteFormatAt, kFootnoteStartAt);
    dop.endnotes = notes(kEndnoteFormatAt, kEndnoteStartAt);
    dop.fRMView = word(kProtectionAt, fRMView) & fRMView;
    dop.fRevMarking = word(kHyphenationAt) & fRevMarking;
    dop.fMirrorMargins = word(kProtectionAt) & fMirrorMargins;
    dop.fAutoHyphen = word(kHyphenationAt) & fAutoHyphen;
    dop.fIncludeHeader = word(kBordersAt) & fIncludeHeader;
    dop.fIncludeFooter = word(kBordersAt) & fIncludeFooter;
    // Records of at least 512 bytes have both words of the options at 508; shorter ones have them
    // only at 84.
    const size_t options = bytes.size() >= kCompatibilityAt ? kOptionsAt : kOlderOptionsAt;
    dop.copts80 = word(options) | uint32_t{word(options + 2)} << 16;
    dop.fDispBkSpSaved = word(kDisplayAt) & fDispBkSpSaved;
    return dop;
}

void writeDop(const Dop& dop, ByteWriter& out) {
    constexpr size_t kSize = 616, kPunctuationCountsAt = 92, kFollowingAt = 96, kLeadingAt = 298;
    constexpr uint16_t kFootnotesAtPageBottom = 0x20, kEndnotesAtDocumentEnd = 0x1003,
                       kPageViewInFullSize = 0x321;
    // Hyphenation, the counts of revisions, pages, paragraphs and lines, the drawing grid, the outline view,
    // tracked changes and comments that are shown, no style for tables, and no protection.
    constexpr std::pair<size_t, uint16_t> kConstants[] = {
        {4, 0x858},    {6, 0x1880}, {14, 360},     {32, 1},       {46, 1},     {48, 1},    {56, 1},
        {68, 1},       {70, 1},     {74, 1},       {400, 1701},   {402, 1985}, {404, 180}, {406, 180},
        {408, 0x8082}, {410, 18},   {548, 0xF000}, {550, 0x0FFF}, {552, 1},    {598, 0x32}};
    // The characters that may not begin a line, and those that may not end one.
    constexpr std::u16string_view kFollowing = u"!%),.:;?]¢¢°’”′″℃〉》」』】〕！％），．：；？］｝￠";
    // The offsets leave room for 101 characters in the first list and 51 in this one; longer lists
    // would run into the values behind them.
    constexpr std::u16string_view kLeading = u"([\\{£¥‘“〈《「『【〔＄（［｛￦";

    std::array<uint16_t, kSize / 2> words{};
    // Keeps the low 16 bits only, so a 32-bit value takes two calls, the second with the value
    // shifted by 16.
    const auto set = [&](size_t offset, size_t value) { words[offset / 2] = static_cast<uint16_t>(value); };
    // Must come before the flags are added below, because this replaces whole words.
    for (const auto& [offset, value] : kConstants) set(offset, value);
    set(kFlagsAt, kFootnotesAtPageBottom | (dop.fFacingPages ? fFacingPages : 0));
    // Changes one bit and keeps the rest of the word, including bits from the constants: with
    // fRMView off, 0x1880 at offset 6 becomes 0x1080.
    const auto add = [&](size_t offset, uint16_t flag, bool isOn) {
        uint16_t& flags = words[offset / 2];
        flags = isOn ? flags | flag : flags & ~flag;
    };
    add(kHyphenationAt, fRevMarking, dop.fRevMarking);
    add(kHyphenationAt, fAutoHyphen, dop.fAutoHyphen);
    add(kProtectionAt, fMirrorMargins, dop.fMirrorMargins);
    add(kProtectionAt, fRMView, dop.fRMView);
    add(kProtectionAt, fProtEnabled, dop.fProtEnabled);
    set(kKeyAt, dop.lKeyProtDoc);
    set(kKeyAt + 2, dop.lKeyProtDoc >> 16);
    add(kBordersAt, fIncludeHeader, dop.fIncludeHeader);
    add(kBordersAt, fIncludeFooter, dop.fIncludeFooter);
    set(kTabAt, dop.dxaTab);
    set(kFootnoteStartAt, dop.footnotes.start << kNoteStartShift | dop.footnotes.rnc);
    set(kEndnoteStartAt, dop.endnotes.start << kNoteStartShift | dop.endnotes.rnc);
    set(kFootnoteFormatAt, dop.footnotes.nfc);
    set(kEndnoteFormatAt, dop.endnotes.nfc);
    add(kCompatibilityAt, fDontUseHTMLParagraphAutoSpacing, dop.addsParagraphSpaces);
    add(kCompatibilityAt, fDontAdjustLineHeightInTable, !dop.snapsToGridInTables);
    // Written at both places, so that they agree whichever of them a program reads.
    for (const size_t options : {kOlderOptionsAt, kOptionsAt}) {
        set(options, dop.copts80);
        set(options + 2, dop.copts80 >> 16);
    }
    add(kDisplayAt, fDispBkSpSaved, dop.fDispBkSpSaved);
    set(kNotePlacesAt, kEndnotesAtDocumentEnd);
    set(kViewAt, kPageViewInFullSize | (dop.isGutterAtTop ? iGutterPos : 0));
    set(kPunctuationCountsAt, kFollowing.size());
    set(kPunctuationCountsAt + 2, kLeading.size());
    std::ranges::copy(kFollowing, words.begin() + kFollowingAt / 2);
    std::ranges::copy(kLeading, words.begin() + kLeadingAt / 2);
    for (uint16_t value : words) out.u16(value);
}

void writeCompleteDop(std::span<const uint8_t> record, ByteWriter& out) {
    ByteWriter standard;
    // The tail has to follow from the record's own settings rather than from a new Dop. A record
    // of 500 bytes, for instance, has its options from offset 84 repeated at 508, and both
    // compatibility flags set at 512.
    writeDop(readDop(ByteReader(record)), standard);  // older versions have other defaults
    out.bytes(record);
    // Starts where the record ends, so no given byte is replaced; a record of 616 bytes or more
    // gets nothing added.
    if (record.size() < standard.size()) out.bytes(standard.data().subspan(record.size()));
}

}  // namespace kx::doc
