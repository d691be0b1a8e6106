// The natives of the app's engine class are rows of one table. A row is a name and an ordinary C++ function
// with ordinary types:
//
//     natives.add("IRotateFrame", [](int32_t angle) { Post(EventCode::rotateObject, NumberEvent{angle}); });
//     natives.add<VxGetSheetCount>("IGetSheetCount");
//
// The table works out the JNI signature from the types (java_value.h), converts the arguments and the result,
// and is the outermost scope of the call, for nothing may be thrown through Java. A native that fails answers
// 0 or null. Each row needs its declaration in host/com/zephalind/kxengine/KxNative.java.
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

class NativeTable {
public:
    // A lambda that captures nothing.
    template <typename Function>
    void add(const char* name, Function) {
        addAs<Function>(name, +Function());
    }
    template <auto function>
    void add(const char* name) {
        addAs<Pointer<function>>(name, function);
    }
    // A function that takes JNI's own arguments.
    void add(NativeMethod method) { m_rows.push_back(std::move(method)); }

    const std::vector<NativeMethod>& rows() const { return m_rows; }

private:
    // A type that stands for one function, as a lambda's does.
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

    // Shared by all natives of one signature.
    template <typename Result, typename... Arguments>
    [[gnu::noinline]] static JniTypeOf<Result> run(JNIEnv* env, Result (*function)(Arguments...),
                                                   JniTypeOf<Arguments>... arguments) {
        NativeScope scope(env);
        try {
            const auto call = [&] {
                return function(JavaValue<std::remove_cvref_t<Arguments>>::fromJava(env, arguments)...);
            };
            if constexpr (std::is_void_v<Result>) {
                return call();
            } else {
                return JavaValue<Result>::toJava(env, call());
            }
        } catch (...) {
            noteFailure();
            return JniTypeOf<Result>();
        }
    }

    // Logs the error that is being handled; the app learns only that there is no answer.
    static void noteFailure();

    std::vector<NativeMethod> m_rows;
};

}  // namespace kx
