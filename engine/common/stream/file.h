// Files on the disk, and safe replacement of documents.
//
// Writers of documents never open their target: they write to a FileReplacement, and the old file is
// unchanged until the new one is complete. For all other files (temporary files, caches, records of the app)
// use CFile.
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
    // Creates a file without a name in the engine's private folder, which is deleted when it is closed.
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
    std::shared_ptr<const HeapBlock> m_image;  // used instead of m_file: see SetDocumentFile
    std::string m_path;
    size_t m_position = 0;
    size_t m_size = 0;
    LastUse m_lastUse = LastUse::none;
};

// Writes a new version of a file to a temporary file in the same folder, and then replaces the old one
// atomically. If anything fails before that (a full disk, an exception, the process is killed), the old file
// is unchanged.
//
// Some folders let no file be created or replaced. There the finished version is written into the old file,
// which gets its content back if that fails, but not if the process is killed meanwhile.
//
//     FileReplacement document(path);
//     writer.write(document.file());
//     document.commit();
class FileReplacement {
public:
    // Throws EngineError(kErrorCannotCreateFile) if the target is write-protected or no file, or if it cannot
    // be created.
    explicit FileReplacement(const Utf8Text& target);
    // Deletes the new version, unless it was committed.
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    CFile& file() { return m_file; }
    // Throws EngineError(kErrorCannotWriteFile) when the new version cannot be stored or put in place.
    void commit();
    // The same, but keeps the old version as "TARGET.damaged", so that its readable contents are not lost.
    void commitOverDamaged();

private:
    std::string m_target;
    std::string m_beside;  // empty once committed
    CFile m_file;
};

// Caches the file of the open document in memory. After this call, every CFile that opens `path` for reading
// uses one shared copy in memory, with its own position, unless the file is larger than `memoryBudget`. The
// copy is dropped when the file is replaced or opened for writing.
void SetDocumentFile(const Utf8Text& path, size_t memoryBudget);
// Must be called when the document is closed, before the engine heap is swept.
void FreeFileImage();

}  // namespace kx
