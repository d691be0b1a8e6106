// Finds text in documents that are shown as pages of objects: steps from match to match, page by page and
// wrapping around the end, and scrolls each match into view.
//
// Searching a page does not show it: the view changes only when there is a match.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

#include "engine/api/protocol/results.h"
#include "engine/api/state/message_queue.h"

namespace kx {

struct EngineContext;

// The state of a search between two steps.
struct PageSearch {
    std::string text;
    bool matchCase = false;
    bool wholeWord = false;

    bool hadMatch = false;    // since the search began
    bool hasWrapped = false;  // it has searched all pages since the last match
};

// A page can be laid out anew during a search. The first of these tells how much of its text stands before
// the match, which is the same in any layout; nothing without a match. The second marks that match again, and
// the search goes on from it.
std::optional<size_t> TextBeforeMatch(EngineContext& context);
void MarkMatchAgain(EngineContext& context, size_t textBefore);

// The record of the request is a SearchEvent. The app is notified of each page that is searched.
SearchOutcome SearchPageObjects(EngineContext& context, const EngineMessage& request);

}  // namespace kx
