/*
 * Builds a mono 16-bit PCM sound in memory, header first, then a sine wave.
 */
#pragma once

#include <cmath>
#include <cstdint>
#include <string>

// Gives the lowest bytes first, as WAV wants, on a little-endian machine.
inline std::string Number(uint32_t value, int bytes) {
    return std::string(reinterpret_cast<char*>(&value), size_t(bytes));
}

/// A WAV file of this length.
inline std::string Tone(double seconds, uint32_t rate = 8000) {
    // One second gives 8000 samples, thus 16000 bytes of data.
    uint32_t count = uint32_t(std::lround(seconds * rate));
    std::string samples;
    for (uint32_t i = 0; i < count; i++) samples += Number(uint32_t(int(std::sin(i * 0.3) * 9000)), 2);
    return "RIFF" + Number(36 + count * 2, 4) + "WAVEfmt " + Number(16, 4) + Number(1, 2) + Number(1, 2) +
           Number(rate, 4) + Number(rate * 2, 4) + Number(2, 2) + Number(16, 2) + "data" + Number(count * 2, 4) +
           samples;
}
