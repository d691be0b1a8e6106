// Finds text in documents that are shown as pages of objects: goes on from match to match, page by page and
// around the end, and brings each match into sight.
#pragma once

#include <cstdint>

#include "engine/api/message_queue.h"

namespace kx {

struct EngineContext;

// What a search remembers until the next one.
struct PageSearch {
    int32_t startPage = 0;  // where it began, and where it ends when nothing more is found; 0 for none
    bool backward = false;
    bool hadMatch = false;  // since it began
    bool hasWrapped = false;
};

// As SearchStatus::result has it.
enum class SearchOutcome : int32_t {
    nothing = 0,
    found = 1,
    noMore = 16,  // behind the matches of before; the next search begins anew
};

// The record of the request is a SearchEvent. Where nothing is found, and when the search is ended before
// that, the page is shown again that was shown before it.
SearchOutcome SearchPageObjects(EngineContext& context, const EngineMessage& request);

}  // namespace kx
