// The memo file holds a whole page-object document so that a viewer can read one page of it at a time.
//
// It is a signature and a list of records: first the document's tables, then the template pages, then the
// pages. Lengths are before their contents everywhere, so readers pass over what they don't know, and take
// older records, which are shorter. Damage costs the record that it is in.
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

    // Throw DamagedData where the file is cut or its records cannot be followed.
    // For MemoObject::readTables; empty when the file has no header record.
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

// A page as the memo file stores it, to be kept in memory. Its pictures are not in it.
HeapBlock StoreMemoPage(const MemoPage& page);

}  // namespace kx
