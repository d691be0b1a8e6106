// The platform layer: folders, file operations by name, time, and the settings passed by the app. The
// contents of files are read and written through file.h; queries to the app are in platform_java.h.
//
// Paths are UTF-8 with forward slashes. Nothing here throws unless it says so.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kx {

// ---- Settings. An empty path is ignored.

// The memory that documents may take. Until the app asks for an amount it follows the screen, since the
// pictures of pages do.
void impNativeSetHeapSize(int32_t mib);
void FitHeapSizeToScreen(int32_t width, int32_t height);
uint64_t BGetAvailableMemSize();  // in bytes

// The language and region of the app, a number from 1 to 50. It determines the code page of texts that do not
// declare one.
constexpr int32_t kKoreanLocale = 1, kArabicLocale = 26, kHebrewLocale = 27;
void impNativeSetLocale(int32_t locale);
int32_t BGetLocale();
int32_t LocaleCodePage();
inline bool IsRightToLeftLocale() { return BGetLocale() == kArabicLocale || BGetLocale() == kHebrewLocale; }

// The app's folder for temporary files. The engine uses a private folder below it.
void impNativeSetTempPath(std::string_view folder);
const std::string& BGetTempPath();

// The folder of the bookmark file; BGetBookmarkPath returns the path of the file.
void impNativeSetBookMarkPath(std::string_view folder);
const std::string& BGetBookmarkPath();

void impNativeSetClipboardDirectory(std::string_view folder);
const std::string& BGetClipboardDirectory();

const std::string& BGetFontFilePath();  // the fallback font

void impNativeUseSystemFont(bool use);
bool UsesSystemFont();

// ---- Folders

// The engine's private folder, with a trailing slash. It is created on first use, and is deleted with its
// contents when the document is reset or the engine ends. Throws EngineError when it cannot be created.
const std::string& GetTempDirectory();
void DeleteTempDirectory();

// Returns true if the folder exists afterwards.
bool MakeDirectory(const std::string& path);
// Deletes a folder with its contents; links are removed, not followed. Only folders within the engine's
// private folder and the clipboard directory can be deleted; returns false for any other.
bool DeleteDirectory(const std::string& path);

// ---- Files by name

struct FileInfo {
    uint64_t size = 0;
    int64_t modified = 0;  // seconds since 1970
    bool isDirectory = false;
    bool isReadOnly = false;
};
std::optional<FileInfo> GetFileInfo(const std::string& path);

bool FileExists(const std::string& path);  // and can be read
bool RemoveFile(const std::string& path);
bool RenameFile(const std::string& from, const std::string& to);  // replaces `to`

// The part after the last slash or backslash.
std::string GetFileNameFromPath(std::string_view path);
std::string NormalizePathSeparators(std::string_view path);

// ---- Time

// Microseconds of a monotonic clock. The value wraps around after 71 minutes: compare it with BGetElapsedTime
// only.
uint32_t BGetTickCount();
uint32_t BGetElapsedTime(uint32_t startTick);  // in milliseconds

struct DateTime {
    int32_t year = 0;
    int32_t month = 0;    // 0 to 11
    int32_t day = 0;      // 1 to 31
    int32_t weekday = 0;  // 0 is Sunday
    int32_t hour = 0;
    int32_t minute = 0;
    int32_t second = 0;
};
DateTime LocalDateTime();

}  // namespace kx
