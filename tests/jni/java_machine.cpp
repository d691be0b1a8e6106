/*
 * Starts a Java machine inside the test process when its environment is first asked for, and
 * collects what the machine prints. The text gathers in one string until takeWarnings hands it
 * over and leaves it empty.
 */
#include "tests/jni/java_machine.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

// The machine handles these signals itself, and never frees all of its memory.
extern "C" const char* __asan_default_options() { return "handle_segv=0:detect_leaks=0"; }

namespace kx {
namespace {

std::string output;

jint JNICALL KeepOutput(FILE*, const char* format, va_list arguments) {
    char text[4096];
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    output += text;
    return length;
}

JNIEnv* Start() {
    JavaVMOption options[] = {
        {const_cast<char*>("-Xcheck:jni"), nullptr},
        {const_cast<char*>("-Djava.class.path=" KX_HOST_CLASSES), nullptr},
        {const_cast<char*>("vfprintf"), reinterpret_cast<void*>(KeepOutput)},
    };
    // With JNI_FALSE an option that the machine does not know makes the start fail instead of
    // being ignored.
    JavaVMInitArgs arguments = {JNI_VERSION_1_6, std::size(options), options, JNI_FALSE};
    JavaVM* machine = nullptr;
    void* env = nullptr;
    if (JNI_CreateJavaVM(&machine, &env, &arguments) != JNI_OK) {
        std::fputs("The Java machine did not start.\n", stderr);
        std::abort();
    }
    return static_cast<JNIEnv*>(env);
}

}  // namespace

JNIEnv* JavaMachine::env() {
    // A JNIEnv belongs to the thread that created the machine, so callers must stay on the thread
    // of the first call.
    static JNIEnv* env = Start();
    return env;
}

std::string JavaMachine::takeWarnings() { return std::exchange(output, {}); }

}  // namespace kx
