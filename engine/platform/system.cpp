/*
 * Asks SDL, glibc and the kernel's files about the machine and this process, and starts other
 * processes. The functions share no state. InCopy is the involved one: it forks, lets the child
 * make the call and send its result through a pipe, reads until the pipe closes, and only then
 * collects the exit status. Any status but 0 counts as a breakdown.
 */
#include "engine/platform/system.h"

#include <SDL.h>
#include <malloc.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <thread>

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/platform/worker.h"

namespace System {

Locale UserLocale() {
    // SDL returns one block for the whole list, most preferred first, so freeing the pointer frees
    // every entry and its strings. The strings are copied out before that happens.
    std::unique_ptr<SDL_Locale, decltype(&SDL_free)> preferred(SDL_GetPreferredLocales(), SDL_free);
    if (!preferred || !preferred->language) return {};
    return {preferred->language, preferred->country ? preferred->country : ""};
}

// Widened before the multiplication, which would overflow an int: 262144 pages of 4096 bytes are
// 2^30 bytes, and the shift by 20 makes that 1024.
int FreeMemoryMegabytes() { return int(int64_t(sysconf(_SC_AVPHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20); }

HeapUse Heap() {
    // glibc serves large blocks by mmap and counts them in hblkhd alone, so they are added to both
    // sums.
    const auto heap = mallinfo2();
    return {int64_t(heap.uordblks + heap.hblkhd), int64_t(heap.arena + heap.hblkhd)};
}

size_t AllocationBytes(const void* block) { return malloc_usable_size(const_cast<void*>(block)); }

std::optional<float> BatteryTemperature() {
    // The kernel reports tenths of a degree: 312 becomes 31.2.
    const auto tenths = ParseNumber<int>(Files::Read("/sys/class/power_supply/BAT0/temp").value_or(""));
    return tenths ? std::optional(float(*tenths) / 10) : std::nullopt;
}

bool OpenWithDesktop(const std::string& address) {
    // The argument array takes pointers to mutable characters, hence the local strings. True means
    // only that the opener was started, not that it could open the address.
    std::string program = "xdg-open", argument = address;
    char* const arguments[] = {program.data(), argument.data(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0) return false;
    // Without the wait, the finished child would stay in the process table as a zombie.
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();  // it may last as long as the browser
    return true;
}

// Takes the current position for the size, so the caller must have moved to the end. A failed
// ftell gives -1, which becomes an empty text.
static std::string ReadAll(std::FILE* file) {
    std::string text(size_t(std::max(0L, std::ftell(file))), '\0');
    std::rewind(file);
    text.resize(std::fread(text.data(), 1, text.size(), file));
    return text;
}

std::optional<std::string> InCopy(const std::function<std::string()>& call, std::string* lastWords) {
    constexpr unsigned longest = 300;  // seconds
    int ends[2];
    if (pipe(ends) != 0) return {};
    // Text still in a buffer at the fork would exist in both processes, and the child's own flush
    // would write it a second time.
    std::fflush(nullptr);
    std::unique_ptr<std::FILE, decltype(&std::fclose)> words(lastWords ? std::tmpfile() : nullptr, std::fclose);
    const pid_t child = fork();
    if (child == 0) {
        if (words) dup2(fileno(words.get()), STDERR_FILENO);
        // After 300 seconds SIGALRM ends a child that hangs, so that the parent's read and wait
        // end too.
        alarm(longest);
        Worker::LeaveAll();
        const std::string result = call();
        std::fflush(nullptr);
        // A write may take fewer bytes than it was given. A failed one exits with 1, so that half
        // a result is not taken for a whole one.
        for (size_t written = 0; written < result.size();) {
            const ssize_t count = write(ends[1], result.data() + written, result.size() - written);
            if (count <= 0) _exit(1);
            written += size_t(count);
        }
        // Leaves without running destructors of statics or exit handlers, which belong to the
        // parent.
        _exit(0);
    }
    // While the parent held a writing end itself, its read would never see the end of the pipe.
    close(ends[1]);
    std::string result(4096, '\0');
    size_t size = 0;
    // Reading comes before waitpid, because a child with a long result blocks until the pipe is
    // emptied. The buffer doubles as soon as it is full, from 4096 to 8192 and on: a read into no
    // space would return 0 and look like the end.
    for (ssize_t count; child > 0 && (count = read(ends[0], result.data() + size, result.size() - size)) > 0;) {
        size += size_t(count);
        if (size == result.size()) result.resize(2 * size);
    }
    close(ends[0]);
    result.resize(size);
    // Stays 1, a breakdown, when the fork failed. Otherwise it is the raw wait status: _exit(1)
    // gives 256, and death by the alarm gives 14.
    int status = 1;
    if (child > 0) waitpid(child, &status, 0);
    if (status == 0) return result;
    const std::string end = Format("a copy of the program ended with status {0}", status);
    if (!words) return LogWarning(end), std::nullopt;
    std::fseek(words.get(), 0, SEEK_END);
    *lastWords = ReadAll(words.get()) + end + "\n";
    return {};
}

}  // namespace System
