// Where Java meets the library: loading it, registering its natives, and binding the app's objects.

#include <cstdio>

#include "engine/common/code_page.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/jni/java_bitmap.h"
#include "engine/jni/natives.h"
#include "engine/jni/platform_queries.h"

namespace kx {
namespace {

constexpr jint kJniVersion = JNI_VERSION_1_6;

JavaVM* javaMachine;
int32_t (*requestHandler)(const GuiEventRecord&, Dispatcher) = VxSetGUIEvent;

// All or none: one that the class does not declare leaves it without any.
void registerNatives(JNIEnv* env) {
    std::vector<NativeMethod> natives;
    for (auto family : {BridgeNatives, LifeCycleNatives, ViewNatives}) {
        for (NativeMethod& method : family()) natives.push_back(std::move(method));
    }
    std::vector<JNINativeMethod> table;
    for (NativeMethod& method : natives) {
        table.push_back({const_cast<char*>(method.name), method.signature.data(), method.function});
    }
    JavaFrame frame(env);
    jclass type = env->FindClass("com/zephalind/kxengine/KxNative");
    if (type) env->RegisterNatives(type, table.data(), static_cast<jint>(table.size()));
    // The library loads all the same, and the app's first call says what is missing.
    env->ExceptionClear();
}

// Only a class like the phone's has this field. Without it there is nothing that could be drawn for.
bool HasCanvas(JNIEnv* env) {
    JavaFrame frame(env);
    jclass canvas = env->FindClass("android/graphics/Canvas");
    const bool found = canvas && env->GetFieldID(canvas, "mNativeCanvas", "I");
    env->ExceptionClear();
    return found;
}

// The listener is the object that it is called on. The engine converts texts by itself, without the app's
// object. A missing method is left for Java to see, and ends the binding.
void JNICALL IBeginNative(JNIEnv* env, jobject self, jobject /*codeConversion*/, jobject imageUtil) {
    if (!HasCanvas(env)) return;
    SetAppQueries(&JavaQueries());
    if (registerResultCallBack(env, self)) registerImgUtilCallBack(env, imageUtil);
}

void ISetCompBackColor(int32_t, int32_t, int32_t, int32_t, int64_t, int64_t, int32_t, int32_t, int32_t) {}
int32_t IGetShapeStyleNum() { return 0; }
std::optional<std::string> IGetCoverImage() { return {}; }

}  // namespace

JNIEnv* getJNIEnv() {
    void* env = nullptr;
    if (javaMachine) javaMachine->GetEnv(&env, kJniVersion);
    return static_cast<JNIEnv*>(env);
}

void NoteFailedNative() { NoteCaughtError("native"); }

void Post(EventCode code, AnyRecord record, Dispatcher channel) {
    requestHandler({code, std::move(record)}, channel);
}

void SetRequestHandler(int32_t (*handler)(const GuiEventRecord&, Dispatcher)) {
    requestHandler = handler ? handler : VxSetGUIEvent;
}

std::vector<NativeMethod> BridgeNatives() {
    using CodeConversion = JavaObject<"com/zephalind/kxengine/KxCodeConversion">;
    using ImageUtility = JavaObject<"com/zephalind/kxengine/KxImageUtil">;
    return {
        {"IBeginNative", MethodSignature<void, CodeConversion, ImageUtility>(),
         reinterpret_cast<void*>(IBeginNative)},
        Native<impNativeSetHeapSize>("ISetHeapSize"),
        Native<impNativeSetLocale>("ISetLocale"),
        Native<impNativeInitSystemFontMemory>("IInitSystemFont"),
        Native<impNativeClearSystemFontMemory>("IClearSystemFont"),
        // The app declares these, but nothing stands behind them.
        Native<ISetCompBackColor>("ISetCompBackColor"),
        Native<IGetShapeStyleNum>("IGetShapeStyleNum"),
        Native<IGetCoverImage>("IGetCoverImage"),
    };
}

}  // namespace kx

extern "C" JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* machine, void*) {
    void* env = nullptr;
    if (machine->GetEnv(&env, kx::kJniVersion) != JNI_OK) return JNI_ERR;
    kx::javaMachine = machine;
    kx::loadUCNVlib();
    kx::registerNatives(static_cast<JNIEnv*>(env));
    return kx::kJniVersion;
}

extern "C" JNIEXPORT void JNICALL JNI_OnUnload(JavaVM*, void*) { kx::unloadUCNVlib(); }
