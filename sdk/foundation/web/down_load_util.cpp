/*
 * Everything asked for goes through one queue, which a single coroutine empties from the front.
 * The three static calls differ in the kind of data they pass on, which counts when a cache name
 * must be made from the address. A file is written under a temporary name and renamed once it is
 * complete, and then the callback gets its status. A static call made before Awake has set the
 * instance is dropped without a callback.
 */
#include "sdk/foundation/web/down_load_util.h"

#include <filesystem>

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/platform/http.h"
#include "engine/scene/description.h"
#include "sdk/foundation/web/file_handler.h"

COMPONENT(DownLoadUtil, Component)

namespace {
// 64 << 20 is 67108864 bytes, or 64 MiB.
constexpr size_t largestFile = 64 << 20;
constexpr double longestDownloadSeconds = 300;

void Request(const char* operation, const std::string& url, std::string path, DataKind kind, onDownloadFile callback) {
    LogDebug(Format("mysdk: {0}={1}", operation, url));
    if (!DownLoadUtil::Instance) return;
    if (path.size() <= 2) {
        path = DownLoadUtil::CacheFileOf(url, kind);
        // This answer comes before the call returns, ahead of whatever is still queued. An empty
        // callback is allowed here and after a download.
        if (FileHandler::isExist(path)) return callback ? callback(1) : void();
    }
    DownLoadUtil::Instance->doDownloadData(url, path, kind, std::move(callback));
}
}  // namespace

void DownLoadUtil::Awake() {
    if (!Instance) Instance = this;
}

void DownLoadUtil::downloadText(const std::string& url, const std::string& path, onDownloadFile callback) {
    Request("downloadText", url, path, DataKind::Text, std::move(callback));
}

void DownLoadUtil::downloadImg(const std::string& url, const std::string& path, onDownloadFile callback) {
    Request("downloadImg", url, path, DataKind::Image, std::move(callback));
}

void DownLoadUtil::downloadData(const std::string& url, const std::string& path, onDownloadFile callback) {
    Request("downloadData", url, path, DataKind::Other, std::move(callback));
}

std::string DownLoadUtil::pathCache() { return Files::Home() + "/caches"; }

std::string DownLoadUtil::CacheFileOf(std::string_view url, DataKind kind) {
    return pathCache() + "/" + ImageLoader::url2nameData(url, kind);
}

void DownLoadUtil::checkDirecCache() {
    // With an error code the call does not throw, and folders that exist already are no error. A
    // failure is only logged, and the download goes on.
    std::error_code failure;
    std::filesystem::create_directories(pathCache(), failure);
    if (failure) LogWarning("mysdk: ex=" + failure.message());
}

void DownLoadUtil::doDownloadData(std::string url, std::string path, DataKind typeData, onDownloadFile callback) {
    listLoad.push_back({std::move(url), std::move(path), typeData, std::move(callback)});
    // The entry is queued before this test, so the running loop finds it when it gets there. A
    // second loop would download two files at once.
    if (isloading) return LogDebug("mysdk: DownLoadUtil-doDownloadData: pending");
    DownloadWaiting();
}

Task DownLoadUtil::DownloadWaiting() {
    isloading = true;
    // The entry is popped after its download has ended, callback included. A callback that asks
    // for another file finds isloading set and just appends, and the loop then picks that file up.
    for (; !listLoad.empty(); listLoad.pop_front()) co_await Download(listLoad.front());
    isloading = false;
}

Task DownLoadUtil::Download(Object4DownloadUtil download) {
    LogDebug(Format("mysdk: DownLoadUtil={0}, type={1}", download.url, int(download.typeData)));
    checkDirecCache();
    // Half a file under the final name would count as cached for ever.
    const std::string partial = download.path + ".part";
    const HttpTransfer transfer = Http::Send({.url = download.url,
                                              .isPrivate = true,
                                              .timeoutSeconds = longestDownloadSeconds,
                                              .maxResponseBytes = largestFile,
                                              .saveTo = partial},
                                             this);
    while (transfer.IsRunning()) co_await NextFrame();

    std::error_code failure;
    if (transfer.Response().ok) std::filesystem::rename(partial, download.path, failure);
    // When the transfer failed nothing was renamed, so `failure` is clear and the transfer's own
    // error counts.
    const std::string error = failure ? failure.message() : transfer.Response().error;
    if (error.empty()) {
        LogDebug("mysdk: DownLoadUtil done 1");
    } else {
        LogWarning("mysdk: DownLoadUtil err=" + error);
        FileHandler::Delete(partial);
    }
    if (download.cb) download.cb(error.empty() ? 1 : -1);
}
