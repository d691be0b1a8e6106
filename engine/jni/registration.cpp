// The interface between Java and the library: loading, registration of the natives, and of the app's objects.

#include "engine/api/loop/gui_event.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/common/text/code_page.h"
#include "engine/jni/java_bitmap.h"
#include "engine/jni/natives.h"
#include "engine/jni/platform_queries.h"
#include "engine/jni/result_dispatch.h"

namespace kx {
namespace {

constexpr jint gJniVersion = JNI_VERSION_1_6;

JavaVM* g_jvm;

// Registers all natives or none: if the class lacks a declaration, JNI registers none.
void registerNatives(JNIEnv* env) {
    const NativeTable natives = AllNatives();
    std::vector<JNINativeMethod> table;
    for (const NativeMethod& row : natives.rows()) {
        table.push_back(
            {const_cast<char*>(row.name), const_cast<char*>(row.signature.c_str()), row.function});
    }
    JavaFrame frame(env);
    jclass type = env->FindClass("com/zephalind/kxengine/KxNative");
    if (type) env->RegisterNatives(type, table.data(), static_cast<jint>(table.size()));
    // The library is loaded anyway, and the app's first call reports the missing native.
    env->ExceptionClear();
}

// Registers the object itself as the listener. If a method is missing, registration stops, and the app gets
// the Java exception that names it.
void JNICALL IBeginNative(JNIEnv* env, jobject self, jobject codeConversion, jobject imageUtil) {
    SetAppQueries(&JavaQueries());
    if (registerResultCallBack(env, self) && registerConversionCallBack(env, codeConversion))
        registerImgUtilCallBack(env, imageUtil);
}

void AddBridgeNatives(NativeTable& natives) {
    using CodeConversion = JavaObject<"com/zephalind/kxengine/KxCodeConversion">;
    using ImageUtility = JavaObject<"com/zephalind/kxengine/KxImageUtil">;
    natives.add({"IBeginNative", MethodSignature<void, CodeConversion, ImageUtility>(),
                 reinterpret_cast<void*>(IBeginNative)});
    natives.add<impNativeSetHeapSize>("ISetHeapSize");
    natives.add<impNativeSetLocale>("ISetLocale");
    natives.add<impNativeInitSystemFontMemory>("IInitSystemFont");
    natives.add<impNativeClearSystemFontMemory>("IClearSystemFont");
    // The app declares these, but they do nothing.
    natives.add("ISetCompBackColor",
                [](int32_t, int32_t, int32_t, int32_t, int64_t, int64_t, int32_t, int32_t, int32_t) {});
    natives.add("IGetShapeStyleNum", [] { return 0; });
    natives.add("IGetCoverImage", [] { return std::optional<std::string>(); });
}

}  // namespace

JNIEnv* getJNIEnv() {
    void* env = nullptr;
    if (g_jvm) g_jvm->GetEnv(&env, gJniVersion);
    return static_cast<JNIEnv*>(env);
}

void NativeTable::callLater(std::function<void()> call) {
    const auto guarded = [call = std::move(call)] {
        try {
            call();
        } catch (...) {
            noteFailure();
        }
    };
    DoOnceAnswered(guarded, BEventProcess);
}
void NativeTable::noteFailure() { NoteCaughtError("native"); }

NativeTable AllNatives() {
    NativeTable natives;
    for (auto addFamily :
         {AddBridgeNatives, AddLifeCycleNatives, AddViewNatives, AddPreloadNatives, AddEditingNatives,
          AddObjectNatives, AddImageNatives, AddNoteNatives, AddSheetNatives, AddViewQueries, AddTextQueries,
          AddObjectQueries, AddNoteQueries, AddNoteFileQueries, AddSheetQueries, AddReadingMarkQueries}) {
        addFamily(natives);
    }
    return natives;
}

}  // namespace kx

extern "C" JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* machine, void*) {
    void* env = nullptr;
    if (machine->GetEnv(&env, kx::gJniVersion) != JNI_OK) return JNI_ERR;
    kx::g_jvm = machine;
    kx::loadUCNVlib();
    kx::registerNatives(static_cast<JNIEnv*>(env));
    return kx::gJniVersion;
}

extern "C" JNIEXPORT void JNICALL JNI_OnUnload(JavaVM*, void*) { kx::unloadUCNVlib(); }
