// Any bytes as a compound file: every stream can be read, stored in a new file, and read the same again. What
// says how a package is protected is understood or refused.
#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/office/crypto/package_decryptor.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/compound_writer.h"

namespace {

void CheckCopies(const kx::CompoundFile& file) {
    constexpr size_t kEnough = 1 << 20;  // damaged files can have the same bytes in many streams
    std::vector<kx::HeapBlock> contents;
    kx::CompoundFileWriter writer;
    auto nameOf = [](size_t index) { return kx::Utf8ToUtf16(std::to_string(index)); };
    size_t size = 0;
    for (const kx::CompoundDirEntry& entry : file.entries()) {
        if (entry.kind != kx::CompoundDirEntry::Kind::stream || size > kEnough) continue;
        writer.addStream(nameOf(contents.size()), file.open(entry));
        contents.push_back(file.open(entry)->readRest());
        size += contents.back().size();
    }
    kx::CMemStream stored;
    writer.write(stored);
    const kx::CompoundFile copy(kx::Borrowed(stored));
    for (size_t i = 0; i < contents.size(); ++i) {
        const kx::HeapBlock content = copy.openStream(nameOf(i))->readRest();
        if (!std::ranges::equal(content.span(), contents[i].span())) __builtin_trap();
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        const kx::CompoundFile file(std::make_shared<kx::CMemStream>(std::span(data, size)));
        CheckCopies(file);
        kx::DecryptPackage(file);
    } catch (const kx::EngineError&) {
    }
    return 0;
}
