// Run by hand over any collection of office files: what Python's zipfile sees in each of them must be what we
// see, and what it cannot open must be refused, quickly.
//
//     KX_SWEEP=folder build/test_ooxml --gtest_filter='*Sweep*'
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <zlib.h>

#include <chrono>
#include <iostream>
#include <numeric>
#include <set>
#include <sstream>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/ooxml/package/pptx_source.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

constexpr const char* kManifest = R"(
import zipfile, zlib, xml.parsers.expat
def is_xml(data):
    try: xml.parsers.expat.ParserCreate().Parse(data, True)
    except xml.parsers.expat.ExpatError: return False
    return True
try:
    archive = zipfile.ZipFile(sys.argv[1])
    for item in archive.infolist():
        data = archive.read(item)
        print(zlib.crc32(data), len(data), int(is_xml(data)), item.filename)
except Exception as error:
    print('refused:', error)
)";

class Reader : public ElementHandler {
    void startElement(ElementEvent&) override {}
};

std::string OurManifest(OpcPackage& package) {
    Reader reader;
    std::string lines;
    for (const ZipItem& item : package.itemRecords()) {
        HeapBlock data = package.openItem(item.name)->readRest();
        auto crc = crc32(0, data.data(), static_cast<uInt>(data.size()));
        lines += std::to_string(crc) + " " + std::to_string(data.size()) + " " +
                 std::to_string(package.parseItem(item.name, {&reader})) + " " + item.name + "\n";
    }
    return lines;
}

// How many links there are, and those that lead nowhere.
std::pair<size_t, std::string> Links(OpcPackage& package) {
    size_t count = 0;
    std::string broken;
    std::set<std::string> parts{""};
    for (const ZipItem& item : package.itemRecords()) parts.insert(item.name);
    for (const std::string& part : parts) {
        for (const OpcRelationship& link : package.relationshipsOf(part).all()) {
            if (link.isExternal) continue;
            ++count;
            if (!package.hasItem(link.target)) broken += "    " + part + " -> " + link.target + "\n";
        }
    }
    return {count, broken};
}

// Saves a presentation without edits, and names the parts that are not the same afterwards.
std::string ChangedByCarrying(const std::string& path) {
    TestFolder folder;
    impNativeSetTempPath(folder.path());
    size_t slides = OpcPackage(path).findParts("ppt/presentation.xml", "slide").size();
    std::vector<int> pages(slides);
    std::iota(pages.begin(), pages.end(), 1);

    PackageWriter output;
    PptxSourcePackage source(path, pages, output);
    source.copyCustomParts();
    source.copyPackageRelationships();
    OpcRelationshipList presentation("ppt/presentation.xml");
    source.copyPresentationRelationships(presentation);
    for (int page = 1; page <= static_cast<int>(slides); ++page) {
        source.copySlide(page);
        presentation.addRelationship(source.presentationLink(page));
    }
    source.writePresentationRelationships(presentation);
    output.openPart("ppt/presentation.xml")
        .copyFrom(*source.package().openItem("ppt/presentation.xml"),
                  source.package().openItem("ppt/presentation.xml")->getSize());
    source.writeContentTypes();
    output.commit(folder / "copy.pptx");
    DeleteTempDirectory();

    OpcPackage before(path), after(folder / "copy.pptx");
    std::string changed;
    for (const ZipItem& item : before.itemRecords()) {
        bool isSame = after.hasItem(item.name) && TextOf(after.openItem(item.name)->readRest()) ==
                                                      TextOf(before.openItem(item.name)->readRest());
        isSame &=
            after.contentTypes().getContentType(item.name) == before.contentTypes().getContentType(item.name);
        if (!isSame) changed += (after.hasItem(item.name) ? "    changed " : "    lost ") + item.name + "\n";
    }
    return changed + Links(after).second;
}

TEST(PackageSweep, AgreesWithPython) {
    const char* folder = std::getenv("KX_SWEEP");
    if (!folder) GTEST_SKIP() << "no KX_SWEEP";
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        std::string path = entry.path(), extension = entry.path().extension();
        if (extension != ".docx" && extension != ".pptx" && extension != ".xlsx" && extension != ".tvk")
            continue;
        std::string theirs = RunPython(kManifest, path);
        auto start = std::chrono::steady_clock::now();
        std::cout << entry.path().filename().string() << ": ";
        try {
            OpcPackage package(path);
            std::string ours = OurManifest(package);
            auto [links, broken] = Links(package);
            std::cout << package.itemRecords().size() << " parts, " << links << " links, main "
                      << package.mainPart() << "\n"
                      << broken;
            EXPECT_EQ(ours, theirs) << path;
            if (extension == ".pptx") std::cout << ChangedByCarrying(path);
        } catch (const EngineError& error) {
            std::cout << "refused: " << error.what() << " (" << error.code()
                      << "); Python: " << theirs.substr(0, theirs.find('\n')) << "\n";
        }
        std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        EXPECT_LT(time.count(), 1) << path;
    }
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    std::cout << "most memory: " << usage.ru_maxrss / 1024 << " MB\n";
}

}  // namespace
}  // namespace kx
