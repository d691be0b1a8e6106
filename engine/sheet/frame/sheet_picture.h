// The picture that the open spreadsheet keeps of what it shows.
#pragma once

namespace kx {

class EngineBitmap;
struct EngineContext;

// As it was drawn last, for the zoom of that time. Null when there is none.
const EngineBitmap* GetSheetPicture(const EngineContext& context);

}  // namespace kx
