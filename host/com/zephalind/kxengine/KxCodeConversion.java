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
        return Charset.forName(name(codePage));
    }

    private static String name(int codePage) {
        switch (codePage) {
            case 10000: return "x-MacRoman";
            case 20127: return "US-ASCII";
            case 20420: return "IBM420";
            case 20424: return "IBM424";
            case 20866: return "KOI8-R";
            case 21866: return "KOI8-U";
            case 38598: return "ISO-8859-8";
            case 50220: case 50221: case 50222: return "ISO-2022-JP";
            case 50225: return "ISO-2022-KR";
            case 50229: return "ISO-2022-CN";
            case 51932: return "EUC-JP";
            case 51936: return "GB2312";
            case 52936: return "HZ-GB-2312";
            case 54936: return "GB18030";
            default: break;
        }
        if (codePage > 28590 && codePage < 28606) return "ISO-8859-" + (codePage - 28590);
        return (codePage < 874 ? "IBM" : "windows-") + codePage;
    }
}
