#include "engine/pdf4/render/core_start.h"

#include <Error.h>
#include <GlobalParams.h>

#include "engine/common/embedded_file.h"
#include "engine/common/errors.h"
#include "engine/common/log.h"
#include "engine/common/platform.h"
#include "engine/common/zip/zip_reader.h"

KX_EMBED_FILE(kx_code_tables, KX_CODE_TABLES);

namespace kx::pdf {

namespace {

// The core's messages may quote the document, so only their position is logged. Formatting them would
// dominate the time for a page with millions of errors.
void StartCoreWith(const char* dataFolder) {
    globalParams = std::make_unique<GlobalParams>(dataFolder);
    globalParams->setErrQuiet(true);
    if (!IsTraceOn()) return;
    setErrorCallback([](ErrorCategory category, Goffset place, const char*) {
        BTrace("PDF: flaw of kind %d at %lld", category, place);
    });
}

// Null if they are there already.
const char* UnpackCodeTables(const std::string& characterCollection) {
    static const ZipReader archive(
        std::make_shared<CMemStream>(std::span(kx_code_tables, kx_code_tables_end)));
    static std::string folder;
    const std::string codes = "cMap/" + characterCollection + "/";
    const std::string characters = "cidToUnicode/" + characterCollection;
    std::vector<const ZipItem*> tables;
    for (const ZipItem& item : archive.items())
        if (item.name.starts_with(codes) || item.name == characters) tables.push_back(&item);
    if (tables.empty()) return nullptr;
    folder = GetTempDirectory() + "pdf/";
    if (FileExists(folder + tables.back()->name)) return nullptr;
    for (const ZipItem* const item : tables) archive.unzipItemToFile(*item, folder + item->name);
    return folder.c_str();
}

}  // namespace

void StartCore() {
    if (!globalParams) StartCoreWith(nullptr);
}

void ProvideCodeTables(const std::string& characterCollection) {
    try {
        if (const char* const folder = UnpackCodeTables(characterCollection)) StartCoreWith(folder);
    } catch (const EngineError&) {
        NoteCaughtError("the code tables of a PDF font");  // its text is not shown
    }
}

}  // namespace kx::pdf
