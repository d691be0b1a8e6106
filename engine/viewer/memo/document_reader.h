// The interface through which documents of all formats are read into the viewer: as pages of objects, one at
// a time.
//
// A format has a class that derives from DocumentReader, and a line in the table of document_readers.cpp. The
// viewer keeps the reader for as long as the document is open, asks it for pages in any order, and keeps
// those that it needs (page_store.h).
//
// A reader puts into the document what its pages refer to: fonts, styles, link targets, template pages. It
// also says the document's type there (MemoObject::header). A format with a model of its own (text, sheets,
// slides) fills that too; the view then goes over to it (edit_mode.h).
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/api/protocol/document_kinds.h"

namespace kx {

class MemoObject;
class MemoPage;

class DocumentReader {
public:
    virtual ~DocumentReader() = default;

    // The number of pages known so far.
    virtual int32_t pageCount() = 0;
    // Pages count from 1. Throws EngineError for a page that cannot be read; the others stay readable.
    virtual std::unique_ptr<MemoPage> readPage(int32_t page, MemoObject& document) = 0;

    // ---- For formats that are slow to read completely. They know only a few pages at first, and find the
    // others step by step.
    virtual bool isComplete() { return true; }
    // Continues reading until this page is known, or reads only the next part of the file if that takes too
    // long. May yield. Returns false if nothing more can be read.
    virtual bool readOn(int32_t /*page*/) { return false; }

    // Frees what can be made again. False if that is nothing.
    virtual bool makeRoom() { return false; }
    // Whether the file holds more than was read, for lack of memory or because it is damaged: then the
    // document cannot be saved over it.
    virtual bool isReadInPart() { return false; }
};

struct DocumentFile {
    std::string path;
    std::string password;
    FileFormat format = FileFormat::none;
};

// Opens a file. Throws EngineError when that isn't possible: kErrorWrongPassword, kErrorCannotOpen...
using OpenReader = std::unique_ptr<DocumentReader> (*)(const DocumentFile& file, MemoObject& document);

// Throws EngineError(kErrorUnknownFileKind) for a kind that has no reader.
std::unique_ptr<DocumentReader> OpenDocumentReader(EngineKind kind, const DocumentFile& file,
                                                   MemoObject& document);

// Replaces the reader of a kind while it exists. For tests.
class ReaderReplacement {
public:
    ReaderReplacement(EngineKind kind, OpenReader open);
    ~ReaderReplacement();
    ReaderReplacement(const ReaderReplacement&) = delete;
    ReaderReplacement& operator=(const ReaderReplacement&) = delete;

private:
    EngineKind m_kind;
    OpenReader m_before;
};

}  // namespace kx
