package host;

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
}
