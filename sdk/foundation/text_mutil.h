// A label that takes its text by key and follows the player's language.
//
//     object: PlayButton
//     label: {size: 0.4}
//     text: menu_play            # or text: {key: menu_play, stateCap: AllCap}
#pragma once

#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/description.h"
#include "sdk/foundation/mutil_language.h"

/// A text key. An authored key that is in no table is reported with its line.
class TextKey : public std::string {
  public:
    using std::string::string;
    TextKey(std::string key = {}) : std::string(std::move(key)) {}
    void Read(Reader& reader, const Data& data);
};

class TextMutil : public Component {
  public:
    TextKey key;
    StateCapText stateCap = StateCapText::None;
    /// Unless it is None, objectFormat fills "{0}" where the code gives no arguments.
    FormatText stateFormat = FormatText::None;
    std::string objectFormat;
    bool setOnStart = true;
    bool setOnAwake = false;
    bool fixedSize = false;  // ignores fontSizeRate
    /// Of the player's language; scales the labels of the interface.
    static inline float fontSizeRate = 1;

    /// Fills the label; false without a key or a label.
    bool setText();
    /// Another text, in capitals and with arguments as before.
    bool setText(std::string_view newKey);
    /// The arguments fill "{0}", "{1}"..., in every language that follows.
    bool setText(std::string_view newKey, StateCapText cap, std::vector<FormatArgument> newArguments = {});

    void Awake() override;
    void Start() override;

    FIELDS(TextMutil, key, stateCap, stateFormat, objectFormat, setOnStart, setOnAwake, fixedSize)

  private:
    std::vector<FormatArgument> arguments;
    float ownSize = 0, appliedRate = 1;
};
