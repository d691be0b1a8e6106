// Thrown before an edit that is not possible there has changed anything: the user is told that nothing happened.
#pragma once

#include "engine/common/errors.h"

namespace kx {

class EditRefused : public EngineError {
public:
    explicit EditRefused(std::string reason) : EngineError(kErrorCannotWriteFile, std::move(reason)) {}
};

}  // namespace kx
