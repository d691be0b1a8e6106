package host;

import android.graphics.Bitmap;
import java.io.ByteArrayOutputStream;
import java.io.DataOutputStream;
import java.io.IOException;
import java.nio.ByteBuffer;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.zip.CRC32;
import java.util.zip.Deflater;
import java.util.zip.DeflaterOutputStream;

/** Writes bitmaps as PNG. ImageIO would take longer to start than the engine takes for most files. */
public final class Png {
    private static final long SIGNATURE = 0x89504E470D0A1A0AL;
    private static final byte BITS_PER_SAMPLE = 8, TRUE_COLOUR = 2;

    private Png() {}

    public static void write(Bitmap bitmap, Path file) throws Refusal {
        try {
            ByteArrayOutputStream bytes = new ByteArrayOutputStream();
            DataOutputStream png = new DataOutputStream(bytes);
            png.writeLong(SIGNATURE);
            writeChunk(png, "IHDR", ByteBuffer.allocate(13).putInt(bitmap.getWidth()).putInt(bitmap.getHeight())
                    .put(BITS_PER_SAMPLE).put(TRUE_COLOUR).array());
            writeChunk(png, "IDAT", deflatedRows(bitmap));
            writeChunk(png, "IEND", new byte[0]);
            Files.createDirectories(file.toAbsolutePath().getParent());
            Files.write(file, bytes.toByteArray());
        } catch (IOException e) {
            throw new Refusal(file + " cannot be written.");
        }
    }

    private static byte[] deflatedRows(Bitmap bitmap) throws IOException {
        ByteArrayOutputStream bytes = new ByteArrayOutputStream();
        Deflater deflater = new Deflater(Deflater.BEST_SPEED);
        try (DeflaterOutputStream out = new DeflaterOutputStream(bytes, deflater, 1 << 16)) {
            int width = bitmap.getWidth();
            int[] colours = new int[width];
            byte[] row = new byte[1 + 3 * width];  // the first byte names the filter: none
            for (int y = 0; y < bitmap.getHeight(); y++) {
                bitmap.getPixels(colours, 0, width, 0, y, width, 1);
                expand(colours, row);
                out.write(row);
            }
        } finally {
            deflater.end();
        }
        return bytes.toByteArray();
    }

    private static void expand(int[] colours, byte[] row) {
        int at = 1;
        for (int colour : colours) {
            row[at++] = (byte) (colour >> 16);
            row[at++] = (byte) (colour >> 8);
            row[at++] = (byte) colour;
        }
    }

    private static void writeChunk(DataOutputStream png, String name, byte[] data) throws IOException {
        byte[] type = name.getBytes(StandardCharsets.US_ASCII);
        CRC32 sum = new CRC32();
        sum.update(type);
        sum.update(data);
        png.writeInt(data.length);
        png.write(type);
        png.write(data);
        png.writeInt((int) sum.getValue());
    }
}
