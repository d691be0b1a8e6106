// What people put into documents, and not every format has a place for.
#pragma once

#include <cstdint>

namespace kx {

enum Content : uint16_t {
    kTables = 1,
    kPictures = 2,  // and drawings; a chart too, as it looks
    kChartNumbers = 4,
    kSideText = 8,        // headers, footers, notes, comments and hidden text
    kRecordings = 0x10,   // and films, of a note
    kObjects = 0x20,      // embedded files of other programs
    kAttachments = 0x40,  // of a mail
    kMedia = 0x80,        // sound and films of slides
    kSlideComments = 0x100,
    kSpeakerNotes = 0x200,
};
using Contents = uint16_t;  // a set of these

class CWpDocument;

// A reader (CWpDocument::m_pDocFilter) whose file may have some that the document itself does not have. They
// go along when it is saved in its own format.
class ContentsHolder {
public:
    virtual ~ContentsHolder() = default;
    virtual Contents contentsInFile(const CWpDocument& document) = 0;
    // Whether a save writes a damaged part of it anew, without what lies behind the damage.
    virtual bool losesDamagedParts(const CWpDocument&) const { return false; }
};

}  // namespace kx
