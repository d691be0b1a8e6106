// Changes of frames as the user's commands make them: recorded for undo. Undo and redo leave the frames
// selected.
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

// A record of the frames as they are, with their members and cells. Tables must be whole (WholeFrame).
std::unique_ptr<CUndoRecord> snapshotFrames(const CFrameRefList& frames);
void recordFrames(CWpDocument& document, UndoType type, const CFrameRefList& frames);
void recordFrame(CWpDocument& document, UndoType type, CFrame& frame);
// Which frame lies above which.
void recordFrameOrder(CWpDocument& document, UndoType type, CPage& page);

// ---- After it

// Its own text, and that in which it hangs or that flows around it. Marks the document as modified.
void layOutFrame(CWpDocument& document, CFrame& frame);

// ---- Changes that record and lay out by themselves

// Above all others on a page, at no anchor.
CFrame& addFrame(CWpDocument& document, CPage& page, std::unique_ptr<CFrame> frame,
                 UndoType type = UndoType::anchoredInserted);
// The same for a fragment that is one anchor with all that belongs to it.
CFrame& addFrame(CWpDocument& document, CPage& page, TextFragment frame, UndoType type);
// With its anchor and what hangs in it.
void removeFrame(CWpDocument& document, CFrame& frame);
// Hangs it at another place, which must lie outside of it; with an invalid one, at none.
void moveAnchor(CWpDocument& document, CFrame& frame, const CLocation& place);

// The frame itself, or the one part that a divided table is joined into until its next layout.
CFrame& WholeFrame(CWpDocument& document, CFrame& frame);
// Before the text of a frame leaves the document: the caret and all other tracked places leave it.
void forgetPlacesIn(CWpDocument& document, CFrame& frame);

}  // namespace kx
