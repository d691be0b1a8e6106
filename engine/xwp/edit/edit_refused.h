// Thrown by an edit that is not possible there, for the request that it came with: what it had done by then
// is taken back, and the user is told that nothing happened.
#pragma once

#include "engine/common/errors.h"

namespace kx {

class EditRefused : public EngineError {
public:
    explicit EditRefused(std::string reason) : EngineError(kErrorCannotWriteFile, std::move(reason)) {}
};

}  // namespace kx
