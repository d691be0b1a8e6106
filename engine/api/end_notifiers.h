// A save or a print can be ended at any point, by an error or by a newer request. The app must hear of it all
// the same: a notifier hooks onto the running task and speaks up when the task ends without having taken it
// away.
//
//     AttachSaveProgress(request);
//     ... write, which may throw ...
//     ClearSaveProgress();
//     ... tell the app that it is done ...
#pragma once

#include <cstdint>

#include "engine/api/message_queue.h"
#include "engine/common/task.h"

namespace kx {

constexpr int32_t kSaveEnded = 48;  // told of a save that did not come to its end

class SaveProgress : public TaskAttachment {
public:
    explicit SaveProgress(EngineMessage request) : m_request(std::move(request)) {}
    void finish() override;

private:
    EngineMessage m_request;
};

// Puts the screen back as it was before the pages were printed.
class PrintProgress : public TaskAttachment {
public:
    explicit PrintProgress(EngineMessage request);
    void finish() override;

private:
    EngineMessage m_request;
    int32_t m_screenWidth;
    int32_t m_screenHeight;
    int32_t m_dpi;
};

void AttachSaveProgress(const EngineMessage& request);
void AttachPrintProgress(const EngineMessage& request);
// Takes away either.
void ClearSaveProgress();

}  // namespace kx
