/*
 * Packs and unpacks whole texts in memory, with one loop driving zlib in either direction through
 * a fixed buffer.
 */
#include "engine/base/gzip.h"

#include <zlib.h>

// Adding 16 to the window bits makes zlib use the gzip header and trailer instead of its own.
static constexpr int gzipFormat = 16 + MAX_WBITS;

/// Feeds all of the input through one of zlib's two directions; true when it came to its end.
template <class Step>
static bool Run(z_stream& stream, std::string_view input, std::string& output, Step step) {
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(input.data()));
    stream.avail_in = uInt(input.size());
    char part[1 << 14];
    int state = Z_OK;
    while (state == Z_OK) {
        stream.next_out = reinterpret_cast<Bytef*>(part);
        stream.avail_out = sizeof(part);
        state = step(&stream, Z_FINISH);
        size_t written = sizeof(part) - stream.avail_out;
        output.append(part, written);
        // A full buffer is emptied and the step repeated. If nothing was written either, the input
        // ended too early, and the loop stops with false.
        if (state == Z_BUF_ERROR && written > 0) state = Z_OK;  // there was no room left
    }
    return state == Z_STREAM_END;
}

std::string Gzip(std::string_view text) {
    z_stream stream{};
    std::string packed;
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipFormat, 8, Z_DEFAULT_STRATEGY);
    Run(stream, text, packed, deflate);
    deflateEnd(&stream);
    return packed;
}

std::optional<std::string> Gunzip(std::string_view packed) {
    z_stream stream{};
    std::string text;
    inflateInit2(&stream, gzipFormat);
    bool isWhole = Run(stream, packed, text, inflate);
    inflateEnd(&stream);
    // Text unpacked before the damage is dropped, not returned in part.
    if (!isWhole) return {};
    return text;
}
