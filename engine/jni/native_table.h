// The table of the natives of the app's engine class. A row is a name and a C++ function with ordinary types:
//
//     natives.add("IRotateFrame", [](int32_t angle) { Post(EventCode::rotateObject, NumberEvent{angle}); });
//     natives.add<VxGetSheetCount>("IGetSheetCount");
//
// The table derives the JNI signature from the types (java_value.h), converts the arguments and the result,
// and catches all exceptions, because none may be thrown through Java. A native that fails returns 0 or null.
// One that returns and fills nothing may change the document: while the app answers a question, it waits.
// Each row needs a declaration in host/com/zephalind/kxengine/KxNative.java.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/jni/listener.h"

namespace kx {

struct NativeMethod {
    const char* name;
    std::string signature;
    void* function;
};

class NativeTable {
public:
    // For a lambda without captures.
    template <typename Function>
    void add(const char* name, Function) {
        addAs<Function>(name, +Function());
    }
    template <auto function>
    void add(const char* name) {
        addAs<Pointer<function>>(name, function);
    }
    // For a function with JNI types.
    void add(NativeMethod method) { m_rows.push_back(std::move(method)); }

    const std::vector<NativeMethod>& rows() const { return m_rows; }

private:
    // A unique type for a function, like that of a lambda.
    template <auto function>
    struct Pointer {
        auto operator+() const { return function; }
    };

    template <typename Function, typename Result, typename... Arguments>
    void addAs(const char* name, Result (*)(Arguments...)) {
        add({name, MethodSignature<Result, Arguments...>(),
             reinterpret_cast<void*>(&enter<Function, Result, Arguments...>)});
    }

    template <typename Function, typename Result, typename... Arguments>
    static JniTypeOf<Result> JNICALL enter(JNIEnv* env, jobject, JniTypeOf<Arguments>... arguments) {
        return run<Result, Arguments...>(env, +Function(), arguments...);
    }

    // One instance for all natives with the same signature, which reduces the code size.
    template <typename Result, typename... Arguments>
    [[gnu::noinline]] static JniTypeOf<Result> run(JNIEnv* env, Result (*function)(Arguments...),
                                                   JniTypeOf<Arguments>... arguments) {
        constexpr bool canWait =
            std::is_void_v<Result> && !(kRefersToJava<std::remove_cvref_t<Arguments>> || ...);
        NativeScope scope(env);
        try {
            const auto call = [function, ... values = JavaValue<std::remove_cvref_t<Arguments>>::fromJava(
                                             env, arguments)] { return function(values...); };
            if constexpr (canWait) {
                return IsAppAnswering() ? callLater(call) : call();
            } else if constexpr (std::is_void_v<Result>) {
                return call();
            } else {
                return JavaValue<Result>::toJava(env, call());
            }
        } catch (...) {
            noteFailure();
            return JniTypeOf<Result>();
        }
    }

    static void callLater(std::function<void()> call);
    // Logs the current exception; the app only gets the default result.
    static void noteFailure();

    std::vector<NativeMethod> m_rows;
};

}  // namespace kx
