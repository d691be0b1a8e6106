package com.zephalind.kxengine;

import java.nio.ByteBuffer;
import java.nio.charset.Charset;

/**
 * Converts the texts of old files, where the system keeps its converters from apps. The engine asks for most encodings
 * once, and takes an exception for one that is not known. Code pages have the numbers of Windows.
 */
public class KxCodeConversion {
    /** The bytes are there for the time of this call only. */
    public String DecodeToUnicode(int codePage, ByteBuffer text) {
        byte[] bytes = new byte[text.remaining()];
        text.get(bytes);
        return new String(bytes, charset(codePage));
    }

    /** Fills the start of the array, which has zeros. */
    public void EncodeToAscii(int codePage, String text, byte[] encoded) {
        byte[] bytes = text.getBytes(charset(codePage));
        System.arraycopy(bytes, 0, encoded, 0, Math.min(bytes.length, encoded.length));
    }

    private static Charset charset(int codePage) {
        return Charset.forName(switch (codePage) {
            case 10000 -> "x-MacRoman";
            case 20127 -> "US-ASCII";
            case 20420 -> "IBM420";
            case 20424 -> "IBM424";
            case 20866 -> "KOI8-R";
            case 21866 -> "KOI8-U";
            case 38598 -> "ISO-8859-8";
            case 50220, 50221, 50222 -> "ISO-2022-JP";
            case 50225 -> "ISO-2022-KR";
            case 50229 -> "ISO-2022-CN";
            case 51932 -> "EUC-JP";
            case 51936 -> "GB2312";
            case 52936 -> "HZ-GB-2312";
            case 54936 -> "GB18030";
            default -> codePage > 28590 && codePage < 28606 ? "ISO-8859-" + (codePage - 28590)
                    : codePage < 874 ? "IBM" + codePage : "windows-" + codePage;
        });
    }
}
