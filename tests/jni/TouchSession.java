import android.graphics.Bitmap;
import host.Phone;
import host.Png;
import java.io.IOException;
import java.lang.reflect.Array;
import java.nio.file.Path;
import java.util.Arrays;
import java.util.LinkedHashMap;
import java.util.Map;
import java.util.Set;
import java.util.stream.Collectors;

/** A session whose user waits for the engine before and after each touch, and sees and hears what it does. */
abstract class TouchSession extends Phone {
    protected static final int DOWN = 0, MOVE = 1, UP = 2, DOUBLE_TAP = 3, LONG_PRESS = 4;
    protected static final String FOLDER = Path.of("").toAbsolutePath() + "/";

    /** Told again and again. */
    private static final Set<String> NOISE = Set.of("OnTimerStart", "OnTimerStop", "OnObjectPoints",
            "OnProgressStart", "OnProgress", "GetCustomFontPaths", "OnGetResStringID");

    /** Of the selected object or text, as the engine has reported them last. */
    protected int[] points = new int[40];

    private final Map<String, String> answers = new LinkedHashMap<>();
    private int steps;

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

    protected void type(String text) {
        IInsertString(text, 1, 0, text.length());
        settle();
    }

    protected void create(String name, int slideLayout) {
        INewDocument(FOLDER + name, WIDTH, HEIGHT, 0, slideLayout, 0, 0, FOLDER, FOLDER);
        settle();
    }

    protected void reopen(String name) {
        open(Path.of(name));
        settle();
    }

    /** The centre of the selected object. */
    protected int centerX() { return (points[1] + points[3]) / 2; }
    protected int centerY() { return (points[2] + points[4]) / 2; }

    /** A hash of the screen. With -Dpictures=true it leaves a picture. */
    protected int look(String name) {
        settle();
        keep(name, screen);
        return hashOf(screen);
    }

    /**
     * Does something, and prints whether it has changed the screen and what the engine has answered. With
     * -Dpictures=true it leaves a picture.
     */
    protected void step(String name, Runnable action) {
        settle();
        int before = screen == null ? 0 : hashOf(screen);
        answers.clear();
        action.run();
        settle();
        String heard = answers.entrySet().stream().map(answer -> " " + answer.getKey() + answer.getValue())
                .collect(Collectors.joining());
        System.out.println(name + ":" + (hashOf(screen) == before ? "" : " seen") + heard);
        keep(name, screen);
    }

    @Override
    protected void note(String method, Object... values) {
        if (answers == null) return;  // while the app is still being made
        String answer = Arrays.stream(values).map(TouchSession::textOf).collect(Collectors.joining(", ", "(", ")"));
        if (!NOISE.contains(method)) answers.merge(method, answer, String::concat);
    }

    private static String textOf(Object value) {
        if (value instanceof String) return ((String) value).replace(FOLDER, "").replace("\n", "|");
        if (value == null || !value.getClass().isArray()) return String.valueOf(value);
        Object[] elements = new Object[Array.getLength(value)];
        Arrays.setAll(elements, i -> Array.get(value, i));
        return Arrays.toString(elements);
    }

    @Override
    public void OnObjectPoints(int[] newPoints) { points = newPoints.clone(); }

    /** The app's picture for one of the engine's. */
    protected Bitmap newPicture(int width, int height) { return Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565); }

    protected static int hashOf(Bitmap bitmap) {
        int width = bitmap.getWidth(), height = bitmap.getHeight();
        int[] pixels = new int[width * height];
        bitmap.getPixels(pixels, 0, width, 0, 0, width, height);
        return Arrays.hashCode(pixels);
    }

    private void keep(String name, Bitmap bitmap) {
        if (!Boolean.getBoolean("pictures")) return;
        try {
            Png.write(bitmap, Path.of(String.format("%03d-%s.png", ++steps, name)));
        } catch (Exception failure) {
            throw new IllegalStateException(failure);
        }
    }
}
