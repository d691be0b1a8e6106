#pragma once

#include <cstdint>

#include "engine/api/protocol/gui_event_record.h"

namespace kx {

// What has become of a request: the answer to the app, and whether a message now waits in the queue.
struct RequestOutcome {
    int32_t answer = kRequestTaken;
    bool posted = false;

    // Of a request whose whole work is to queue something.
    static RequestOutcome ofPost(int32_t answer) { return {answer, answer == kRequestTaken}; }
};

}  // namespace kx
