// Reports the errors of libjpeg, which calls longjmp, as exceptions.
#pragma once

// jpeglib.h needs the types of stdio.h.
#include <cstdio>

#include <jpeglib.h>

#include <jerror.h>

#include "engine/image/codec/library_call.h"

namespace kx {

// libjpeg's error manager for records of both kinds.
struct JpegErrors : jpeg_error_mgr {
    LibraryCall library;

    JpegErrors() {
        jpeg_std_error(this);
        error_exit = [](j_common_ptr record) {
            char reason[JMSG_LENGTH_MAX];
            record->err->format_message(record, reason);
            const int kind = record->err->msg_code;
            const bool isMemory = kind == JERR_OUT_OF_MEMORY || kind == JERR_NO_BACKING_STORE;
            of(record).library.fail(reason, isMemory ? kErrorOutOfMemory : kErrorCannotOpen);
        };
        output_message = [](j_common_ptr) {};
    }
    static JpegErrors& of(j_common_ptr record) { return static_cast<JpegErrors&>(*record->err); }
    template <typename Record>
    static JpegErrors& of(Record* record) {
        return of(reinterpret_cast<j_common_ptr>(record));
    }
};

}  // namespace kx
