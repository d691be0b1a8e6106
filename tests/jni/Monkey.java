package host;

import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import com.zephalind.kxengine.KxNative;
import java.io.IOException;
import java.io.PrintStream;
import java.lang.reflect.Array;
import java.lang.reflect.Field;
import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.Comparator;
import java.util.HashSet;
import java.util.List;
import java.util.Map;
import java.util.Random;
import java.util.Set;
import java.util.TreeMap;
import java.util.stream.Collectors;

/**
 * Calls random natives with random arguments on a document, then saves it and opens what was saved. It prints a line
 * for each defect of the engine, each call that takes too long, and each saved file that does not open.
 *
 * It writes into the working folder only. calls.txt has the calls of the last round, each written before it is made;
 * written.txt and read.txt have the texts before and after the last save that lost any.
 */
public final class Monkey extends Phone {
    private static final int DOWN = 0, MOVE = 1, UP = 2, DOUBLE_TAP = 3, UNDO = 1, SAVED = 1, EDIT = 0, ENTER = 0;
    private static final int MOST_TICKS = 2000, LARGEST_BITMAP = 4096;
    private static final long LONGEST_CALL_SECONDS = Long.getLong("monkey.patience", 20);

    /** These would leave nothing to work on, or no engine. */
    private static final Set<String> LEFT_OUT = Set.of("IBeginNative", "ISetHeapSize", "IInitSystemFont",
            "IClearSystemFont", "IInitialize", "IFinalize");
    /** After one of these the document is opened again, so they are rare. */
    private static final Set<String> CLOSING = Set.of("IOpen", "IOpenEx", "IClose", "INewDocument", "IPreNew",
            "IPreOpen", "IPreOpenEx", "IPreClose");

    /** None has a slash: any of them may be taken for a path. */
    private static final String[] TEXTS = {"", "a", "word ", "\n", "\t", "12", "-1.5e300", "=SUM(A1:B9)", "=A1+",
            "=1:1", "2024-02-29", "\ud55c\uae00", "\u0645\u0631\u062d\u0628\u0627", "\ud83d\ude00", "\ud83d", "<&\">",
            "www.example.org ", "Arial", "x".repeat(300), "photo.jpg", "photo.jpg", "out.docx", "out.doc", "out.tvk",
            "out.xls", "out.xlsx", "out.ppt", "out.pptx", "out.mht", "out.txt", "out.pdf"};
    private static final int[] EXTREMES = {-1, -1000, 255, 256, 32767, 65535, 65536, Integer.MAX_VALUE,
            Integer.MIN_VALUE};

    private final List<Method> natives = new ArrayList<>();
    private final Set<String> channels = new HashSet<>();  // the natives that their timers are to call
    private final byte[] photo = Files.readAllBytes(Path.of("photo.jpg"));  // it may be saved over
    private Random random;
    private PrintStream calls;
    private Path file;
    private String cellText;  // in the input field of a workbook
    private Integer saveResult;
    private int findings;

    private Monkey() throws IOException {
        for (Method method : KxNative.class.getDeclaredMethods()) {
            if (Modifier.isNative(method.getModifiers()) && !LEFT_OUT.contains(method.getName())) natives.add(method);
        }
        natives.sort(Comparator.comparing(Method::getName));
    }

