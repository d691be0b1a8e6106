// Files on the disk, and the one safe way to replace a document.
//
// Writers of documents never open their target: they write into a FileReplacement, and the old file stays
// whole until the new one is complete. CFile writes for everything else: temporary files, caches, records of
// the app.
#pragma once

#include <cstdio>
#include <memory>
#include <string>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"

namespace kx {

enum class FileMode {
    read,    // an existing file
    create,  // a new or emptied file, to write and read back
    edit,    // an existing file, to read and write
};

class CFile : public CStream {
public:
    CFile() = default;
    // Throws EngineError: kErrorCannotOpen for FileMode::read, else kErrorCannotCreateFile.
    CFile(const Utf8Text& path, FileMode mode);
    // A file without a name in the engine's private folder; it is gone when it is closed.
    static CFile temporary();

    [[nodiscard]] bool open(const Utf8Text& path, FileMode mode);
    bool isOpen() const { return m_file || m_image; }
    const std::string& getPath() const { return m_path; }

    size_t read(void* buffer, size_t count) override;
    void write(const void* data, size_t count) override;
    void seek(size_t position) override;
    size_t tell() const override { return m_position; }
    size_t getSize() override { return m_size; }
    void seekToEnd() { seek(getSize()); }

    // Throws when written bytes cannot be stored. The destructor closes too, but cannot report a failure.
    void close();
    // Returns when everything written has reached the disk, or throws.
    void sync();

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    enum class LastUse : uint8_t { none, read, write };

    bool fileOpenRaw(FileMode mode);
    void prepare(LastUse use);

    std::unique_ptr<std::FILE, Closer> m_file;
    std::shared_ptr<const HeapBlock> m_image;  // in place of m_file: see SetDocumentFile
    std::string m_path;
    size_t m_position = 0;
    size_t m_size = 0;
    LastUse m_lastUse = LastUse::none;
};

// Writes a whole new version of a file beside it and then puts it in the file's place in one step. Whatever
// fails or ends before that (a full disk, an error thrown, the process killed) leaves the old file as it was.
//
//     FileReplacement document(path);
//     writer.write(document.file());
//     document.commit();
class FileReplacement {
public:
    // Throws EngineError(kErrorCannotCreateFile) when no file can be made in the target's folder.
    explicit FileReplacement(const Utf8Text& target);
    // Drops what was written, unless it was committed.
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    CFile& file() { return m_file; }
    // Throws EngineError(kErrorCannotWriteFile) when the new version cannot be stored or put in place.
    void commit();
    // The same, but the old version is kept as "TARGET.damaged": what can still be read of it is not lost.
    void commitOverDamaged();

private:
    std::string m_target;
    std::string m_beside;  // empty once committed
    CFile m_file;
};

// The open document's file is read from the disk once. From this call on, every CFile that opens `path` for
// reading reads one shared copy in memory, each at a position of its own, unless the file is larger than
// `memoryBudget`. The copy is dropped when the file is replaced or opened for writing.
void SetDocumentFile(const Utf8Text& path, size_t memoryBudget);
// To be called when the document is closed, before the engine heap is swept.
void FreeFileImage();

}  // namespace kx
