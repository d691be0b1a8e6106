// Takes single methods away from the conversation of app and engine, so that tests can tell whether anybody would
// notice.

#include <jni.h>

namespace kx {
namespace {

jlong JNICALL DoNothing() { return 0; }

const JNINativeInterface_* functions;  // the machine's own
jmethodID silent;

void JNICALL CallVoid(JNIEnv* env, jobject object, jmethodID method, const jvalue* arguments) {
    if (method != silent) functions->CallVoidMethodA(env, object, method, arguments);
}
jboolean JNICALL CallBoolean(JNIEnv* env, jobject object, jmethodID method, const jvalue* arguments) {
    return method != silent && functions->CallBooleanMethodA(env, object, method, arguments);
}
jobject JNICALL CallObject(JNIEnv* env, jobject object, jmethodID method, const jvalue* arguments) {
    return method == silent ? nullptr : functions->CallObjectMethodA(env, object, method, arguments);
}

}  // namespace

extern "C" {

JNIEXPORT void Java_host_Inspector_silenceNative(JNIEnv* env, jclass, jclass owner, jstring name,
                                                 jstring signature) {
    const char* nameText = env->GetStringUTFChars(name, nullptr);
    const char* signatureText = env->GetStringUTFChars(signature, nullptr);
    const JNINativeMethod row = {const_cast<char*>(nameText), const_cast<char*>(signatureText),
                                 reinterpret_cast<void*>(DoNothing)};
    env->RegisterNatives(owner, &row, 1);
    env->ReleaseStringUTFChars(name, nameText);
    env->ReleaseStringUTFChars(signature, signatureText);
}

// The engine calls its listener by these three functions of the thread's environment.
JNIEXPORT void Java_host_Inspector_silenceAnswer(JNIEnv* env, jclass, jobject method) {
    static JNINativeInterface_ filtered;
    silent = env->FromReflectedMethod(method);
    functions = env->functions;
    filtered = *functions;
    filtered.CallVoidMethodA = CallVoid;
    filtered.CallBooleanMethodA = CallBoolean;
    filtered.CallObjectMethodA = CallObject;
    env->functions = &filtered;
}
}

}  // namespace kx
