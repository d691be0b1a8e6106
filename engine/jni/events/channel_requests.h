// Natives that exist for several channels.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/events_view.h"
#include "engine/jni/events/post.h"

namespace kx {

// The channel is a template argument, so each instance is a native of its own and Java passes no
// channel.
template <Dispatcher channel>
void Finalise() {
    Post(EventCode::finalise, FinaliseEvent{.closeFirst = true}, channel);
}

// Only 1 suspends; any other number resumes.
template <Dispatcher channel>
void Suspend(int32_t suspend) {
    Post(suspend == 1 ? EventCode::suspend : EventCode::resume, {}, channel);
}

template <Dispatcher channel>
void OpenWithPassword(const std::string& path, const std::string& password) {
    Post(EventCode::openWithPassword, OpenWithPasswordEvent{.path = path, .password = password}, channel);
}

// An empty list means all pages.
template <Dispatcher channel>
void ExportPages(const std::string& path, int32_t count, std::vector<int32_t> pages) {
    // The count arrives separately from the list, so it's checked against the real length. A plain
    // resize to a larger count would append pages numbered 0.
    pages.resize(CountWithin(count, pages.size()));
    Post(EventCode::save, SaveEvent{.path = path, .pages = std::move(pages)}, channel);
}

template <Dispatcher channel>
void MovePage(int32_t direction, int32_t page) {
    using enum EventCode;
    // Directions 0 to 5 pick a step, for example 3 the next page, and then the page is ignored.
    // Any other direction goes to the given page.
    const auto step =
        Select(direction, {firstPage, previousPage, endOfPreviousPage, nextPage, startOfNextPage, lastPage});
    if (step) return Post(step, {}, channel);
    Post(goToPage, NumberEvent{page}, channel);
}

template <Dispatcher channel, ThumbnailKind kind>
void GetPageThumbnail(int32_t page, int32_t width, int32_t height, int32_t option) {
    Post(EventCode::pageThumbnail,
         PageThumbnailEvent{.page = page, .width = width, .height = height, .option = option, .kind = kind},
         channel);
}

// Java passes these as numbers, so their order is fixed. Searches compare only with backward,
// which makes unset the same as forward.
enum class SearchDirection : int32_t { unset, backward, forward };

// The flags are fixed for each instance; keepZoom adds its bit to them on each call.
template <Dispatcher channel, uint32_t flags = 0>
void StartSearch(const std::string& text, Flag wholeWord, Flag matchCase, SearchDirection direction,
                 Flag keepZoom) {
    Post(EventCode::search,
         SearchEvent{.text = text,
                     .matchCase = matchCase,
                     .wholeWord = wholeWord,
                     .backward = direction == SearchDirection::backward,
                     .flags = flags | (keepZoom ? SearchEvent::kKeepZoom : 0)},
         channel);
}

template <Dispatcher channel>
void SearchObjects(const std::string& text, int32_t type, SearchObjectsEvent::Mode mode) {
    Post(EventCode::searchObjects, SearchObjectsEvent{.text = text, .type = type, .mode = mode}, channel);
}

}  // namespace kx
