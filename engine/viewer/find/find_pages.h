// Finds text in documents that are shown as pages of objects: goes on from match to match, page by page and
// around the end, and brings each match into sight.
//
// Pages are searched by themselves. Until there is a match the view stays as it is, however the search ends.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/results.h"
#include "engine/api/state/message_queue.h"

namespace kx {

struct EngineContext;

// What a search remembers until the next one.
struct PageSearch {
    std::string text;
    bool matchCase = false;
    bool wholeWord = false;

    bool hadMatch = false;    // since it began
    bool hasWrapped = false;  // it has been around all pages since the last match
};

// The record of the request is a SearchEvent. The app hears of each page that is searched.
SearchOutcome SearchPageObjects(EngineContext& context, const EngineMessage& request);

}  // namespace kx
