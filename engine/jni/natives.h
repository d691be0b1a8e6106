// The natives of the app's engine class, by family. Those in events/ turn their arguments into one request:
// Java notices a refused one only by the absence of an answer. Those in queries/ call an exported function
// (engine/api/exports) and answer at once.
#pragma once

#include "engine/jni/native_table.h"

namespace kx {

void AddLifeCycleNatives(NativeTable& natives);
void AddViewNatives(NativeTable& natives);
void AddPreloadNatives(NativeTable& natives);
void AddEditingNatives(NativeTable& natives);
void AddObjectNatives(NativeTable& natives);
void AddImageNatives(NativeTable& natives);
void AddNoteNatives(NativeTable& natives);
void AddSheetNatives(NativeTable& natives);

void AddViewQueries(NativeTable& natives);
void AddTextQueries(NativeTable& natives);
void AddObjectQueries(NativeTable& natives);
void AddNoteQueries(NativeTable& natives);
void AddNoteFileQueries(NativeTable& natives);
void AddSheetQueries(NativeTable& natives);
void AddReadingMarkQueries(NativeTable& natives);

// All of them, as the library registers them.
NativeTable AllNatives();

}  // namespace kx
