package host;

import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;

/** The program behind "./run open", "text", "dump" and "save". */
public final class Main {
    private static final long STACK_BYTES = 256L << 20;

    private Main() {}

    public static void main(String[] arguments) throws InterruptedException {
        int[] exitCode = {1};
        Thread app = new Thread(null, null, "app", STACK_BYTES) {
            @Override
            public void run() { exitCode[0] = Main.run(arguments); }
        };
        app.start();
        app.join();
        System.exit(exitCode[0]);
    }

    /** Takes the folder with the libraries, the command and its arguments; answers the exit code. */
    static int run(String[] arguments) {
        try {
            if (arguments.length < 3) throw new Refusal("Name a command (open, text, dump or save) and a file.");
            Path file = Path.of(arguments[2]);
            if (Files.notExists(file)) throw new Refusal("There is no file " + file + ".");
            if (Files.isDirectory(file)) throw new Refusal(file + " is a folder, not a file.");
            if (!Files.isReadable(file)) throw new Refusal("You may not read " + file + ".");
            System.load(Path.of(arguments[0], "libkxengine.so").toString());
            System.load(Path.of(arguments[0], "libkxinspect.so").toString());
            runWatched(arguments[1], file, new ArrayList<>(Arrays.asList(arguments).subList(3, arguments.length)));
            return 0;
        } catch (Refusal e) {
            System.err.println(e.getMessage());
        } catch (Exception e) {
            System.err.println("This program failed: " + (e instanceof Defect ? e.getMessage() : e));
        }
        return 1;
    }

    /** A defect of the engine outweighs whatever else came of the command. */
    private static void runWatched(String command, Path file, List<String> options) throws Exception {
        Inspector.startWatching();
        try (Document document = new Document(file)) {
            perform(command, document, options);
        } finally {
            String defects = Inspector.stopWatching();
            if (!defects.isEmpty()) throw new Defect(defects);
        }
    }

    private static void perform(String command, Document document, List<String> options) throws Refusal {
        switch (command) {
            case "open" -> {
                int most = takeNumber(options, "--pages", Integer.MAX_VALUE);
                Path folder = Path.of(options.isEmpty() ? "pages" : options.get(0));
                document.load();
                int written = document.writePages(folder, most);
                System.out.println(folder + " has " + written + (written == 1 ? " picture." : " pictures."));
                System.out.println(document.pageCount + (document.pageCount == 1 ? " page" : " pages"));
            }
            case "text", "dump" -> {
                document.load();
                System.out.writeBytes(command.equals("text") ? Inspector.text() : Inspector.dump());
                System.out.flush();
            }
            case "save" -> {
                if (options.isEmpty()) throw new Refusal("Name the file to save as.");
                document.load();
                document.saveAs(Path.of(options.get(0)));
            }
            default -> throw new Refusal("There is no command " + command + ".");
        }
    }

    private static int takeNumber(List<String> options, String name, int otherwise) throws Refusal {
        int at = options.indexOf(name);
        if (at < 0) return otherwise;
        options.remove(at);
        String number = at < options.size() ? options.remove(at) : "";
        if (!number.matches("[1-9][0-9]{0,8}")) throw new Refusal(name + " takes a number from 1 on.");
        return Integer.parseInt(number);
    }

    private static final class Defect extends Exception {
        Defect(String message) { super(message); }
    }
}
