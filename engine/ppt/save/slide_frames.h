// Functions for the writers of both formats. They detect changes of a slide by reading it again from its
// file, and comparing the frames.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/ppt/edit/frames.h"
#include "engine/xwp/model/slide_info.h"

namespace kx {
class CFrame;
class CPage;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// From back to front, including the pictures that the app has placed behind and in front of the page.
std::vector<CFrame*> FramesOfPage(CWpDocument& document, const CPage& page);
// The visible frames of a master or layout, and of the master `under` it. Either may be null.
std::vector<CFrame*> ShownFramesOfMaster(CWpDocument& document, const CPage* page, const CPage* under);
// Empty for a frame that is not a group.
std::vector<CFrame*> MembersOf(const CFrame& frame);
// Null for null, and for a page with the background of its master.
CFrame* FindBackground(const CPage* page);
// The slide size of a file is that of the first slide.
VxPoint SlideSizeOf(const CWpDocument& document);
// Whether it was added or pasted by the user. Its shape id is then that of the original.
bool IsNewFrame(const CFrame& frame);

// The frames of a slide, read again from its file. They are not in a list of the document.
class SlideAsRead {
public:
    // The page must be from the document's file. Throws DamagedData for a slide that cannot be read.
    SlideAsRead(CWpDocument& document, CPage& page);
    ~SlideAsRead();

    std::vector<CFrame*> frames() const;

    std::unique_ptr<CFrame> background;  // null if it has none of its own
    std::unique_ptr<CFrame> notes;       // null if its notes page has no text placeholder
    std::optional<SlideTransition> transition;
    bool isHidden = false;
    TextsAsRead texts;  // of these frames

private:
    CWpDocument& m_document;
    std::vector<std::unique_ptr<CFrame>> m_frames;
    std::vector<int32_t> m_fieldIds;
};

// Copies the document's file if the document has not changed, and the target has the same format.
bool CopyDocumentFile(const CWpDocument& document, const std::string& target);

}  // namespace kx::ppt