    /**
     * Takes the folder of the libraries, a seed, the number of steps, and the documents; one that does not exist is made
     * new. The working folder has photo.jpg.
     */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        System.load(Path.of(arguments[0], "libkxinspect.so").toString());
        int findings;
        try (Monkey monkey = new Monkey()) {
            for (String source : Arrays.asList(arguments).subList(3, arguments.length)) {
                monkey.play(Path.of(source), Long.parseLong(arguments[1]), Integer.parseInt(arguments[2]));
            }
            findings = monkey.findings;
        }
        System.exit(findings == 0 ? 0 : 1);
    }

    private void play(Path source, long seed, int steps) throws Exception {
        Files.write(Path.of("photo.jpg"), photo);
        file = Path.of("played-" + source.getFileName()).toAbsolutePath();
        Files.deleteIfExists(file);
        if (Files.exists(source)) Files.copy(source, file, StandardCopyOption.REPLACE_EXISTING);
        cellText = null;
        random = new Random(seed * 31 + source.getFileName().toString().hashCode());
        try (PrintStream log = new PrintStream("calls.txt", "UTF-8")) {
            calls = log;
            Inspector.startWatching();
            reopen();
            for (int step = 0; step < steps; ++step) step();
            saveAndOpen();
            call("IClose");
            Inspector.stopWatching().lines().distinct().forEach(this::report);
        }
    }

    private void report(String finding) {
        ++findings;
        System.out.println(file.getFileName() + ": " + finding);
    }

    private void reopen() throws Exception {
        resume();
        call("IClose");
        IInitialize(WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, DPI);  // refused while the engine still runs
        calls.println("open");
        if (Files.exists(file)) open(file);
        else call("INewDocument", file.toString(), WIDTH, HEIGHT, 0, 0, 0, 0, "./", "./");
        tick(random.nextInt(4) == 0 ? 1 : MOST_TICKS);
    }

    /** Some natives end the engine, or its document. */
    private boolean hasDocument() {
        KX.CONFIG_INFO config = new KX.CONFIG_INFO();
        IGetConfig(config);
        return config.nTotalPages > 0;
    }

    private void step() throws Exception {
        if (!hasDocument()) reopen();
        switch (random.nextInt(12)) {
            case 0, 1 -> touch();
            case 2 -> type();
            case 3 -> call("IRedoUndo", random.nextInt(4) == 0 ? random.nextInt(4) : UNDO);
            default -> callAnyNative();
        }
        if (random.nextInt(4) == 0) resume();
        tick(random.nextInt(3) == 0 ? random.nextInt(3) : 50);
        if (loadError == OUT_OF_MEMORY) reopen();
    }

    private void resume() throws Exception { call("IThreadSuspend", 0); }

    private void tick(int most) throws Exception {
        for (int tick = 0; tick < most && (timerRuns || !channels.isEmpty()); ++tick) {
            if (timerRuns) call("ITimer");
            for (String timer : List.copyOf(channels)) call(timer);
        }
    }

    private void touch() throws Exception {
        int x = random.nextInt(WIDTH), y = random.nextInt(random.nextBoolean() ? HEIGHT : HEIGHT / 4);
        call("IHIDAction", random.nextInt(5) == 0 ? DOUBLE_TAP : DOWN, x, y, 0);
        for (int moves = random.nextInt(5) - 2; moves > 0; --moves) {
            call("IHIDAction", MOVE, x += random.nextInt(301) - 150, y += random.nextInt(301) - 150, 0);
        }
        call("IHIDAction", UP, x, y, 0);
    }

    private void type() throws Exception {
        String text = anyText();
        if (cellText != null && random.nextBoolean()) {
            calls.println("type " + text);
            cellText = text;
            call("ISheetInputField", ENTER);
        } else {
            call("IInsertString", text, 1, 0, text.length());
        }
    }

    private void callAnyNative() throws Exception {
        Method method = natives.get(random.nextInt(natives.size()));
        boolean closes = CLOSING.contains(method.getName());
        if (closes && random.nextInt(4) != 0) return;
        Class<?>[] types = method.getParameterTypes();
        Object[] arguments = new Object[types.length];
        for (int i = 0; i < types.length; ++i) arguments[i] = any(types[i]);
        call(method, arguments);
        if (!closes) return;
        tick(random.nextInt(3));
        reopen();
    }

    private void saveAndOpen() throws Exception {
        if (!hasDocument()) reopen();
        resume();
        tick(MOST_TICKS);
        call("ISetModeStatus", EDIT);  // as it will be when it is opened again
        tick(MOST_TICKS);
        Path saved = file.resolveSibling("saved-" + file.getFileName());
        saveResult = null;
        String written = text();
        call("ISaveDocument", saved.toString());
        tick(MOST_TICKS);
        if (saveResult == null && hasDocument()) report("saving never ended");
        if (saveResult == null || saveResult != SAVED) return;
        call("IClose");
        calls.println("open saved");
        open(saved);
        tick(MOST_TICKS);
        if (loadError != 0) {
            report("what was saved does not open: " + loadError + " " + Inspector.lastReason());
            return;
        }
        String read = text();
        String lost = missingLetters(written, read);
        if (lost.isEmpty()) return;
        Files.writeString(Path.of("written.txt"), written);
        Files.writeString(Path.of("read.txt"), read);
        report("saving loses some of the letters " + lost);
    }

    private static String text() { return new String(Inspector.text(), StandardCharsets.UTF_8); }

    /**
     * Without order: objects may change theirs, long words are broken anew, and headers come and go with the view. Nor
     * with case: what is read as small capitals has capital letters.
     */
    private static String missingLetters(String before, String after) {
        Map<Integer, Integer> counts = new TreeMap<>();
        before.codePoints().filter(Character::isLetterOrDigit).map(Character::toLowerCase)
                .forEach(letter -> counts.merge(letter, 1, Integer::sum));
        after.codePoints().map(Character::toLowerCase).forEach(letter -> counts.merge(letter, -1, Integer::sum));
        return counts.entrySet().stream().filter(letter -> letter.getValue() > 0)
                .map(letter -> Character.toString(letter.getKey())).collect(Collectors.joining());
    }

    // ---- Calls

    private void call(String name, Object... arguments) throws Exception {
        call(natives.stream().filter(method -> method.getName().equals(name)).findAny().orElseThrow(), arguments);
    }

    private void call(Method method, Object[] arguments) throws Exception {
        String text = method.getName() + Arrays.deepToString(arguments).replace("\n", "\\n");
        calls.println(text);
        long start = System.nanoTime();
        method.invoke(this, arguments);
        long seconds = (System.nanoTime() - start) / 1_000_000_000;
        if (seconds >= LONGEST_CALL_SECONDS) report(text + " took " + seconds + " s");
    }

    private String anyText() { return TEXTS[random.nextInt(TEXTS.length)]; }

    /** Most parameters are selectors, flags or points of the screen. */
    private int anyNumber() {
        return switch (random.nextInt(20)) {
            case 0 -> EXTREMES[random.nextInt(EXTREMES.length)];
            case 1 -> 1 << random.nextInt(32);
            case 2 -> random.nextInt();
            case 3, 4, 5, 6 -> random.nextInt(HEIGHT);
            case 7, 8, 9 -> random.nextInt(40);
            case 10, 11, 12, 13 -> random.nextInt(8);
            default -> random.nextInt(3);
        };
    }

    private Object any(Class<?> type) throws Exception {
        if (type == int.class) return anyNumber();
        if (type == long.class) return (long) anyNumber();
        if (type == short.class) return (short) anyNumber();
        if (type == char.class) return (char) anyNumber();
        if (type == byte.class) return (byte) anyNumber();
        if (type == float.class) return (float) anyNumber();
        if (type == double.class) return (double) anyNumber();
        if (type == boolean.class) return random.nextBoolean();
        if (random.nextInt(20) == 0) return null;
        if (type == String.class) return anyText();
        if (type == Bitmap.class) return Bitmap.createBitmap(1 + random.nextInt(80), 1 + random.nextInt(80), Bitmap.Config.RGB_565);
        if (type == byte[].class && random.nextBoolean()) return Files.readAllBytes(Path.of("photo.jpg"));
        return type.isArray() ? anyArray(type.getComponentType()) : anyRecord(type);
    }

    private Object anyArray(Class<?> element) throws Exception {
        Object array = Array.newInstance(element, random.nextInt(50));
        for (int i = 0; i < Array.getLength(array); ++i) Array.set(array, i, any(element));
        return array;
    }

    private Object anyRecord(Class<?> type) throws Exception {
        Object record = type.getConstructor().newInstance();
        for (Field field : type.getFields()) {
            if (!Modifier.isFinal(field.getModifiers())) field.set(record, any(field.getType()));
        }
        return record;
    }

    // ---- What the engine reports

    @Override
    public void OnPreTimerStart() { channels.add("IPreTimer"); }
    @Override
    public void OnPreTimerStop() { channels.remove("IPreTimer"); }
    @Override
    public void OnPreviewTimerStart() { channels.add("ISetPreviewTimerCB"); }
    @Override
    public void OnPreviewTimerStop() { channels.remove("ISetPreviewTimerCB"); }
    @Override
    public void OnTVKImageTimerStart() { channels.add("ISetTVKImageTimerCB"); }
    @Override
    public void OnTVKImageTimerStop() { channels.remove("ISetTVKImageTimerCB"); }

    @Override
    public void OnSetFormulaFieldText(String text) { cellText = text; }
    @Override
    public String OnGetFormulaFieldText() { return cellText; }
    @Override
    public void OnSaveDoc(int result) { saveResult = result; }

    @Override
    public Bitmap GetBitmap(int width, int height) { return fits(width, height) ? super.GetBitmap(width, height) : null; }
    @Override
    public Bitmap GetThumbnailBitmap(int page, int width, int height) { return bitmap(width, height); }
    @Override
    public Bitmap OnTavloGetPageThumbnail(int page, int width, int height) { return bitmap(width, height); }
    @Override
    public Bitmap OnGetPrintBitmap(int width, int height) { return bitmap(width, height); }

    private static boolean fits(int width, int height) {
        return Math.min(width, height) > 0 && Math.max(width, height) <= LARGEST_BITMAP;
    }

    private static Bitmap bitmap(int width, int height) {
        return fits(width, height) ? Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565) : null;
    }
}
