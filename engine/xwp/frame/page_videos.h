// The videos of a note's pages. A video is an object that shows a picture of it. Its path is in the list of
// the page on which it was inserted, while the object may be on another page by now, or copied.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;

struct PageVideo {
    const CFrame* object;  // null for one that the file has without an object
    RefString path;
};

std::vector<PageVideo> getPageVideos(const CWpDocument& document, const CPage& page);

// Must be called before an object leaves the document, so that its video is not taken for one without an
// object.
void hideVideo(const CWpDocument& document, const CFrame& object);

// Must be called before pages leave the document. Their lists may have the paths of videos that are on other
// pages, or that only the history knows.
void keepVideoPaths(const CWpDocument& document, int32_t firstPage, int32_t lastPage);

// Gives the page of each video its path. Must be called before a note is saved, because its pages are read
// one by one.
void completeVideoLists(const CWpDocument& document);

}  // namespace kx
