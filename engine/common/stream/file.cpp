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
#include "engine/common/stream/scratch_file.h"
#include "engine/common/text/utf8.h"

namespace kx {

namespace {

struct DocumentFile {
    std::string path;
    size_t budget = 0;
    std::shared_ptr<const HeapBlock> image;  // made by the first open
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

// Whether the folder does not let this process create or replace a file, though the file may be writable.
bool IsForbidden(int error) {
    return error == EACCES || error == EPERM || error == EEXIST || error == ENOENT;
}

int CreateNewFile(const std::string& path) {
    return ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
}

// Whether a CFile of this process or another one has it open, other than for reading.
bool IsBeingWritten(const std::string& path) {
    const int descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return false;
    const bool isLocked = flock(descriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    ::close(descriptor);
    return isLocked;
}

// Creates the file for the new version of the target. Its name is fixed, so that what a killed process left
// behind goes with the next save; only that of another save at the same time is left alone. Returns an empty
// path if that is forbidden.
std::string CreateBeside(const std::string& target) {
    const size_t name = target.rfind('/') + 1;
    std::string usual = target.substr(0, name) + ".";
    usual.append(CutUtf8(std::string_view(target).substr(name), 240)).append(".saving");
    std::string beside = usual;
    for (int other = 2; IsBeingWritten(beside); ++other) beside = usual + std::to_string(other);
    ::unlink(beside.c_str());
    int descriptor = CreateNewFile(beside);
    if (descriptor < 0) {
        if (!IsForbidden(errno)) throw EngineError(kErrorCannotCreateFile, "cannot create " + beside);
        // Android's folders for pictures only take files that are called so. This fails if the target exists.
        beside = target;
        descriptor = CreateNewFile(beside);
    }
    if (descriptor < 0) return {};
    struct stat old;
    if (stat(target.c_str(), &old) == 0) (void)!fchmod(descriptor, old.st_mode & 0777);
    ::close(descriptor);
    return beside;
}

// A large document is read from its file as long as it is open.
bool MayBeOverwritten(const std::string& path) {
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    if (error) return false;
    return !std::filesystem::equivalent(path, g_document.path, error) || size <= g_document.budget;
}

void StoreInPlace(const std::string& path, CFile& content) {
    CFile file(path, FileMode::edit);
    content.seek(0);
    file.copyFrom(content, content.getSize());
    file.sync();
    if (truncate(path.c_str(), static_cast<off_t>(content.getSize())) != 0) FailWrite(path);
    file.sync();
}

// For a file that may be written where none may be created or renamed. If this fails, it gets its old content
// back.
void Overwrite(const std::string& path, CFile& content) {
    CFile old = CFile::temporary();
    {
        CFile file(path, FileMode::edit);
        old.copyFrom(file, file.getSize());
    }
    try {
        StoreInPlace(path, content);
    } catch (const std::exception&) {
        StoreInPlace(path, old);
        throw;
    }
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
        if (m_size == 0 || m_size > g_document.budget) return true;
        HeapBlock image = HeapBlock::uninitialised(m_size);
        if (!image) return true;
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
    if (mode != FileMode::read) flock(fileno(m_file.get()), LOCK_SH | LOCK_NB);  // see IsBeingWritten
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
    m_beside = CreateBeside(m_target);
    if (m_beside.empty()) {
        if (!MayBeOverwritten(m_target))
            throw EngineError(kErrorCannotCreateFile, "cannot create a file beside " + m_target);
        m_file = CFile::temporary();
    } else if (!m_file.open(m_beside, FileMode::edit)) {
        ::unlink(m_beside.c_str());
        throw EngineError(kErrorCannotCreateFile, "cannot open " + m_beside);
    }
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
    if (m_beside.empty()) Overwrite(m_target, m_file);
    m_file.close();
    if (!m_beside.empty() && std::rename(m_beside.c_str(), m_target.c_str()) != 0) {
        // In a folder that many users share, only a file's owner may replace it.
        if (!IsForbidden(errno) || !MayBeOverwritten(m_target)) FailWrite(m_target);
        CFile version(m_beside, FileMode::read);
        Overwrite(m_target, version);
        ::unlink(m_beside.c_str());
    }
    m_beside.clear();
    g_document.image.reset();
    // The new name has to reach the disk too; the data is safe either way.
    int folder =
        ::open(m_target.substr(0, m_target.rfind('/') + 1).append(".").c_str(), O_RDONLY | O_CLOEXEC);
    if (folder < 0) return;
    fsync(folder);
    ::close(folder);
}

void SetDocumentFile(const Utf8Text& path, size_t memoryBudget) {
    g_document = {path.str(), memoryBudget, nullptr};
}

void FreeFileImage() { g_document = {}; }

}  // namespace kx
