package com.zephalind.kxengine;

import java.nio.ByteBuffer;

/** The engine takes this object but converts texts by itself. */
public class KxCodeConversion {
    public String DecodeToUnicode(int codePage, ByteBuffer text) {
        throw new UnsupportedOperationException();
    }

    public void EncodeToAscii(int codePage, String text, byte[] encoded) {
        throw new UnsupportedOperationException();
    }
}
