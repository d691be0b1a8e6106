// Any bytes as a page of a memo file, and as its tables. What can be read can be stored, and reads the same
// again.
#include "engine/common/errors.h"
#include "engine/viewer/memo/memo_file.h"
#include "engine/viewer/memo/memo_object.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::span bytes(data, size);
    kx::MemoObject document;
    try {
        document.readTables(bytes);
    } catch (const kx::DamagedData&) {
    }
    std::unique_ptr<kx::MemoPage> page;
    try {
        page = document.readPage(bytes);
    } catch (const kx::DamagedData&) {
        return 0;
    }
    const kx::HeapBlock stored = kx::StoreMemoPage(*page);
    const kx::HeapBlock again = kx::StoreMemoPage(*document.readPage(stored.span()));
    if (!std::equal(stored.span().begin(), stored.span().end(), again.span().begin(), again.span().end()))
        __builtin_trap();
    return 0;
}
