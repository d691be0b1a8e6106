// The interface of all file formats of word-processor documents: a reader fills a document, a writer saves
// one.
//
// A format has a class that derives from DocumentFilter, a function that makes one (OpenFilter), a function
// that writes (WriteDocument), and a row in the table of viewer/text_document/formats.cpp.
//
// The reader gets a document from initDocument (host/document_init.h): type, path and default attributes are
// set, and each page list has one page. That of a DOC, DOCX or note has no columns yet: the reader gives it
// its size and setup, and calls makeColumnFrames and initFrameText. It appends lines of any length to the
// last column and leaves them dirty; the host lays them out after each call of read.
#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/office/storage/document_properties.h"
#include "engine/office/storage/file_copy.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;
struct CTextChar;

enum class MarkedText : uint8_t {
    other,
    insertion,  // while changes were tracked
    deletion,
    fieldResult,  // other programs replace it by a new one
    formula,
};

// A reader, with whatever it keeps of its file. The document owns it (m_pDocFilter) as long as it lives, so
// it may own picture sources, and data that the writer copies into the saved file.
class DocumentFilter {
public:
    static constexpr int32_t kAllPages = std::numeric_limits<int32_t>::max();

    virtual ~DocumentFilter() = default;

    // Reads on until there is text for about this many pages, or as far as the format likes, but always
    // some. True at the end of the file. May yield. Throws EngineError for what cannot be read; what was read
    // before stays in the document.
    virtual bool load(CWpDocument& document, int32_t pageLimit) = 0;

    // How much of its column a table takes, in fiftieths of a percent, if its file says so; else 0.
    virtual int32_t shareOfColumn(int32_t /*tableFrameId*/) const { return 0; }

    // The top of a floating table, with its present height, if the file aligns it on its page. Nothing for
    // one that has been moved since.
    virtual std::optional<int32_t> alignedTop(const CFrame& /*table*/, const CPage& /*page*/) const {
        return std::nullopt;
    }

    // Title, author and the like, for writers. Empty for formats without them.
    virtual DocumentProperties properties() const { return {}; }

    // Called for each frame that is copied within the document. True when the writer may treat the copy like
    // the frame, which it finds by its id.
    virtual bool noteCopy(int32_t /*frameId*/, int32_t /*copyId*/) { return false; }

    // What the text is between two marks of the file (isFileMark).
    virtual MarkedText meaningOf(int32_t /*mark*/) const { return MarkedText::other; }
    // The prompt of a template that stands there until somebody types in its place. Empty for other marks.
    virtual std::u16string_view promptOf(int32_t /*mark*/) const { return {}; }

    // Whether drawings that text does not flow around move with a paragraph that an object pushes aside.
    virtual bool pushesDrawings() const { return true; }

    // The file that was opened, and after a save the new one. An unchanged document is saved as its copy.
    FileVersion file;
};

// Whether it is a mark of the document's file, whose data stays with the filter. These have negative ids, and
// are otherwise like those of bookmarks.
bool isFileMark(const CTextChar& cell);
// What stands between this mark and its partner. `other` for a cell that is no mark of the document's file.
MarkedText meaningOf(const CWpDocument& document, const CTextChar& cell);

// Opens the file, and reads no text yet. Throws EngineError: kErrorUnknownFileKind when it is not of this
// format, kErrorPasswordNeeded, kErrorWrongPassword, kErrorCannotOpen.
using OpenFilter = std::unique_ptr<DocumentFilter> (*)(CWpDocument& document, const std::string& path,
                                                       const std::string& password);

// Writes a document that is fully read, through a FileReplacement. May yield. Throws EngineError.
using WriteDocument = void (*)(CWpDocument& document, const std::string& path);

}  // namespace kx
