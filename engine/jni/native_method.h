// The natives are ordinary C++ functions with ordinary types:
//
//     void IMovePage(int32_t direction, int32_t page) { ... }
//     ... Native<IMovePage>("IMovePage")
//
// Native wraps one for Java: it converts the arguments and the result, works out the JNI signature, and is
// the outermost scope of the call, for nothing may be thrown through Java. A native that fails answers 0 or
// null.
#pragma once

#include <string>
#include <vector>

#include "engine/jni/listener.h"

namespace kx {

struct NativeMethod {
    const char* name;
    std::string signature;
    void* function;
};

// Tells developers of the error that is being handled; the app learns only that there is no answer.
void NoteFailedNative();

template <auto function>
struct NativeWrapper;

template <typename Result, typename... Arguments, Result (*function)(Arguments...)>
struct NativeWrapper<function> {
    static JniTypeOf<Result> JNICALL call(JNIEnv* env, jobject, JniTypeOf<Arguments>... arguments) {
        NativeScope scope(env);
        try {
            if constexpr (std::is_void_v<Result>) {
                function(JavaValue<std::remove_cvref_t<Arguments>>::fromJava(env, arguments)...);
                return;
            } else {
                return JavaValue<Result>::toJava(
                    env, function(JavaValue<std::remove_cvref_t<Arguments>>::fromJava(env, arguments)...));
            }
        } catch (...) {
            NoteFailedNative();
            return JniTypeOf<Result>();
        }
    }
    static constexpr std::string signature() { return MethodSignature<Result, Arguments...>(); }
};

template <auto function>
NativeMethod Native(const char* name) {
    using Wrapper = NativeWrapper<function>;
    return {name, Wrapper::signature(), reinterpret_cast<void*>(Wrapper::call)};
}

}  // namespace kx
