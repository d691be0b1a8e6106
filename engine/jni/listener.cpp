#include "engine/jni/listener.h"

#include <array>

namespace kx {
namespace {

jobject listener;  // a global reference
std::array<jmethodID, std::size(gListenerCallBacks)> methods;
NativeScope* innermost;

}  // namespace

bool registerResultCallBack(JNIEnv* env, jobject object) {
    if (listener) env->DeleteGlobalRef(listener);
    methods = {};
    listener = env->NewGlobalRef(object);

    JavaFrame frame(env);
    jclass type = env->GetObjectClass(object);
    for (size_t i = 0; i < methods.size(); ++i) {
        methods[i] = env->GetMethodID(type, gListenerCallBacks[i].name, gListenerCallBacks[i].signature);
        if (!methods[i]) return false;
    }
    return true;
}

jvalue CallListenerMethod(JNIEnv* env, size_t method, const jvalue* arguments) {
    jvalue result = {};
    // Converting an argument may have thrown an OutOfMemoryError.
    if (NativeScope::keepException(env) || !methods[method]) return result;
    switch (std::string_view(gListenerCallBacks[method].signature).back()) {
        case 'V':
            env->CallVoidMethodA(listener, methods[method], arguments);
            break;
        case 'Z':
            result.z = env->CallBooleanMethodA(listener, methods[method], arguments);
            break;
        default:
            result.l = env->CallObjectMethodA(listener, methods[method], arguments);
    }
    return NativeScope::keepException(env) ? jvalue() : result;
}

NativeScope::NativeScope(JNIEnv* env) : m_env(env), m_outer(std::exchange(innermost, this)) {}

NativeScope::~NativeScope() {
    innermost = m_outer;
    if (!m_thrown) return;
    if (!m_env->ExceptionCheck()) m_env->Throw(m_thrown);
    m_env->DeleteGlobalRef(m_thrown);
}

bool NativeScope::keepException(JNIEnv* env) {
    jthrowable thrown = env->ExceptionOccurred();
    if (!thrown) return false;
    env->ExceptionClear();
    if (innermost && !innermost->m_thrown) {
        innermost->m_thrown = static_cast<jthrowable>(env->NewGlobalRef(thrown));
    }
    env->DeleteLocalRef(thrown);
    return true;
}

}  // namespace kx
