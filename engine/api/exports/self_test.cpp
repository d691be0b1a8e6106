#include "engine/api/exports/self_test.h"

#include <array>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/platform.h"
#include "engine/common/stream/file.h"
#include "engine/common/text/code_page.h"

namespace kx {

namespace {

constexpr uint64_t kLeastMemory = 3 << 20;

// An exception counts as a failure.
template <typename Work>
bool Succeeds(Work work) {
    try {
        return work();
    } catch (const std::exception&) {
        NoteCaughtError("self test");
        return false;
    }
}

bool CanAllocate(size_t size) { return static_cast<bool>(HeapBlock::uninitialised(size)); }

bool CanResize() {
    void* block = EngineMalloc(kLargeRequest);
    void* larger = EngineRealloc(block, 2 * kLargeRequest);
    EngineFree(larger ? larger : block);
    return larger != nullptr;
}

// Returns the line for the first failure, or an empty text.
std::string TryReading(const std::string& path) {
    std::array<uint8_t, 8> start;
    CFile file;
    if (path.empty()) return "Fail : File Open Test";
    if (!file.open(path, FileMode::read)) return "Function error : BFopen[" + path + "]";
    if (file.getSize() == 0) return "Function error : BFseek, BFtell";
    const auto isRead = [&] { return file.read(start.data(), start.size()) == start.size(); };
    return Succeeds(isRead) ? "" : "Function error : BFread";
}

bool CanWrite() {
    CFile file = CFile::temporary();
    file.write("12345678", 8);
    return file.getSize() == 8;
}

bool CanMakeFolders() {
    const std::string folder = GetTempDirectory() + "self-test";
    return MakeDirectory(folder) && DeleteDirectory(folder);
}

bool ConvertsText() {
    const std::u16string text = u"Test English, 테스트 한글";
    return MultiByteToWide(kCodePageKorean, WideToMultiByte(kCodePageKorean, text)) == text;
}

bool KnowsFontFile() {
    const auto info = GetFileInfo(BGetFontFilePath());
    return info && info->size > 0;
}

struct Check {
    const char* line;  // reported if the test fails
    bool (*succeeds)();
};
constexpr Check kChecks[] = {
    {"Setting error : BGetAvailableMemSize - min 3MB", [] { return BGetAvailableMemSize() >= kLeastMemory; }},
    {"Function error : BMalloc", [] { return CanAllocate(kLargeRequest); }},
    {"Function check : BMalloc - can't alloc BGetAvailableMemSize",
     [] { return CanAllocate(BGetAvailableMemSize()); }},
    {"Function error : BRealloc", CanResize},
    {"Function error : BFwrite", CanWrite},
    {"Function error : BMakeDirectory", CanMakeFolders},
    {"Function error : BGetTickCount", [] { return BGetTickCount() != 0; }},
    {"Function error : BGetElapsedTime", [] { return BGetElapsedTime(BGetTickCount() - 1000) != 0; }},
    {"Function error : BMultiByteToWideChar", ConvertsText},
    {"Function check : BGetFileInfo", KnowsFontFile},
    {"Function check : BGetSystemTime", [] { return LocalDateTime().year != 0; }},
};

template <typename Work>
std::string Time(const char* what, int count, Work work) {
    const uint32_t start = BGetTickCount();
    for (int i = 0; i < count; ++i) work();
    return what + std::to_string(BGetElapsedTime(start)) + " msec";
}

void TimeReading(const std::string& path, void (*report)(const std::string&)) {
    CFile file(path, FileMode::read);
    std::array<uint8_t, 1024> buffer;
    const auto readStart = [&] {
        file.seek(0);
        file.read(buffer.data(), buffer.size());
    };
    report(Time("4. File read (1024byte * 100) : ", 100, readStart));
    report(Time("5. File read (1024byte * 10000) : ", 10000, readStart));
    report(Time("6. File read (1024byte * 100000) : ", 100000, readStart));
}

std::string Setting(const char* name, const std::string& value) {
    return std::string(name) + " : " + (value.empty() ? "empty" : value);
}

}  // namespace

void VxLibraryDiagnosis(const std::string& testFile, void (*report)(const std::string& line)) {
    report("Kestrin DocViewer V3.51 Diagnosis Start[" __DATE__ " " __TIME__ "]");
    for (const Check& check : kChecks) {
        if (!Succeeds(check.succeeds)) report(check.line);
    }
    const std::string readFailure = TryReading(testFile);
    if (!readFailure.empty()) report(readFailure);

    report(Setting("BGetFontFilePath", BGetFontFilePath()));
    report(Setting("BGetBookmarkPath", BGetBookmarkPath()));
    report(Setting("BGetTempPath", BGetTempPath()));

    report("\nCheck Function Time");
    const auto allocate = [] { EngineFree(EngineMalloc(1024)); };
    report(Time("1. BMalloc, BFree time(100 count) : ", 100, allocate));
    report(Time("2. BMalloc, BFree time(10000 count) : ", 10000, allocate));
    report(Time("3. BMalloc, BFree time(1000000 count) : ", 1000000, allocate));
    if (readFailure.empty()) TimeReading(testFile, report);
    report("Diagnosis End");
}

}  // namespace kx
