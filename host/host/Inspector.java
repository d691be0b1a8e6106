package host;

import java.lang.reflect.Method;

/** A look into the engine that the app does not have. The native side is tools/inspect. */
final class Inspector {
    private Inspector() {}

    /** From now on the errors that the engine keeps from the app are collected. */
    static native void startWatching();
    /** The defects since then, a line each. */
    static native String stopWatching();
    /** What the last error said of itself; empty when there was none. */
    static native String lastReason();
    /** Whether that error was of a sound file that the engine does not read. */
    static native boolean wasUnsupported();

    /** All text of the open document, as UTF-8. */
    static native byte[] text();
    /** Its model and layout: pages, frames, lines and cells with their places. */
    static native byte[] dump();

    /** From now on a native of the app's class does nothing, and answers 0 or null. */
    static native void silenceNative(Class<?> owner, String name, String signature);
    /** From now on the engine does not call this method of its listener. */
    static native void silenceAnswer(Method method);
}
