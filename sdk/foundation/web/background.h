// Work that would hold a frame, such as decoding a picture, done on a thread of its own. It may use plain values only.
//
//     Background picture([path] { return Bitmap::Load(path); });
//     do co_await NextFrame(); while (!picture.IsDone());
#pragma once

#include <future>

#include "engine/platform/device.h"

template <class Work>
class Background {
  public:
    explicit Background(Work work) : result(std::async(std::launch::async, std::move(work))) {}

    /// Always true on the stepped clock, where Take waits for the result so that plays stay exact.
    bool IsDone() const {
        return device.IsStepped() || result.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }
    auto Take() { return result.get(); }

  private:
    std::future<std::invoke_result_t<Work>> result;
};
