#include "engine/common/platform.h"

#include <fcntl.h>
#include <stdlib.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "engine/common/clipboard_folders.h"
#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/local_path.h"
#include "engine/common/text/code_page.h"

namespace kx {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kPrivateFolder = "kxengine.";
constexpr int32_t kHeapMiBForMegapixel = 60;

struct Settings {
    std::optional<int32_t> askedHeapMiB;
    int32_t usualHeapMiB = kHeapMiBForMegapixel;
    int32_t locale = kKoreanLocale;
    int32_t codePage = kCodePageKorean;  // also for a locale without a code page of its own
    bool useSystemFont = true;
    std::string tempPath = "/mnt/sdcard/temp/";
    std::string bookmarkPath = "/data/data/com.orv.android.app.tavlobook/vexainfo.dat";
    std::string clipboardDirectory = "/mnt/sdcard/.clipboard";

    std::string privateFolder;  // empty until it is made
    int privateFolderLock = -1;
};

Settings& settings() {
    static auto& settings = *new Settings;
    return settings;
}

// For the locales 1 to 50.
constexpr uint16_t kCodePages[] = {
    949,  1251, 1250, 1250, 1252, 1252, 1252, 1252, 1252, 1253,  // 1 to 10
    1250, 1252, 1252, 1251, 1252, 1250, 1252, 1250, 1250, 1250,  // 11 to 20
    1250, 1252, 1252, 1254, 1251, 1256, 1255, 936,  950,  950,   // 21 to 30
    1252, 1252, 1252, 949,  1252, 949,  949,  949,  1252, 1252,  // 31 to 40
    1252, 1252, 1251, 932,  1251, 1257, 1257, 1257, 1258, 1255,  // 41 to 50
};

std::string AsFolder(std::string_view path) {
    std::string folder = NormalizePathSeparators(path);
    if (!folder.empty() && folder.back() != '/') folder += '/';
    return folder;
}

// The folder's own process keeps it locked as long as it runs: a folder that can be locked was left behind.
int LockFolder(const std::string& folder, int waiting) {
    const int lock = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (lock < 0 || flock(lock, LOCK_EX | waiting) == 0) return lock;
    close(lock);
    return -1;
}

void RemoveAbandonedFolders(const std::string& parent) {
    std::error_code error;
    for (fs::directory_iterator entry(parent, error), end; !error && entry != end; entry.increment(error)) {
        const std::string path = entry->path();
        if (!entry->path().filename().string().starts_with(kPrivateFolder)) continue;
        const int lock = LockFolder(path, LOCK_NB);
        if (lock < 0) continue;
        std::error_code ignored;
        fs::remove_all(path, ignored);
        close(lock);
    }
}

bool MakePrivateFolder(const std::string& parent) {
    if (parent.empty()) return false;
    std::error_code error;
    fs::create_directory(parent, error);
    RemoveAbandonedFolders(parent);
    std::string folder = parent + std::string(kPrivateFolder) + "XXXXXX";
    if (!mkdtemp(folder.data())) return false;
    settings().privateFolderLock = LockFolder(folder, 0);
    settings().privateFolder = folder + "/";
    if (fs::is_directory(folder, error)) return true;
    // Another process took it for abandoned before it was locked.
    DeleteTempDirectory();
    return MakePrivateFolder(parent);
}

}  // namespace

// ---- Settings

void impNativeSetHeapSize(int32_t mib) { settings().askedHeapMiB = std::max(mib, 0); }
void FitHeapSizeToScreen(int32_t width, int32_t height) {
    const double megapixels = 1e-6 * width * height;
    settings().usualHeapMiB = ToInt(kHeapMiBForMegapixel * std::max(megapixels, 1.0));
}
uint64_t BGetAvailableMemSize() {
    return static_cast<uint64_t>(settings().askedHeapMiB.value_or(settings().usualHeapMiB)) << 20;
}

void impNativeSetLocale(int32_t locale) {
    if (locale == settings().locale) return;
    settings().locale = locale;
    const bool isKnown = locale >= 1 && locale <= static_cast<int32_t>(std::size(kCodePages));
    settings().codePage = isKnown ? kCodePages[locale - 1] : kCodePageKorean;
}
int32_t BGetLocale() { return settings().locale; }
int32_t LocaleCodePage() { return settings().codePage; }

