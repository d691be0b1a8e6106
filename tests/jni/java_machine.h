// The Java machine that the tests of this folder run in, under the checks of -Xcheck:jni. It is started once.
#pragma once

#include <string>

#include "engine/jni/listener.h"

namespace kx {

class JavaMachine {
public:
    static JNIEnv* env();
    // What the machine's checks have complained about since the last call.
    static std::string takeWarnings();
};

// What the method throws stays pending.
template <typename Result = void, typename... Arguments>
Result CallJava(jobject object, const char* name, const Arguments&... arguments) {
    JNIEnv* env = JavaMachine::env();
    JavaFrame frame(env);
    jmethodID method =
        env->GetMethodID(env->GetObjectClass(object), name, MethodSignature<Result, Arguments...>().c_str());
    const jvalue values[] = {JniArgument(JavaValue<Arguments>::toJava(env, arguments))..., jvalue()};
    if constexpr (std::is_void_v<Result>) {
        env->CallVoidMethodA(object, method, values);
        env->ExceptionCheck();
    } else {
        jobject result = env->CallObjectMethodA(object, method, values);
        env->ExceptionCheck();
        if constexpr (std::is_same_v<JniTypeOf<Result>, jobject>) result = frame.leaveWith(result);
        return JavaValue<Result>::fromJava(env, static_cast<JniTypeOf<Result>>(result));
    }
}

}  // namespace kx
