// Any bytes as a picture whose format has to be found first, packed ones among them.
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    kx::SetEngineHeapLimit(1 << 20);
    kx::EngineBitmap bitmap;
    bitmap.decodeMemory({data, size}, {});
    return 0;
}