void impNativeSetTempPath(std::string_view folder) {
    if (!folder.empty()) settings().tempPath = AsFolder(folder);
}
const std::string& BGetTempPath() { return settings().tempPath; }

void impNativeSetBookMarkPath(std::string_view folder) {
    if (!folder.empty()) settings().bookmarkPath = AsFolder(folder) + "vexainfo.dat";
}
const std::string& BGetBookmarkPath() { return settings().bookmarkPath; }

void impNativeSetClipboardDirectory(std::string_view folder) {
    if (!folder.empty()) settings().clipboardDirectory = NormalizePathSeparators(folder);
}
const std::string& BGetClipboardDirectory() { return settings().clipboardDirectory; }

const std::string& BGetFontFilePath() {
    static const auto& path = *new std::string("/system/fonts/DroidSansFallback.ttf");
    return path;
}

void impNativeUseSystemFont(bool use) { settings().useSystemFont = use; }
bool UsesSystemFont() { return settings().useSystemFont; }

// ---- Folders

const std::string& GetTempDirectory() {
    std::error_code error;
    if (!settings().privateFolder.empty() && fs::is_directory(settings().privateFolder, error)) {
        return settings().privateFolder;
    }
    DeleteTempDirectory();
    // The app's folder is often on a card, which the user can take out, and a desktop does not have the
    // phone's path. The bookmark file is in the app's own storage.
    const std::string& bookmarks = BGetBookmarkPath();
    for (const std::string& parent : {BGetTempPath(), AsFolder(fs::temp_directory_path(error).native()),
                                      bookmarks.substr(0, bookmarks.rfind('/') + 1)}) {
        if (MakePrivateFolder(parent)) return settings().privateFolder;
    }
    throw EngineError(kErrorCannotCreateFile, "no folder for temporary files");
}

void DeleteTempDirectory() {
    std::error_code error;
    if (!settings().privateFolder.empty()) fs::remove_all(settings().privateFolder, error);
    if (settings().privateFolderLock >= 0) close(settings().privateFolderLock);
    settings().privateFolderLock = -1;
    settings().privateFolder.clear();
}

bool MakeDirectory(const std::string& path) {
    std::error_code error;
    const std::string folder = NormalizePathSeparators(path);
    return fs::create_directory(folder, error) || fs::is_directory(folder, error);
}

bool DeleteDirectory(const std::string& path) {
    const std::string folder = NormalizePathSeparators(path);
    const auto isAbove = [&](const std::string& own) { return IsWithinFolder(folder, own); };
    if (!isAbove(settings().privateFolder) && std::ranges::none_of(ClipboardParents(), isAbove)) return false;
    std::error_code error;
    fs::remove_all(folder, error);
    return !error;
}

// ---- Files by name

std::optional<FileInfo> GetFileInfo(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return {};
    const bool isReadOnly = (status.st_mode & S_IRUSR) && !(status.st_mode & S_IWUSR);
    return FileInfo{static_cast<uint64_t>(status.st_size), status.st_mtime, S_ISDIR(status.st_mode),
                    isReadOnly};
}

bool FileExists(const std::string& path) {
    const auto info = GetFileInfo(path);
    return info && !info->isDirectory && access(path.c_str(), R_OK) == 0;
}
bool RemoveFile(const std::string& path) { return unlink(path.c_str()) == 0; }
bool RenameFile(const std::string& from, const std::string& to) {
    return rename(from.c_str(), to.c_str()) == 0;
}

std::string GetFileNameFromPath(std::string_view path) {
    return std::string(path.substr(path.find_last_of("/\\") + 1));
}

std::string NormalizePathSeparators(std::string_view path) {
    std::string normalised(path);
    std::ranges::replace(normalised, '\\', '/');
    return normalised;
}

// ---- Time

uint32_t BGetTickCount() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return static_cast<uint32_t>(now.tv_sec * 1000000 + now.tv_nsec / 1000);
}
uint32_t BGetElapsedTime(uint32_t startTick) { return (BGetTickCount() - startTick) / 1000; }

DateTime LocalDateTime() {
    const time_t now = time(nullptr);
    tm local;
    if (!localtime_r(&now, &local)) return {};
    return {local.tm_year + 1900, local.tm_mon, local.tm_mday, local.tm_wday,
            local.tm_hour,        local.tm_min, local.tm_sec};
}

}  // namespace kx
