#include "engine/common/stream/file_versions.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <filesystem>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/text/utf8.h"

namespace kx {

namespace {

constexpr int kMostSavesAtOnce = 8;  // of one file

// True also where the file system knows no locks.
bool Lock(int descriptor) {
    return flock(descriptor, LOCK_EX | LOCK_NB) == 0 || (errno != EWOULDBLOCK && errno != EINTR);
}

bool IsAt(const std::string& path, int descriptor) {
    struct stat open, named;
    return fstat(descriptor, &open) == 0 && lstat(path.c_str(), &named) == 0 && open.st_dev == named.st_dev &&
           open.st_ino == named.st_ino;
}

// Opens a file that was just created. It is locked as long as it is open. Not open if another process had
// taken it for abandoned before that.
CFile OpenNewFile(int created, const std::string& path) {
    CFile file;
    flock(created, LOCK_SH);
    const bool hasFailed = IsAt(path, created) && !file.open(path, FileMode::edit);
    if (hasFailed) ::unlink(path.c_str());
    ::close(created);
    if (hasFailed) throw EngineError(kErrorCannotCreateFile, "cannot open " + path);
    return file;
}

int CreateFile(const std::string& path, mode_t mode) {
    return ::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
}

// Only who has locked a version may delete or rename it.
void DeleteAbandoned(const std::string& path) {
    const int version = ::open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (version < 0) return;
    if (flock(version, LOCK_EX | LOCK_NB) == 0 && IsAt(path, version)) ::unlink(path.c_str());
    ::close(version);
}

}  // namespace

bool IsForbiddenInFolder(int error) {
    return error == EACCES || error == EPERM || error == EEXIST || error == ENOENT;
}

CFile CreateVersionBeside(const std::string& target) {
    const size_t name = target.rfind('/') + 1;
    std::string usual = target.substr(0, name) + ".";
    usual.append(CutUtf8(std::string_view(target).substr(name), 240)).append(".saving");
    struct stat old;
    const mode_t mode = stat(target.c_str(), &old) == 0 ? old.st_mode & 0777 : 0;
    const auto pathOf = [&](int number) { return number == 1 ? usual : usual + std::to_string(number); };
    for (int number = 1; number <= kMostSavesAtOnce; ++number) DeleteAbandoned(pathOf(number));
    for (int number = 1; number <= kMostSavesAtOnce; ++number) {
        const std::string path = pathOf(number);
        const int created = CreateFile(path, mode ? mode : 0666);
        if (created < 0 && !IsForbiddenInFolder(errno))
            throw EngineError(kErrorCannotCreateFile, "cannot create " + path);
        if (created < 0) continue;
        if (mode) (void)!fchmod(created, mode);
        if (CFile version = OpenNewFile(created, path); version.isOpen()) return version;
    }
    // Android's folders for pictures only take files that are called so. This fails if the target exists.
    const int created = CreateFile(target, 0666);
    return created < 0 ? CFile() : OpenNewFile(created, target);
}

// ---- The app's storage

namespace {

// The bookmarks are in the app's own storage, which nobody else reads. The temporary folder of the engine
// itself would not do: it is deleted at the next start.
std::array<std::string, 2> StorageFolders() {
    const std::string& bookmarks = BGetBookmarkPath();
    const std::string name = "kxsaves." + std::to_string(geteuid());
    return {bookmarks.substr(0, bookmarks.rfind('/') + 1) + name, BGetTempPath() + name};
}

bool MakeOwnFolder(const std::string& folder) {
    struct stat info;
    return (mkdir(folder.c_str(), 0700) == 0 || errno == EEXIST) && lstat(folder.c_str(), &info) == 0 &&
           S_ISDIR(info.st_mode);
}

// Follows the new version, the old one and the path of the target, and tells that all of them are whole.
struct Trailer {
    static constexpr uint64_t kSignature = 0x3165766173786B1A;
    static constexpr size_t kSize = 4 * sizeof(uint64_t);

    uint64_t newSize = 0;
    uint64_t oldSize = 0;
    uint64_t pathSize = 0;
};

// A version in the storage. It is deleted with this object, unless somebody still needs it.
class StoredVersion {
public:
    explicit StoredVersion(CFile file) : m_file(std::move(file)) {}
    ~StoredVersion() {
        if (!isNeeded) RemoveFile(m_file.getPath());
    }
    StoredVersion(const StoredVersion&) = delete;
    StoredVersion& operator=(const StoredVersion&) = delete;

    // Adds what is needed to go on after an interruption.
    void complete(CStream& old, const std::string& target) {
        m_trailer = {m_file.getSize(), old.getSize(), target.size()};
        m_file.seekToEnd();
        old.seek(0);
        m_file.copyFrom(old, old.getSize());
        m_file.write(target.data(), target.size());
        m_file.sync();
        m_file << m_trailer.newSize << m_trailer.oldSize << m_trailer.pathSize << Trailer::kSignature;
        m_file.sync();
    }

    // The path of the target; empty for a version that was never finished.
    std::string readTarget() {
        if (m_file.getSize() < Trailer::kSize) return {};
        const size_t end = m_file.getSize() - Trailer::kSize;
        uint64_t signature = 0;
        m_file.seek(end);
        m_file >> m_trailer.newSize >> m_trailer.oldSize >> m_trailer.pathSize >> signature;
        const auto& [newSize, oldSize, pathSize] = m_trailer;
        if (signature != Trailer::kSignature || newSize > end || oldSize > end - newSize ||
            pathSize != end - newSize - oldSize)
            return {};
        std::string target(pathSize, '\0');
        m_file.seek(end - pathSize);
        m_file.readExactly(target.data(), target.size());
        return target;
    }

