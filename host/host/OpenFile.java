package host;

import android.graphics.Bitmap;
import java.awt.image.BufferedImage;
import java.io.ByteArrayOutputStream;
import java.io.Console;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import javax.imageio.ImageIO;

/** Opens a file as the app would and writes its pages as PNG. */
public class OpenFile extends Phone {
    private static final int NEXT_PAGE = 3;
    private static final int OUT_OF_MEMORY = -1, UNKNOWN_KIND = -3, CANNOT_OPEN = -4;
    private static final int PASSWORD_NEEDED = -5, WRONG_PASSWORD = -22;

    /** Said to the user, with no more than one sentence. */
    private static class Failure extends Exception {
        Failure(String message) { super(message); }
    }

    private OpenFile() throws IOException {}

    public static void main(String[] arguments) throws Exception {
        int[] exitCode = {1};
        Thread app = new Thread(null, () -> exitCode[0] = run(arguments), "app", 256L << 20);
        app.start();
        app.join();
        System.exit(exitCode[0]);
    }

    /** Takes the engine's library, the file and the folder; answers the exit code. */
    static int run(String[] arguments) {
        Path file = Path.of(arguments[1]), folder = Path.of(arguments[2]);
        try {
            if (Files.notExists(file)) throw new Failure("There is no file " + file + ".");
            if (Files.isDirectory(file)) throw new Failure(file + " is a folder, not a file.");
            if (!Files.isReadable(file)) throw new Failure("You may not read " + file + ".");
            System.load(arguments[0]);
            ImageIO.setUseCache(false);
            try (OpenFile phone = new OpenFile()) {
                int count = phone.writePages(file, folder);
                System.out.println(count + (count == 1 ? " page is in " : " pages are in ") + folder + ".");
            }
            return 0;
        } catch (Failure e) {
            System.err.println(e.getMessage());
        } catch (Exception e) {
            System.err.println("This program failed: " + e);
        }
        return 1;
    }

    private int writePages(Path file, Path folder) throws Failure {
        open(file);
        waitForFirstPage();
        Console console = System.console();
        if (loadError == PASSWORD_NEEDED && console != null) {
            char[] password = console.readPassword("Password for %s: ", file);
            if (password != null) open(file, new String(password));
            waitForFirstPage();
        }
        if (loadError != 0) throw new Failure(explain(file, loadError));
        if (!drawn) throw new Failure("The engine showed nothing of " + file + ".");

        int written = 0;
        do {
            write(screen, folder.resolve(String.format("page-%04d.png", ++written)));
            drawn = false;
            IMovePage(NEXT_PAGE, 0);
        } while (written < pageCount && workUntil(() -> drawn));
        if (written < pageCount) throw new Failure("Only " + written + " of " + pageCount + " pages could be shown.");
        return written;
    }

    private void waitForFirstPage() { workUntil(() -> loadError != 0 || (allPagesLoaded && drawn)); }

    private static String explain(Path file, int error) {
        switch (error) {
            case OUT_OF_MEMORY: return "There is not enough memory to open " + file + ".";
            case UNKNOWN_KIND: return "The engine does not know this kind of file: " + file + ".";
            case CANNOT_OPEN: return file + " is damaged, or the engine cannot read its kind yet.";
            case PASSWORD_NEEDED: return file + " is protected with a password.";
            case WRONG_PASSWORD: return "This is not the password of " + file + ".";
            default: return "The engine cannot read " + file + " (error " + error + ").";
        }
    }

    private static void write(Bitmap bitmap, Path file) throws Failure {
        BufferedImage image = new BufferedImage(bitmap.width, bitmap.height, BufferedImage.TYPE_INT_RGB);
        for (int y = 0; y < bitmap.height; y++) {
            for (int x = 0; x < bitmap.width; x++) image.setRGB(x, y, bitmap.getPixel(x, y));
        }
        ByteArrayOutputStream png = new ByteArrayOutputStream();
        try {
            ImageIO.write(image, "png", png);
            file.toFile().getParentFile().mkdirs();
            Files.write(file, png.toByteArray());
        } catch (IOException e) {
            throw new Failure(file + " cannot be written.");
        }
    }

    @Override
    public void OnProgress(int kind, int percent) {
        System.err.print("\r" + percent + " %" + (percent < 100 ? "" : "\n"));
    }
}
