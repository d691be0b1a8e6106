// What becomes of a request of the app.
#pragma once

#include <cstdint>

#include "engine/api/protocol/gui_event_record.h"

namespace kx {

// The outcome of a request: the return value for the app, and whether a message was queued.
struct RequestOutcome {
    int32_t answer = kRequestTaken;
    bool posted = false;

    // For a request that only queues a message.
    static RequestOutcome ofPost(int32_t answer) { return {answer, answer == kRequestTaken}; }
};

}  // namespace kx