    StreamRange newContent() { return {Borrowed(m_file), 0, m_trailer.newSize}; }
    StreamRange oldContent() { return {Borrowed(m_file), m_trailer.newSize, m_trailer.oldSize}; }

    bool isNeeded = false;

private:
    CFile m_file;
    Trailer m_trailer;
};

// A file that is written over. One descriptor does it all, and keeps other processes from doing the same.
class TargetFile : public CStream {
public:
    // Throws EngineError(kErrorCannotWriteFile) if the file may not be written, or another process does not
    // get done with it.
    explicit TargetFile(const std::string& path) : m_path(path) {
        constexpr int kTries = 200;
        constexpr useconds_t kPause = 10'000;  // microseconds
        for (int i = 0; i < kTries; ++i) {
            if (i > 0) usleep(kPause);
            m_descriptor = ::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
            if (m_descriptor < 0) break;
            // Another file may have taken the name while this one was not free.
            if (Lock(m_descriptor) && IsAt(path, m_descriptor)) return;
            ::close(m_descriptor);
        }
        fail();
    }
    ~TargetFile() override { ::close(m_descriptor); }
    TargetFile(const TargetFile&) = delete;
    TargetFile& operator=(const TargetFile&) = delete;

    size_t read(void* buffer, size_t count) override {
        const ssize_t got = pread(m_descriptor, buffer, count, static_cast<off_t>(m_position));
        if (got < 0) throw EngineError(kErrorCannotOpen, "cannot read " + m_path);
        m_position += static_cast<size_t>(got);
        return static_cast<size_t>(got);
    }
    void write(const void* data, size_t count) override {
        for (const auto* rest = static_cast<const uint8_t*>(data); count > 0;) {
            const ssize_t done = pwrite(m_descriptor, rest, count, static_cast<off_t>(m_position));
            if (done <= 0) fail();
            m_position += static_cast<size_t>(done);
            rest += done;
            count -= static_cast<size_t>(done);
        }
    }
    void seek(size_t position) override { m_position = position; }
    size_t tell() const override { return m_position; }
    size_t getSize() override {
        struct stat info;
        if (fstat(m_descriptor, &info) != 0) fail();
        return static_cast<size_t>(info.st_size);
    }

    // The longer version is cut only once the other one has reached the disk.
    void put(StreamRange content) {
        seek(0);
        copyFrom(content, content.getSize());
        if (fsync(m_descriptor) != 0 || ftruncate(m_descriptor, static_cast<off_t>(m_position)) != 0 ||
            fsync(m_descriptor) != 0)
            fail();
    }

private:
    [[noreturn]] void fail() const { throw EngineError(kErrorCannotWriteFile, "cannot write " + m_path); }

    std::string m_path;
    int m_descriptor = -1;
    size_t m_position = 0;
};

// Whether an interrupted copy can have left the file so: each byte is that of one of the versions.
bool IsBetween(CStream& file, StreamRange older, StreamRange newer) {
    if (file.getSize() < std::min(older.getSize(), newer.getSize())) return false;
    std::array<uint8_t, 4096> bytes, old, fresh;
    while (const size_t count = file.read(bytes.data(), bytes.size())) {
        const size_t oldCount = older.read(old.data(), count);
        const size_t newCount = newer.read(fresh.data(), count);
        for (size_t i = 0; i < count; ++i)
            if (!(i < newCount && bytes[i] == fresh[i]) && !(i < oldCount && bytes[i] == old[i]))
                return false;
    }
    return true;
}

void Complete(StoredVersion& version) {
    version.isNeeded = true;
    if (const std::string path = version.readTarget(); !path.empty()) {
        TargetFile target(path);
        if (!IsBetween(target, version.oldContent(), version.newContent())) return;
        target.put(version.newContent());
    }
    version.isNeeded = false;
}

}  // namespace

bool IsInStorage(const std::string& version) {
    const auto holds = [&](const std::string& folder) { return version.starts_with(folder + "/"); };
    return std::ranges::any_of(StorageFolders(), holds);
}

CFile CreateVersionInStorage() {
    for (const std::string& folder : StorageFolders()) {
        if (!MakeOwnFolder(folder)) continue;
        std::string path = folder + "/XXXXXX";
        const int created = mkostemp(path.data(), O_CLOEXEC);
        if (created < 0) continue;
        CFile version = OpenNewFile(created, path);
        return version.isOpen() ? std::move(version) : CreateVersionInStorage();
    }
    throw EngineError(kErrorCannotCreateFile, "no storage for a new version");
}

void CopyOverTarget(CFile file, const std::string& path) {
    StoredVersion version(std::move(file));
    TargetFile target(path);
    version.complete(target, path);
    version.isNeeded = true;
    try {
        target.put(version.newContent());
    } catch (const std::exception&) {
        target.put(version.oldContent());
        version.isNeeded = false;
        throw;
    }
    version.isNeeded = false;
}

void CompleteInterruptedSaves() {
    for (const std::string& folder : StorageFolders()) {
        std::error_code error;
        for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
             entry.increment(error)) {
            const std::string path = entry->path();
            const int version = ::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
            if (version < 0) continue;
            try {
                if (flock(version, LOCK_EX | LOCK_NB) == 0 && IsAt(path, version)) {
                    StoredVersion left(CFile(path, FileMode::edit));
                    Complete(left);
                }
            } catch (const std::exception&) {
                NoteCaughtError("interrupted save");
            }
            ::close(version);
        }
    }
}

}  // namespace kx
