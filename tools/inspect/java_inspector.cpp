// The natives of host.Inspector.

#include <jni.h>

#include <algorithm>
#include <set>

#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

// Gathers what is reported while it is the watcher. The set holds a repeated defect once and sorts
// them, so the list does not depend on their order; of errors, only the latest is kept.
struct Collector : ErrorWatcher {
    void onDefect(const std::string& what) override { defects.insert(what); }
    void onError(const EngineError& error) override {
        reason = error.what();
        isUnsupported = dynamic_cast<const UnsupportedFile*>(&error) != nullptr;
    }

    std::set<std::string> defects;
    std::string reason;
    bool isUnsupported = false;
};

Collector collector;
// Start and stop go in pairs: this is the watcher that start replaced and that stop puts back.
ErrorWatcher* watcherBefore;

// Reasons may quote the file, and JNI takes only well-formed text.
jstring AsciiString(JNIEnv* env, std::string text) {
    std::ranges::replace_if(
        text, [](char c) { return c > '~'; }, '?');
    return env->NewStringUTF(text.c_str());
}

// Hands over bytes because JNI's own strings use a modified UTF-8, which differs for characters
// beyond U+FFFF. Without an open document the array is empty.
jbyteArray Inspect(JNIEnv* env, std::string (*inspect)(EngineContext&)) {
    const std::string text =
        Answer(std::string(), [&] { return HasOpenDocument() ? inspect(*GetEngineContext()) : ""; });
    const auto size = static_cast<jsize>(text.size());
    jbyteArray bytes = env->NewByteArray(size);
    // A null array means that Java has an exception pending, which it throws once this returns.
    if (bytes) env->SetByteArrayRegion(bytes, 0, size, reinterpret_cast<const jbyte*>(text.data()));
    return bytes;
}

}  // namespace

extern "C" {

JNIEXPORT void Java_host_Inspector_startWatching(JNIEnv*, jclass) {
    // Clears the results of the watching before. They stay readable after a stop, until the next
    // start.
    collector = {};
    watcherBefore = SetErrorWatcher(&collector);
}

JNIEXPORT jstring Java_host_Inspector_stopWatching(JNIEnv* env, jclass) {
    SetErrorWatcher(watcherBefore);
    std::string lines;
    // Puts line breaks only between defects, so no defects give an empty string.
    for (const std::string& defect : collector.defects) lines += (lines.empty() ? "" : "\n") + defect;
    return AsciiString(env, lines);
}

JNIEXPORT jstring Java_host_Inspector_lastReason(JNIEnv* env, jclass) {
    return AsciiString(env, collector.reason);
}
JNIEXPORT jboolean Java_host_Inspector_wasUnsupported(JNIEnv*, jclass) { return collector.isUnsupported; }
JNIEXPORT jbyteArray Java_host_Inspector_text(JNIEnv* env, jclass) { return Inspect(env, DocumentText); }
JNIEXPORT jbyteArray Java_host_Inspector_dump(JNIEnv* env, jclass) { return Inspect(env, DocumentDump); }

// Without one of its own, Java would find that of the engine through this library and run it a second time.
JNIEXPORT jint JNI_OnLoad(JavaVM*, void*) { return JNI_VERSION_1_6; }
JNIEXPORT void JNI_OnUnload(JavaVM*, void*) {}
}

}  // namespace kx
