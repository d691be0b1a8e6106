// The natives of the app's engine class, by subject. Those in events/ convert their arguments to one request;
// if it is refused, Java gets no result. Those in queries/ call an exported function (engine/api/exports) and
// return its result.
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

// The complete table, which the library registers.
NativeTable AllNatives();

}  // namespace kx
