// The settings of a document ([MS-DOC] 2.7 Dop).
#pragma once

#include <cstdint>
#include <span>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"

namespace kx::doc {

enum NoteRestart : uint8_t { rncCont = 0, rncRstSect = 1, rncRstPage = 2 };  // where the numbers begin again

struct Dop {
    struct NoteNumbers {
        uint16_t nfc = 0;
        uint16_t start = 1;
        uint8_t rnc = rncCont;
        friend bool operator==(const NoteNumbers&, const NoteNumbers&) = default;
    };

    bool fFacingPages = false;  // even pages have headers and footers of their own
    bool isReadOnly = false;
    bool fProtEnabled = false;  // a form: other programs let people change its fields only
    uint32_t lKeyProtDoc = 0;   // the hash of the password that ends this
    bool isGutterAtTop = false;
    bool snapsToGridInTables = true;
    uint16_t dxaTab = 720;
    NoteNumbers footnotes;
    NoteNumbers endnotes;
    bool fRMView = true;       // tracked changes are shown as such
    bool fRevMarking = false;  // and new ones are made
    bool fMirrorMargins = false;
    bool fIncludeHeader = false;  // within page borders that are measured from the text
    bool fIncludeFooter = false;
    bool fAutoHyphen = false;
    bool addsParagraphSpaces = false;  // those below and above two paragraphs, as before 2000
    uint32_t copts80 = 0;              // how the versions before 2000 laid text out
    bool fDispBkSpSaved = false;       // pages have their background not only in the web layout

    friend bool operator==(const Dop&, const Dop&) = default;
};

// Fields beyond the end of a short record have their defaults.
Dop readDop(ByteReader bytes);
// Writes that of Word 2003, without "read only".
void writeDop(const Dop& dop, ByteWriter& out);
// A record of any version, with what a shorter one lacks.
void writeCompleteDop(std::span<const uint8_t> record, ByteWriter& out);

}  // namespace kx::doc
