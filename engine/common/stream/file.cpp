#include "engine/common/stream/file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/stream/file_versions.h"
#include "engine/common/stream/scratch_file.h"

namespace kx {

namespace {

// The file that the open document is read from, as it was when it was opened.
class WatchedFile {
public:
    explicit WatchedFile(int file) : m_descriptor(fcntl(file, F_DUPFD_CLOEXEC, 0)) { fstat(file, &m_before); }
    ~WatchedFile() {
        if (m_descriptor >= 0) ::close(m_descriptor);
    }
    WatchedFile(const WatchedFile&) = delete;
    WatchedFile& operator=(const WatchedFile&) = delete;

    bool isOverwritten() const {
        struct stat now;
        return fstat(m_descriptor, &now) == 0 &&
               (now.st_size != m_before.st_size || now.st_mtim.tv_sec != m_before.st_mtim.tv_sec ||
                now.st_mtim.tv_nsec != m_before.st_mtim.tv_nsec);
    }

private:
    int m_descriptor;
    struct stat m_before {};
};

struct DocumentFile {
    std::string path;
    size_t budget = 0;
    std::shared_ptr<const HeapBlock> image;     // made by the first open
    std::shared_ptr<const WatchedFile> onDisk;  // if it is not in memory
};
DocumentFile g_document;

bool IsDocument(const std::string& path) { return !path.empty() && path == g_document.path; }

[[noreturn]] void FailWrite(const std::string& path) {
    throw EngineError(kErrorCannotWriteFile, "cannot write " + path);
}

// To replace a file only takes the permission to write into its folder. Without this a write-protected file
// would be lost, or a device.
void RequireWritableFile(const std::string& path) {
    struct stat info;
    if (stat(path.c_str(), &info) != 0) return;
    if (!S_ISREG(info.st_mode) || access(path.c_str(), W_OK) != 0)
        throw EngineError(kErrorCannotCreateFile, path + " may not be replaced");
}

// A large document is read from its file as long as it is open.
bool MayBeOverwritten(const std::string& path) {
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    if (error) return false;
    return !std::filesystem::equivalent(path, g_document.path, error) || size <= g_document.budget;
}

}  // namespace

CFile::CFile(const Utf8Text& path, FileMode mode) {
    if (open(path, mode)) return;
    throw EngineError(mode == FileMode::read ? kErrorCannotOpen : kErrorCannotCreateFile,
                      "cannot open " + path.str());
}

bool CFile::open(const Utf8Text& path, FileMode mode) {
    *this = CFile();
    m_path = path.str();
    if (!IsDocument(m_path)) return fileOpenRaw(mode);
    if (mode != FileMode::read) {
        g_document.image.reset();
        return fileOpenRaw(mode);
    }
    if (!g_document.image) {
        if (!fileOpenRaw(mode)) return false;
        if (m_size == 0) return true;
        HeapBlock image;
        if (m_size <= g_document.budget) image = HeapBlock::uninitialised(m_size);
        if (!image) {
            // Without room for it, it counts as too large.
            g_document.budget = std::min(g_document.budget, m_size - 1);
            g_document.onDisk = std::make_shared<const WatchedFile>(fileno(m_file.get()));
            return true;
        }
        readExactly(image.data(), image.size());
        g_document.image = std::make_shared<const HeapBlock>(std::move(image));
        m_file.reset();
    }
    m_image = g_document.image;
    m_size = m_image->size();
    m_position = 0;
    return true;
}

CFile CFile::temporary() {
    CFile file;
    file.m_path = GetTempDirectory() + "XXXXXX";
    const int descriptor = mkostemp(file.m_path.data(), O_CLOEXEC);
    if (descriptor >= 0) {
        // Deleted at once, so that it goes with the process.
        ::unlink(file.m_path.c_str());
        file.m_file.reset(OpenScratchFile(descriptor));
        if (!file.m_file) ::close(descriptor);
    }
    if (!file.m_file) throw EngineError(kErrorCannotCreateFile, "cannot create a temporary file");
    return file;
}

bool CFile::fileOpenRaw(FileMode mode) {
    static constexpr const char* kModes[] = {"rbe", "wb+e", "rb+e"};
    struct stat info;
    // To open a pipe would wait for somebody to write into it.
    if (stat(m_path.c_str(), &info) == 0 && !S_ISREG(info.st_mode)) return false;
    m_file.reset(std::fopen(m_path.c_str(), kModes[static_cast<int>(mode)]));
    if (!m_file || fstat(fileno(m_file.get()), &info) != 0) {
        m_file.reset();
        return false;
    }
    // A version that is being written can be told from one that was left behind (file_versions.h).
    if (mode != FileMode::read) flock(fileno(m_file.get()), LOCK_SH | LOCK_NB);
    m_size = static_cast<size_t>(info.st_size);
    return true;
}

void CFile::prepare(LastUse use) {
    if (!m_file) throw EngineError(kErrorCannotOpen, "the file is not open");
    // The C library requires a seek between reads and writes.
    if (m_lastUse != use && m_lastUse != LastUse::none)
        fseeko(m_file.get(), static_cast<off_t>(m_position), SEEK_SET);
    m_lastUse = use;
}

size_t CFile::read(void* buffer, size_t count) {
    count = std::min(count, m_size - m_position);
    if (count == 0) return 0;
    if (m_image) {
        std::memcpy(buffer, m_image->data() + m_position, count);
    } else {
        prepare(LastUse::read);
        count = std::fread(buffer, 1, count, m_file.get());
        if (count == 0 && std::ferror(m_file.get()))
            throw EngineError(kErrorCannotOpen, "cannot read " + m_path);
    }
    m_position += count;
    return count;
}

void CFile::write(const void* data, size_t count) {
    prepare(LastUse::write);
    if (std::fwrite(data, 1, count, m_file.get()) != count) FailWrite(m_path);
    m_position += count;
    m_size = std::max(m_size, m_position);
}

void CFile::seek(size_t position) {
    if (position > m_size) throw DamagedData("offset beyond the file");
    if (position == m_position) return;
    if (m_file && fseeko(m_file.get(), static_cast<off_t>(position), SEEK_SET) != 0) FailWrite(m_path);
    m_position = position;
    m_lastUse = LastUse::none;
}

void CFile::close() {
    std::FILE* file = m_file.release();
    m_image.reset();
    m_position = m_size = 0;
    if (file && std::fclose(file) != 0) FailWrite(m_path);
}

void CFile::sync() {
    prepare(LastUse::write);
    // A temporary file need not be synced: it is not used after a failure.
    const int descriptor = fileno(m_file.get());
    if (std::fflush(m_file.get()) != 0 || (descriptor >= 0 && fsync(descriptor) != 0)) FailWrite(m_path);
}

FileReplacement::FileReplacement(const Utf8Text& target) : m_target(target.str()) {
    // A symbolic link is kept, and its target is replaced.
    if (char* real = realpath(m_target.c_str(), nullptr)) {
        m_target = real;
        std::free(real);
    }
    RequireWritableFile(m_target);
    m_file = CreateVersionBeside(m_target);
    if (!m_file.isOpen()) {
        if (!MayBeOverwritten(m_target))
            throw EngineError(kErrorCannotCreateFile, "cannot create a file beside " + m_target);
        m_file = CreateVersionInStorage();
    }
    m_beside = m_file.getPath();
}

FileReplacement::~FileReplacement() {
    if (!m_beside.empty()) ::unlink(m_beside.c_str());
}

void FileReplacement::commitOverDamaged() {
    m_file.sync();
    const bool isNew = m_beside == m_target;
    if (!isNew && !RenameFile(m_target, m_target + ".damaged") && errno != ENOENT) FailWrite(m_target);
    commit();
}

void FileReplacement::commit() {
    m_file.sync();
    if (IsInStorage(m_beside)) {
        m_beside.clear();  // it belongs to the copy now
        CopyOverTarget(std::move(m_file), m_target);
    } else if (std::rename(m_beside.c_str(), m_target.c_str()) == 0) {
        m_beside.clear();
    } else {
        // In a folder that many users share, only a file's owner may replace it.
        if (!IsForbiddenInFolder(errno) || !MayBeOverwritten(m_target)) FailWrite(m_target);
        CFile stored = CreateVersionInStorage();
        m_file.seek(0);
        stored.copyFrom(m_file, m_file.getSize());
        CopyOverTarget(std::move(stored), m_target);
    }
    m_file.close();
    g_document.image.reset();
    // The new name has to reach the disk too; the data is safe either way.
    int folder =
        ::open(m_target.substr(0, m_target.rfind('/') + 1).append(".").c_str(), O_RDONLY | O_CLOEXEC);
    if (folder < 0) return;
    fsync(folder);
    ::close(folder);
}

void SetDocumentFile(const Utf8Text& path, size_t memoryBudget) {
    g_document = {path.str(), memoryBudget, nullptr, nullptr};
}

bool IsDocumentOverwritten() { return g_document.onDisk && g_document.onDisk->isOverwritten(); }

void FreeFileImage() { g_document = {}; }

}  // namespace kx
