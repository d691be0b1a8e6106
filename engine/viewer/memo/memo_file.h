// The memo file holds a whole page-object document so that a viewer can read one page of it at a time.
//
// It is a signature and a list of records: first the document's tables, then the template pages, then the
// pages. All records begin with their length, so readers can skip unknown ones, and accept older records,
// which are shorter. Damage affects only the record that it is in.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/memory/heap.h"
#include "engine/common/stream/file.h"

namespace kx {

class MemoPage;

class MemoFileReader {
public:
    // Throws EngineError(kErrorCannotOpen) when there is no such file.
    explicit MemoFileReader(const Utf8Text& path);

    // These throw DamagedData if the file is truncated or a record length is invalid. For
    // MemoObject::readTables; empty when the file has no header record.
    HeapBlock findHeader();
    // For MemoObject::readPage. Pages count from 1; empty when the file has no such page.
    HeapBlock findPage(int32_t number);
    // The first 256.
    std::vector<HeapBlock> findTemplatePages();

private:
    // To the first record.
    void rewind();
    std::vector<HeapBlock> findPages(int32_t id, size_t most);

    CFile m_file;
};

// Serialises a page in the format of the memo file, without its pictures, to keep it in memory.
HeapBlock StoreMemoPage(const MemoPage& page);

}  // namespace kx
