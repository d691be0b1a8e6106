#include "engine/sheet/shapes/blip_list.h"

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

EngineBitmap* bitmapOfBlip(const xlsWorkbook& workbook, int32_t pictureIndex) {
    xlsBlip* blip = workbook.getBlip(pictureIndex);
    if (!blip || !blip->loadData()) return nullptr;
    if (!blip->bitmap) {
        blip->bitmap = std::make_shared<EngineBitmap>();
        blip->bitmap->setSourceBuffer(blip->data);
    }
    return blip->bitmap.get();
}

int32_t mapBlip(xlsEditContext& context, int32_t pictureIndex) {
    if (!context.needsMapping()) return pictureIndex;
    xlsBlip* blip = context.source().workbook().getBlip(pictureIndex);
    if (!blip || !blip->loadData()) return -1;
    xlsWorkbook& target = context.target().workbook();
    for (int32_t index = 0; index < target.getBlipCount(); ++index) {
        if (target.getBlip(index)->data.data() == blip->data.data()) return index;
    }
    return target.addBlip({.kind = blip->kind, .data = blip->data});
}

}  // namespace kx::sheet
