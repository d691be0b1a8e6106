// Changes of frames by the user's commands, with undo records. Undo and redo select the frames.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/model/location.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

class CFrame;
class CFrameRefList;
class CPage;
class CWpDocument;

// ---- Before a change

// A record with copies of the frames, their members and cells. Tables must be joined (WholeFrame).
std::unique_ptr<CUndoRecord> snapshotFrames(const CWpDocument& document, const CFrameRefList& frames);
void recordFrames(CWpDocument& document, UndoType type, const CFrameRefList& frames);
void recordFrame(CWpDocument& document, UndoType type, CFrame& frame);
// Records the z-order of the frames.
void recordFrameOrder(CWpDocument& document, UndoType type, CPage& page);

// ---- After it

// Lays out its own text, and the text with its anchor or that flows around it. Marks the document as
// modified.
void layOutFrame(CWpDocument& document, CFrame& frame);

// ---- Changes that record and lay out by themselves

// Adds a frame above all others on a page, with an anchor at a place in the text if there is one.
CFrame& addFrame(CWpDocument& document, CPage& page, std::unique_ptr<CFrame> frame,
                 UndoType type = UndoType::anchoredInserted, const CLocation& anchor = {});
// The same for a fragment that consists of one anchor with its objects.
CFrame& addFrame(CWpDocument& document, CPage& page, TextFragment frame, UndoType type,
                 const CLocation& anchor = {});
// Removes a frame with its anchor and the frames anchored in it.
void removeFrame(CWpDocument& document, CFrame& frame);
// Moves its anchor to another place, which must not be within the frame. An invalid place removes the anchor.
void moveAnchor(CWpDocument& document, CFrame& frame, const CLocation& place);

// The frame itself; the parts of a divided table are joined until the next layout.
CFrame& WholeFrame(CWpDocument& document, CFrame& frame);
// To be called before the text of a frame is removed from the document: moves the caret and all other tracked
// places out of it.
void forgetPlacesIn(CWpDocument& document, CFrame& frame);

}  // namespace kx
