import host.Phone;
import java.io.IOException;

/** A session whose user waits for the engine before and after each touch. */
abstract class TouchSession extends Phone {
    protected static final int DOWN = 0, MOVE = 1, UP = 2, DOUBLE_TAP = 3;

    protected TouchSession() throws IOException {}

    protected void touch(int kind, int x, int y) {
        settle();
        IHIDAction(kind, x, y, 0);
        settle();
    }

    protected void tap(int x, int y) {
        touch(DOWN, x, y);
        touch(UP, x, y);
    }
}
