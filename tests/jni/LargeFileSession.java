import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;
import java.util.stream.Collectors;
import java.util.stream.IntStream;

/** Works on files that take their time, so that the app shows how far it is, and on some that the memory cannot hold. */
public class LargeFileSession extends TouchSession {
    private static final int VIEW = 1, TO_END = 5;

    private final List<Integer> begun = new ArrayList<>(), percents = new ArrayList<>();
    private boolean isTerminated;

    private LargeFileSession() throws IOException {}

    /** Takes the folder of the engine's library. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        Files.writeString(Path.of("long.txt"), lines(20_000));
        Files.writeString(Path.of("longer.txt"), lines(200_000));
        Files.writeString(Path.of("longer.html"), lines(200_000).replace("\n", "\n<p>"));
        try (LargeFileSession session = new LargeFileSession()) {
            session.showProgress();
            session.fillMemory();
        }
    }

    private static String lines(int count) {
        return IntStream.range(0, count).mapToObj(i -> "Line " + i + " of a long text\n").collect(Collectors.joining());
    }

    private void showProgress() {
        open(Path.of("long.txt"));
        settle();
        System.out.println("open: " + begun + " to " + percents.get(percents.size() - 1) + " %");
        ISaveDocument(FOLDER + "long.docx");
        settle();
        System.out.println("and save: " + begun);
    }

    /** Of a text, what fits is shown and stays open. A page that cannot even begin costs only itself. */
    private void fillMemory() {
        IFinalize();
        ISetHeapSize(20);
        IInitialize(WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, DPI);
        reopen("longer.txt");
        System.out.println("loaded: " + allPagesLoaded + ", room for an import: " + (ITavloCheckMemory() > 0));
        step("view", () -> IChangeViewMode(VIEW, 0, 0, 0));
        step("end", () -> IScroll(TO_END, 0, 0, 0, 0));
        System.out.println("terminated: " + isTerminated);
        reopen("longer.html");
        System.out.println("terminated: " + isTerminated);
        reopen("long.txt");
        System.out.println("loaded: " + allPagesLoaded);
    }

    @Override
    public void OnProgressStart(int kind) { begun.add(kind); }
    @Override
    public void OnProgress(int kind, int percent) { percents.add(percent); }
    @Override
    public void OnTerminate() { isTerminated = true; }
}
