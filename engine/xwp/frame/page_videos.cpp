/*
 * Matches the video frames of a document with the entries of its pages, which hold their paths. A
 * frame finds its entry by video id, on its own page or else on another one, so entries can
 * outlive the page they were made for. Entries marked as not present only keep a path;
 * completeVideoLists turns them into present ones on the pages where their frames are.
 */
#include "engine/xwp/frame/page_videos.h"

#include <algorithm>
#include <set>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace {

bool IsVideo(const CFrame& object) { return object.m_nNoteObjType == kVideoObject && object.m_pPage; }

template <typename Visit>
void ForEachVideo(const CFrameList& frames, Visit visit) {
    for (const CFrame& frame : frames) {
        if (IsVideo(frame)) visit(frame);
        // Videos may lie within groups of any depth.
        if (const CFrameList* members = frame.getChildren()) ForEachVideo(*members, visit);
    }
}

VideoEntry* FindEntry(CPage& page, int32_t id) {
    const auto entry = std::ranges::find(page.m_VideoList, id, &VideoEntry::frameId);
    return entry == page.m_VideoList.end() ? nullptr : &*entry;
}

// Its own page comes first, because a copied page has the same video ids as its source.
VideoEntry* FindEntry(const CWpDocument& document, const CFrame& video) {
    VideoEntry* entry = FindEntry(*video.m_pPage, video.m_nVideoId);
    for (int32_t number = 1; !entry && number <= document.m_Pages.getCount(); ++number)
        entry = FindEntry(*document.m_Pages.getPage(number), video.m_nVideoId);
    return entry;
}

}  // namespace

std::vector<PageVideo> getPageVideos(const CWpDocument& document, const CPage& page) {
    std::vector<PageVideo> videos;
    std::set<int32_t> shown;
    ForEachVideo(document.m_Frames, [&](const CFrame& video) {
        // Noted for the videos of all pages, not just this one: an entry here whose frame is on
        // another page would otherwise be listed as one without a frame.
        shown.insert(video.m_nVideoId);
        const VideoEntry* entry = video.m_pPage == &page ? FindEntry(document, video) : nullptr;
        if (entry) videos.push_back({&video, entry->path});
    });
    for (const VideoEntry& entry : page.m_VideoList) {
        // A present entry without any frame is still listed, with a null frame. A hidden one is
        // not.
        if (entry.present && !shown.contains(entry.frameId)) videos.push_back({nullptr, entry.path});
    }
    return videos;
}

void hideVideo(const CWpDocument& document, const CFrame& object) {
    if (VideoEntry* entry = IsVideo(object) ? FindEntry(document, object) : nullptr) entry->present = false;
}

void keepVideoPaths(const CWpDocument& document, int32_t firstPage, int32_t lastPage) {
    // The entries go to a page outside the range: for pages 2 to 4 that is page 1, for pages 1 to
    // 3 it is page 4. If there is none, nothing is kept.
    CPage* other = document.m_Pages.getPage(firstPage > 1 ? 1 : lastPage + 1);
    for (int32_t number = firstPage; other && number <= lastPage; ++number) {
        const CPage* page = document.m_Pages.getPage(number);
        if (!page) return;
        for (const VideoEntry& entry : page->m_VideoList) {
            if (!FindEntry(*other, entry.frameId))
                other->m_VideoList.push_back({entry.frameId, entry.path, false});
        }
    }
}

void completeVideoLists(const CWpDocument& document) {
    ForEachVideo(document.m_Frames, [&](const CFrame& video) {
        const VideoEntry* entry = FindEntry(document, video);
        if (!entry) return;
        // A copy, because the entry may belong to another page, whose list is to stay unchanged.
        // If it is the page's own, this just marks it as present.
        VideoEntry shown = *entry;
        shown.present = true;
        if (VideoEntry* own = FindEntry(*video.m_pPage, video.m_nVideoId))
            *own = std::move(shown);
        else
            video.m_pPage->m_VideoList.push_back(std::move(shown));
    });
}

}  // namespace kx
