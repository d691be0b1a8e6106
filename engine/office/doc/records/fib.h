// The file information block ([MS-DOC] 2.5): the start of the stream "WordDocument", with the lengths of the
// parts of the text, and the position of every other structure in the table stream.
#pragma once

#include <array>
#include <cstdint>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"

namespace kx::doc {

// A character position. Positions continue through the parts of the text in the order of TextPart.
using Cp = uint32_t;

struct CpRange {
    Cp start = 0;
    Cp end = 0;

    bool isEmpty() const { return end <= start; }
    friend auto operator<=>(const CpRange&, const CpRange&) = default;
};

enum class TextPart : uint8_t {
    main,
    footnotes,
    headers,
    macros,
    comments,
    endnotes,
    textBoxes,
    headerTextBoxes
};
constexpr size_t kTextPartCount = 8;

// The control characters of the text. Those marked "fSpec" are special only with sprmCFSpec.
enum SpecialCharacter : char16_t {
    chPageNumber = 0x00,        // fSpec
    chPicture = 0x01,           // fSpec
    chNoteNumber = 0x02,        // fSpec
    chNoteSeparator = 0x03,     // fSpec
    chNoteContinuation = 0x04,  // fSpec
    chComment = 0x05,           // fSpec
    chCell = 0x07,
    chShape = 0x08,  // fSpec
    chTab = 0x09,
    chLineBreak = 0x0B,
    chPageBreak = 0x0C,  // or the end of a section
    chParagraph = 0x0D,
    chColumnBreak = 0x0E,
    chFieldBegin = 0x13,  // fSpec, like the next two
    chFieldSeparator = 0x14,
    chFieldEnd = 0x15,
    chNoBreakHyphen = 0x1E,
    chSoftHyphen = 0x1F,
    chSymbol = 0x28,  // fSpec
};

// The structures that are read, written or copied, by their places in FibRgFcLcb2002.
enum class Structure : uint8_t {
    StshfOrig = 0,
    Stshf = 1,
    PlcffndRef = 2,
    PlcffndTxt = 3,
    PlcfandRef = 4,
    PlcfandTxt = 5,
    PlcfSed = 6,
    PlcfHdd = 11,
    PlcfBteChpx = 12,
    PlcfBtePapx = 13,
    SttbfFfn = 15,
    PlcfFldMom = 16,
    PlcfFldHdr = 17,
    PlcfFldFtn = 18,
    PlcfFldAtn = 19,
    SttbfBkmk = 21,
    PlcfBkf = 22,
    PlcfBkl = 23,
    Cmds = 24,
    PrDrvr = 27,
    PrEnvPort = 28,
    PrEnvLand = 29,
    Dop = 31,
    SttbfAssoc = 32,
    Clx = 33,
    GrpXstAtnOwners = 36,
    SttbfAtnBkmk = 37,
    PlcSpaMom = 40,
    PlcSpaHdr = 41,
    PlcfAtnBkf = 42,
    PlcfAtnBkl = 43,
    Pms = 44,
    FormFldSttbs = 45,
    PlcfendRef = 46,
    PlcfendTxt = 47,
    PlcfFldEdn = 48,
    DggInfo = 50,
    SttbfRMark = 51,
    SttbfCaption = 52,
    SttbfAutoCaption = 53,
    PlcftxbxTxt = 56,
    PlcfFldTxbx = 57,
    PlcfHdrtxbxTxt = 58,
    PlcffldHdrTxbx = 59,
    StwUser = 60,
    SttbTtmbd = 61,
    SttbFnm = 72,
    PlfLst = 73,
    PlfLfo = 74,
    PlcfTxbxBkd = 75,
    PlcfTxbxHdrBkd = 76,
    SttbListNames = 91,
    SttbRgtplc = 96,
    AtrdExtra = 112,
    Plrsid = 113,
};

// The plex with the fields of each part of the text.
struct FieldPlexOfPart {
    TextPart part;
    Structure plex;
};
constexpr FieldPlexOfPart kFieldPlexes[] = {{TextPart::main, Structure::PlcfFldMom},
                                            {TextPart::footnotes, Structure::PlcfFldFtn},
                                            {TextPart::headers, Structure::PlcfFldHdr},
                                            {TextPart::comments, Structure::PlcfFldAtn},
                                            {TextPart::endnotes, Structure::PlcfFldEdn},
                                            {TextPart::textBoxes, Structure::PlcfFldTxbx},
                                            {TextPart::headerTextBoxes, Structure::PlcffldHdrTxbx}};

// At the start of the table stream of a protected file; the fields of the cipher follow its version.
struct EncryptionHeader {
    static constexpr uint32_t kSize = 52;
    static constexpr size_t kBlockSize = 512;  // of the blocks that have separate keys
};

struct Fib {
    static constexpr size_t kPlaceCount = 164;
    static constexpr size_t kSize = 154 + 8 * kPlaceCount;
    static constexpr size_t kPlainSize = 68;      // the part that is not encrypted in a protected file
    static constexpr uint32_t kTextStart = 1536;  // in the files that are written

    enum Flags : uint16_t {
        fDot = 1 << 0,
        fHasPic = 1 << 3,
        fEncrypted = 1 << 8,
        fWhichTblStm = 1 << 9,
        fReadOnlyRecommended = 1 << 10,
        fWriteReservation = 1 << 11,
        fExtChar = 1 << 12,
        fLoadOverride = 1 << 13,
        fFarEast = 1 << 14,
        fObfuscated = 1 << 15,
    };
    struct Place {
        uint32_t fc = 0;
        uint32_t lcb = 0;  // 0 if the file does not have the structure
    };

    uint16_t lid = 0x409;    // of the program that wrote it
    uint16_t lidFE = 0x412;  // and of its East Asian text
    uint16_t flags = fWhichTblStm | fExtChar | fFarEast;
    uint32_t lKey = 0;            // the size of the EncryptionHeader
    uint32_t fcMac = kTextStart;  // the end of the text
    uint32_t cbMac = 0;           // and of the stream
    std::array<uint32_t, kTextPartCount> ccp{};
    std::array<Place, kPlaceCount> places{};  // older files have fewer

    bool has(Flags flag) const { return (flags & flag) != 0; }
    Place& operator[](Structure structure) { return places[static_cast<size_t>(structure)]; }
    const Place& operator[](Structure structure) const { return places[static_cast<size_t>(structure)]; }
    CpRange rangeOf(TextPart part) const;

    // Throws UnsupportedFile for the formats before 1997, and DamagedData.
    static Fib read(ByteReader bytes);
    // Up to kTextStart.
    void writeFib(ByteWriter& out) const;
};

}  // namespace kx::doc
