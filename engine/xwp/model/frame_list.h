// Frames in their drawing order, and references to frames.
//
// A CFrameList owns its frames; the first is drawn first and so lies lowest. Pages, groups and the document
// keep theirs in one. A CFrameRefList only refers to frames, such as the selected ones, wherever they are.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/model/owning_list.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;
struct FrameDrawing;
enum class FrameType : uint8_t;
enum class BoundsMode : uint8_t;
enum class CacheRelease : uint8_t;

enum class FrameClass : uint8_t {
    text = 3,  // tables too
    drawing = 4,
};

enum class TextSide : uint8_t { behind, inFront };

class CFrameList : public OwningList<CFrame, CFrameList> {
public:
    static constexpr int32_t kTop = -99999;  // z-order key of a frame that goes above all others

    explicit CFrameList(CFrame* group = nullptr);
    ~CFrameList();

    // The keys ascend; a frame goes above those with the same key. kTop leaves the frame's own key alone.
    CFrame* insertByZOrder(std::unique_ptr<CFrame> frame, int32_t key);
    // At the place that the frame's m_nOrderId has in a recorded order.
    CFrame* insertByIndexOf(std::unique_ptr<CFrame> frame, const std::vector<int32_t>& orderIds);

    // Looks into groups, too. Null for 0, which frames have until they get an id.
    CFrame* findById(int32_t id) const;
    bool hasFrameOfClass(FrameClass frameClass) const;

    // The group whose members these are; null for a list of the document or of a page.
    CFrame* getGroup() const { return m_pGroup; }
    // Attaches every frame to a page (CFrame::setPage).
    void setPageOfAll(const CWpDocument& document, CPage* page, uint8_t parts);

    void invalidateCaches(CacheRelease what);
    void releasePictureImages();

    VxRect getUnionRect() const;  // all 0 when empty
    // Grows a rectangle by the bounds of every frame. The first frame sets it.
    void getBoundsUnion(VxRect& bounds, BoundsMode mode) const;
    void offsetAll(int32_t dx, int32_t dy);

    // The floating frames of one page that are on this side of its text.
    void drawPageFrames(const FrameDrawing& drawing, const CPage& page, TextSide side);
    // All, or those on one side of the text.
    void drawAll(const FrameDrawing& drawing, std::optional<TextSide> side = {});

private:
    friend class OwningList<CFrame, CFrameList>;
    friend class CFrame;  // updates m_ById when a frame's id changes

    void onLinked(CFrame& frame);
    void onUnlinked(CFrame& frame);
    CFrameList* getTopList();  // null below a group that is in no list

    CFrame* m_pGroup;
    // Every frame of this list and of the groups in it. Members of a group are found through the top list.
    std::unordered_multimap<int32_t, CFrame*> m_ById;
};

class CFrameRefList {
public:
    // A null frame adds nothing.
    void append(CFrame* frame);
    void prepend(CFrame* frame) { insertAt(0, frame); }
    void insertAt(int32_t index, CFrame* frame);
    void remove(const CFrame* frame);
    int32_t indexOf(const CFrame* frame) const;  // -1 for none
    void clear() { m_Frames.clear(); }

    int32_t getCount() const { return static_cast<int32_t>(m_Frames.size()); }
    bool isEmpty() const { return m_Frames.empty(); }
    CFrame* getFirstFrame() const { return isEmpty() ? nullptr : m_Frames.front(); }
    CFrame* getLastFrame() const { return isEmpty() ? nullptr : m_Frames.back(); }
    auto begin() const { return m_Frames.begin(); }
    auto end() const { return m_Frames.end(); }

    bool anyWrapped() const;
    // Hides the frames while something is painted without them.
    void setVisibleAll(bool visible);
    void releaseAll();  // the frames' cached images
    // Takes every frame out of its own list and hands them over, in this order.
    std::vector<std::unique_ptr<CFrame>> unlinkAll();

private:
    std::vector<CFrame*> m_Frames;
};

}  // namespace kx
