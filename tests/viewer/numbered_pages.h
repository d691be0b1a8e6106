// A document that exists only in tests: the name of each page is its number, and each is a little wider than
// the one before. Some pages can be broken, and it can be one that is read step by step.
//
//     NumberedPages document;
//     document.broken = {3};
//     EngineContext& context = document.open();
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/common/text/utf8.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/view/context.h"

namespace kx {

struct NumberedPages {
    int32_t pageCount = 10;
    int32_t pagesAtOpen = 0;            // 0 for all; the others are read later, three at a time
    std::map<int32_t, int32_t> broken;  // with the error that each gives
    int yields = 0;                     // in the middle of each page
    bool hasText = false;               // "This is page 7."

    std::vector<int32_t> reads;  // the pages that were asked for, in this order

    static PageSize sizeOf(int32_t page) { return {12000 + 100 * page, 16000}; }
    PageSize (*size)(int32_t page) = sizeOf;

    std::unique_ptr<DocumentReader> makeReader();
    // Into a context of its own, without the engine loop. No page is current yet.
    EngineContext& open();

    // For tests of the whole engine. Every file of the kind is this document for as long as it lives.
    class Reader {
    public:
        explicit Reader(NumberedPages& pages, EngineKind kind = EngineKind::memo);

    private:
        ReaderReplacement m_replacement;
    };
};

// "7"; empty for a page that stands in for a broken one.
inline std::string NameOf(const MemoPage* page) { return page ? Utf16ToUtf8(page->m_Name) : "no page"; }

}  // namespace kx
