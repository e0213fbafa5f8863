// Fetches the remote values, once in a run, and hands them to their parsers. A bad value is logged and left out; it
// keeps no other from taking effect.
#pragma once

#include <cstdint>

#include "engine/base/event.h"
#include "engine/base/ref.h"

class RemoteFetch : public Trackable {
  public:
    static inline Ref<RemoteFetch> Instance;

    /// 1 once remote values were activated in this run.
    static inline int isFetchConfig = 0;
    /// Raised after the parsers.
    static inline Event<> CBGetconfig;
    /// No more values will come in this run: they were applied, or could not be had.
    static inline Event<> OnEnded;
    /// Whether there is a source to ask.
    static bool IsWanted();

    RemoteFetch();
    void fetchDataConfig();
    /// The source has answered.
    void fetchRemote(bool isFetched);
    /// Runs every parser of remote values.
    void parserConfig();
    /// The lists of promoted games and of more games. They throw RemoteConfig::Malformed before anything has changed.
    static void parserPromo();
    static void parserMoregame();

    int64_t t4tLoadrm, tStartFetch = 0;  // when the SDK woke and when the fetch began, in ms

  private:
    void OnActivated();
};
