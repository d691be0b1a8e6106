// What the writers of both formats take from a page. They find what the user has changed on a slide by
// comparing its frames with those that its file gives when it is read once more.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/model/slide_info.h"

namespace kx {
class CFrame;
class CPage;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// From back to front, with the pictures that the app has put behind and before the page.
std::vector<CFrame*> FramesOfPage(CWpDocument& document, const CPage& page);
// Those of a master or layout and of the one under it, as far as slides show them. Either may be null.
std::vector<CFrame*> ShownFramesOfMaster(CWpDocument& document, const CPage* page, const CPage* under);
// None for a frame that is no group.
std::vector<CFrame*> MembersOf(const CFrame& frame);
// Null for no page, and for one that shows the background of its master.
CFrame* FindBackground(const CPage* page);
// A file has one size for all slides: that of the first.
VxPoint SlideSizeOf(const CWpDocument& document);
// The user has put it there, so its shape id is that of what it was copied from.
bool IsNewFrame(const CFrame& frame);

// The frames are in no list of the document.
class SlideAsRead {
public:
    // The page comes from the document's file. Throws DamagedData for a slide that cannot be read.
    SlideAsRead(CWpDocument& document, CPage& page);
    ~SlideAsRead();

    std::vector<CFrame*> frames() const;

    std::unique_ptr<CFrame> background;  // null without one of its own
    std::unique_ptr<CFrame> notes;       // null where its notes page has no place for text
    std::optional<SlideTransition> transition;
    bool isHidden = false;

private:
    CWpDocument& m_document;
    std::vector<std::unique_ptr<CFrame>> m_frames;
    std::vector<int32_t> m_fieldIds;
};

// Copies the document's own file if it holds all of the document and is of the target's kind.
bool CopyDocumentFile(const CWpDocument& document, const std::string& target);

}  // namespace kx::ppt
