/*
 * Compresses rows of four-byte pixels with libjpeg and passes the result to a stream through a
 * buffer of 16384 bytes. The constructor starts the file, add takes the rows from top to bottom,
 * and finish writes what is left in the buffer; without it the file lacks its end. Errors of the
 * library and exceptions of the stream both leave through m_errors.library.run.
 */
#include "engine/image/codec/jpeg_writer.h"

#include "engine/common/stream/stream.h"

namespace kx {

class JpegWriter::Target : public jpeg_destination_mgr {
public:
    explicit Target(CStream& stream) : m_stream(stream) {
        init_destination = [](j_compress_ptr record) { of(record).startBuffer(); };
        empty_output_buffer = [](j_compress_ptr record) -> boolean {
            // The library calls this when the buffer is full and expects all of it to be written,
            // whatever free_in_buffer says.
            of(record).write(JpegErrors::of(record).library, sizeof m_buffer);
            return TRUE;
        };
        term_destination = [](j_compress_ptr record) {
            Target& target = of(record);
            // With 384 bytes still free, 16384 - 384 = 16000 are written.
            target.write(JpegErrors::of(record).library, sizeof m_buffer - target.free_in_buffer);
        };
    }

private:
    static Target& of(j_compress_ptr record) { return static_cast<Target&>(*record->dest); }
    void startBuffer() {
        next_output_byte = m_buffer;
        free_in_buffer = sizeof m_buffer;
    }
    void write(LibraryCall& library, size_t count) {
        library.guard([&] { m_stream.write(m_buffer, count); });
        startBuffer();
    }

    CStream& m_stream;
    JOCTET m_buffer[16384];
};

JpegWriter::JpegWriter(CStream& target, const JpegForm& form) : m_target(std::make_unique<Target>(target)) {
    m_record.err = &m_errors;
    m_errors.library.run([&] {
        // Clears the record except for its error handler, so err is set before it and dest after
        // it.
        jpeg_create_compress(&m_record);
        m_record.dest = m_target.get();
        m_record.image_width = static_cast<JDIMENSION>(form.size.width);
        m_record.image_height = static_cast<JDIMENSION>(form.size.height);
        m_record.input_components = sizeof(PaletteColor);
        m_record.in_color_space = JCS_EXT_BGRX;
        // Chooses the settings by in_color_space and resets the density, so the colour space must
        // be set before it, the quality and the density after it.
        jpeg_set_defaults(&m_record);
        jpeg_set_quality(&m_record, form.quality, TRUE);
        if (form.xDpi > 0 && form.yDpi > 0) {
            m_record.density_unit = 1;
            m_record.X_density = static_cast<UINT16>(form.xDpi);
            m_record.Y_density = static_cast<UINT16>(form.yDpi);
        }
        jpeg_start_compress(&m_record, TRUE);
    });
}

JpegWriter::~JpegWriter() = default;

void JpegWriter::add(const PaletteColor* row) {
    m_errors.library.run([&] {
        auto* samples = reinterpret_cast<JSAMPROW>(const_cast<PaletteColor*>(row));
        jpeg_write_scanlines(&m_record, &samples, 1);
    });
}

// The library reports an error if fewer rows than image_height were added.
void JpegWriter::finish() {
    m_errors.library.run([&] { jpeg_finish_compress(&m_record); });
}

}  // namespace kx
