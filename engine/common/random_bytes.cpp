/*
 * Fills the buffer with one getrandom call; a short count throws just as an error does.
 */
#include "engine/common/random_bytes.h"

#include <sys/random.h>

#include "engine/common/errors.h"

namespace kx {

void FillAtRandom(std::span<uint8_t> bytes) {
    if (getrandom(bytes.data(), bytes.size(), 0) != std::ssize(bytes))
        throw EngineError(kErrorCannotWriteFile, "no random numbers");
}

}  // namespace kx
