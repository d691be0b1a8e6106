// Run by hand over any collection of office files: what Python's olefile reads from each of them must be what
// we read, and nothing may take long.
//
//     KX_SWEEP=folder build/test_office --gtest_filter='*Sweep*'
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <zlib.h>

#include <chrono>
#include <iostream>
#include <set>
#include <sstream>

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/office/storage/compound_file.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Prints one line for each stream with its path, size and checksum, in the form OurManifest
// builds. An error at any point adds a line that begins with "refused:".
constexpr const char* kManifest = R"(
sys.path.append('/usr/lib/python3/dist-packages')
sys.stdout.reconfigure(encoding='utf-8', errors='replace')
import olefile, zlib
try:
    file = olefile.OleFileIO(sys.argv[1])
    for path in file.listdir():
        data = file.openstream(path).read()
        print('/'.join(path), len(data), zlib.crc32(data))
except Exception as error:
    print('refused:', error)
)";

using Lines = std::set<std::string>;

// A set, because the two programs may list the streams in different orders.
Lines LinesOf(const std::string& text) {
    std::istringstream stream(text);
    Lines lines;
    for (std::string line; std::getline(stream, line);) lines.insert(line);
    return lines;
}

Lines OurManifest(const CompoundFile& file) {
    std::vector<std::string> paths;
    Lines lines;
    for (const CompoundDirEntry& entry : file.entries()) {
        const bool isInside =
            entry.storage != CompoundDirEntry::kLost && entry.storage != CompoundDirEntry::kRoot;
        // Every entry adds a path, the root and storages too, so that paths keeps the same
        // numbering as entries(). This needs a storage to come before what it contains. A stream
        // right below the root gets no prefix.
        paths.push_back((isInside ? paths[entry.storage] + "/" : "") + Utf16ToUtf8(entry.name));
        if (entry.kind != CompoundDirEntry::Kind::stream) continue;
        const HeapBlock data = file.open(entry)->readRest();
        std::ostringstream line;
        // Streams that no storage leads to are marked, so they don't match a line of Python's for
        // the same name.
        line << (entry.storage == CompoundDirEntry::kLost ? "lost: " : "") << paths.back() << " "
             << data.size() << " " << crc32(0, data.data(), static_cast<uInt>(data.size()));
        lines.insert(line.str());
    }
    return lines;
}

TEST(CompoundSweep, AgreesWithPython) {
    const char* folder = std::getenv("KX_SWEEP");
    if (!folder) GTEST_SKIP() << "no KX_SWEEP";
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        const std::string path = entry.path();
        // Files are chosen by their first 8 bytes, not by their extension.
        if (!entry.is_regular_file() || !IsCompoundSignature(BytesOf(ReadTestFile(path).substr(0, 8))))
            continue;
        const Lines theirs = LinesOf(RunPython(kManifest, path));
        std::cout << entry.path().filename().string() << ": ";
        // The clock starts after Python is done, so the limit of one second covers opening the
        // file and reading all its streams on our side.
        const auto start = std::chrono::steady_clock::now();
        // Stays empty when we refuse the file, which then agrees with Python only if Python
        // printed nothing either.
        Lines ours;
        try {
            ours = OurManifest(CompoundFile(path));
            std::cout << ours.size() << " streams\n";
        } catch (const EngineError& error) {
            std::cout << "refused: " << error.what() << " (" << error.code() << ")\n";
        }
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        EXPECT_LT(time.count(), 1) << path;
        EXPECT_EQ(ours, theirs) << path;
    }
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    // Linux gives this in kilobytes. It is the peak of this process over the whole run, without
    // the Python processes.
    std::cout << "most memory: " << usage.ru_maxrss / 1024 << " MB\n";
}

}  // namespace
}  // namespace kx
