// The history of a document's edits.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;

class CUndoManager {
public:
    // False while a document is imported or a step is undone: then nothing is recorded.
    bool isRecording() const;
    // Text that now stands in the line. Typing goes into one record.
    void recordInsert(CFrame* frame, CLine& line, int32_t index, int32_t count);
    // Takes the text out of the line and keeps it. False when it can't; then the text is still there.
    bool recordDeletion(CFrame* frame, CLine& line, int32_t index, int32_t count);
    // How the characters and paragraphs of these lines look, before that changes.
    void recordFormats(CLine& first, CLine& last);
    // While this is on, all edits are undone in one step. Answers whether it was on before.
    bool setGrouping(bool on);
    // With notify, the app hears that nothing can be undone any more.
    void clear(bool notify);
};

}  // namespace kx
