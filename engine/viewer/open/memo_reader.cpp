/*
 * Lets the document take its tables and master pages from a memo file, and hands back a reader
 * that looks up one page record per request. The page count is taken from the header once, so
 * pageCount() stays the same afterwards. A missing header, a page count of zero and a missing page
 * record throw DamagedData.
 */
#include "engine/viewer/open/memo_reader.h"

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/memo/memo_file.h"
#include "engine/viewer/memo/memo_object.h"

namespace kx {

namespace {

class MemoReader : public DocumentReader {
public:
    MemoReader(MemoFileReader file, int32_t pageCount) : m_file(std::move(file)), m_pageCount(pageCount) {}

    int32_t pageCount() override { return m_pageCount; }
    std::unique_ptr<MemoPage> readPage(int32_t page, MemoObject& document) override {
        const HeapBlock record = m_file.findPage(page);
        if (!record) throw DamagedData("a memo file lacks a page");
        return document.readPage(record.span());
    }

private:
    MemoFileReader m_file;
    int32_t m_pageCount;
};

}  // namespace

std::unique_ptr<DocumentReader> OpenMemoReader(const DocumentFile& file, MemoObject& document) {
    MemoFileReader memo(file.path);
    const HeapBlock header = memo.findHeader();
    if (!header) throw DamagedData("a memo file without a header");
    document.readTables(header.span());
    if (document.m_Header.m_nPageCount == 0) throw DamagedData("a memo file without pages");
    document.m_FilePath = Utf8ToRefString(file.path);
    document.loadMasterPages();
    // The reader takes over the file for its later page lookups; memo must not be used after this.
    return std::make_unique<MemoReader>(std::move(memo), document.m_Header.m_nPageCount);
}

}  // namespace kx
