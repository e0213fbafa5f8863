// Downloads files one at a time, in the order in which they were asked for, over https or from loopback.
#pragma once

#include <deque>
#include <functional>
#include <string>

#include "engine/scene/component.h"
#include "sdk/foundation/web/image_loader.h"

/// 1: the file is there. -1: the download failed, and the file is as it was.
using onDownloadFile = std::function<void(int status)>;

struct Object4DownloadUtil {
    std::string url, path;
    DataKind typeData;
    onDownloadFile cb;
};

class DownLoadUtil : public Component {
  public:
    inline static Ref<DownLoadUtil> Instance;

    /// With a path of two characters or fewer the target is the address's cache file, and one that exists answers at
    /// once. Any other path is downloaded anew.
    static void downloadText(const std::string& url, const std::string& path = {}, onDownloadFile callback = {});
    static void downloadImg(const std::string& url, const std::string& path = {}, onDownloadFile callback = {});
    static void downloadData(const std::string& url, const std::string& path = {}, onDownloadFile callback = {});
    void doDownloadData(std::string url, std::string path, DataKind typeData, onDownloadFile callback);

    static std::string pathCache();
    static std::string CacheFileOf(std::string_view url, DataKind kind);
    static void checkDirecCache();

    void Awake() override;

  private:
    Task DownloadWaiting();
    Task Download(Object4DownloadUtil download);

    bool isloading = false;
    std::deque<Object4DownloadUtil> listLoad;
};
