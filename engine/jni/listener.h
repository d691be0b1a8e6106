// Calls the methods of the app's listener, the Java object that receives the engine's results. Calls are
// ignored until it is registered.
//
//     CallListener<"OnPageMove">(page, pageCount, status);
//     auto text = CallListener<"OnGetResStringID", std::u16string>(id);
//
// The name and the types are checked at compile time. Everything must be called on the main task. An
// exception thrown by a listener method is rethrown to the Java caller of the running native when that
// returns; the engine continues. What the app requests in a method that returns something waits until it has
// returned, because the caller goes on with what it had: the pixels for the bitmap that it asked for.
#pragma once

#include "engine/common/platform_java.h"
#include "engine/jni/java_value.h"
#include "engine/jni/listener_methods.h"

namespace kx {

// Looks up all methods. If the listener lacks one, stops there and returns false with a pending Java
// exception; the methods found before can be called.
bool registerResultCallBack(JNIEnv* env, jobject listener);

// The scope of a native: at its end, rethrows exceptions of listener methods to Java.
class NativeScope {
public:
    explicit NativeScope(JNIEnv* env);
    ~NativeScope();
    NativeScope(const NativeScope&) = delete;
    NativeScope& operator=(const NativeScope&) = delete;

    // Clears a pending exception, and stores the first one for the end of the running native. Returns true if
    // there was one.
    static bool keepException(JNIEnv* env);

private:
    JNIEnv* m_env;
    NativeScope* m_outer;
    jthrowable m_thrown = nullptr;
};

// ---- Implementation of CallListener

constexpr size_t FindListenerMethod(std::string_view name) {
    size_t index = 0;
    while (index < std::size(gListenerCallBacks) && gListenerCallBacks[index].name != name) ++index;
    return index;
}

// Returns zero if no method was called, or if it threw. Objects are local references.
jvalue CallListenerMethod(JNIEnv* env, size_t method, const jvalue* arguments);

inline jvalue JniArgument(jint value) { return {.i = value}; }
inline jvalue JniArgument(jlong value) { return {.j = value}; }
inline jvalue JniArgument(jfloat value) { return {.f = value}; }
inline jvalue JniArgument(jboolean value) { return {.z = value}; }
inline jvalue JniArgument(jobject value) { return {.l = value}; }

template <FixedText name, typename Result = void, typename... Arguments>
Result CallListener(const Arguments&... arguments) {
    constexpr size_t method = FindListenerMethod(name.view());
    static_assert(method < std::size(gListenerCallBacks), "the listener has no method of this name");
#ifndef __clang__  // clang 14, which builds the fuzz targets, does not support constexpr strings
    static_assert(MethodSignature<Result, Arguments...>() == gListenerCallBacks[method].signature);
#endif

    JNIEnv* env = getJNIEnv();
    if (!env) return Result();
    JavaFrame frame(env);
    const jvalue values[] = {JniArgument(JavaValue<Arguments>::toJava(env, arguments))..., jvalue()};
    std::optional<AppQuestion> question;
    if constexpr (!std::is_void_v<Result>) question.emplace();
    [[maybe_unused]] const jvalue result = CallListenerMethod(env, method, values);
    if constexpr (std::is_same_v<Result, bool>) {
        return result.z;
    } else if constexpr (std::is_same_v<JniTypeOf<Result>, jobject>) {
        return Result{frame.leaveWith(result.l)};
    } else if constexpr (!std::is_void_v<Result>) {
        return JavaValue<Result>::fromJava(env, static_cast<JniTypeOf<Result>>(result.l));
    }
}

}  // namespace kx
