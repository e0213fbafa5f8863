/*
 * Defines the Java calls that lead to the files folder and to the free space of a path's volume.
 */
#include "sdk/stand_ins/storage_stand_in.h"

#include <filesystem>

#include "engine/base/files.h"
#include "sdk/foundation/device/java_bridge.h"

void StandIns::InstallStorage() {
    Java::Activity().Define("getFilesDir", [] {
        return JavaObject("java.io.File").Define("getAbsolutePath", [] { return Files::Home(); });
    });
    Java::DefineClass("android.os.StatFs").Define(Java::constructor, [](std::string path) {
        // Free space is the product of both answers, rounded down to whole blocks: 10000 bytes
        // give 2 blocks, or 8192.
        constexpr int64_t blockSize = 4096;
        std::error_code failure;
        const auto space = std::filesystem::space(path, failure);
        // Callers meet a failure as a Java exception, not as a filesystem one.
        if (failure) throw JavaError(failure.message());
        return JavaObject("android.os.StatFs")
            .Define("getAvailableBlocksLong", [=] { return int64_t(space.available / blockSize); })
            .Define("getBlockSizeLong", [] { return blockSize; });
    });
}
