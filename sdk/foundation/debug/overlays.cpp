// Developers' overlays. Each writes into the label of its own object, or else into one that it puts into a corner of
// the screen. data/views/Debug/Overlays.yaml places them all, and `debug_overlays: true` in the services file shows
// that.
#include <algorithm>
#include <map>

#include "engine/base/format.h"
#include "engine/platform/system.h"
#include "engine/scene/scene.h"
#include "engine/screen/screen.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/label.h"
#include "sdk/foundation/device/java_bridge.h"

namespace {

double Megabytes(int64_t bytes) { return double(bytes) / 1048576; }

int64_t ComponentBytes() {
    int64_t bytes = 0;
    // The cast to void gives the start of the whole object, which is the address the allocator
    // knows, even where the Component part lies further in. Memory that a component holds
    // elsewhere, such as its strings, is not counted.
    for (auto component : scene.Root().GetAllBelow<Component>())
        bytes += int64_t(System::AllocationBytes(dynamic_cast<const void*>(component)));
    return bytes;
}

class Overlay : public Component {
  public:
    // Derived overlays write without testing the label, so it has to exist before their first
    // Update. One that overrides Awake must call this.
    void Awake() override {
        label = Get<Label>();
        // A label already on the object keeps its own size, outline and place.
        if (label) return;
        Object& canvas = object->AddChild("Overlay");
        canvas.Add<Canvas>().SetOrder(200);
        Object& corner = canvas.AddChild("Text");
        Box& box = corner.Add<Box>();
        // The anchor is the upper left corner with y pointing up, so the offset of 10, -10 moves
        // the text inwards.
        box.SetAnchor({.point = {0, 1}});
        box.SetAt({10, -10});
        box.SetSize({1000, 500});
        label = &corner.Add<Label>();
        label->size = 24;
        label->outlineWidth = 3;
        label->align = TextAlign::Start;
        label->verticalAlign = VerticalAlign::Top;
    }

  protected:
    void Write(std::string text) { label->SetText(std::move(text)); }

    Ref<Label> label;
};

/// Meshes are built anew for each frame, so there is no figure for them.
class MemoryStatsDisplay : public Overlay {
  public:
    void Update() override {
        // Shifting by 20 divides by 1048576 and drops the fraction: 1.9 MB shows as 1.
        Write(Format("<b>Total Used:</b> {0} MB\n<b>Textures:</b> {1} MB\n<b>Meshes:</b> N/A\n<b>Scripts:</b> {2} MB",
                     System::Heap().allocated >> 20, TextureBytes() >> 20, ComponentBytes() >> 20));
    }
};

class BatteryTemperature : public Overlay {
  public:
    void Update() override {
        const float batteryTemp = Read();
        Write(batteryTemp > 0 ? Format("Battery Temp: {0:F1} °C", batteryTemp) : "Battery Temp: N/A");
    }

  private:
    static float Read() {
        try {
            auto filter = Java::New("android.content.IntentFilter", "android.intent.action.BATTERY_CHANGED");
            // With a null receiver, Android registers nothing and hands back the last battery
            // broadcast at once, so there is nothing to unregister.
            auto status = Java::Activity().Call<JavaObject>("registerReceiver", JavaObject(), filter);
            // Android reports tenths of a degree: 315 becomes 31.5. A missing value becomes -0.1,
            // which Update shows as N/A.
            return float(status.Call<int>("getIntExtra", "temperature", -1)) / 10;
        } catch (const JavaError&) {
            return -1;
        }
    }
};

class ShowRAMUsage : public Overlay {
  public:
    float updateInterval = 1;

    void Update() override {
        sinceReport += gameTime.realDelta;
        if (sinceReport < updateInterval) return;
        // The excess is dropped, not carried over: with frames of 0.4 s and an interval of 1,
        // reports come every 1.2 s. Each one walks the whole scene twice, so a short interval
        // costs time.
        sinceReport = 0;
        Write(Report());
    }

    FIELDS(ShowRAMUsage, updateInterval)

  private:
    static std::string Report() {
        constexpr auto red = "#FF0000", yellow = "#FFFF00", cyan = "#00FFFF";
        std::string report;
        // The values are filled into the pattern first, and the finished text is then wrapped in
        // its colour. Patterns therefore number their own values from 0.
        auto line = [&](const char* color, const char* pattern, const auto&... values) {
            report += Format("<color={0}>{1}</color>\n", color, Format(pattern, values...));
        };
        const auto [allocated, reserved] = System::Heap();
        line(red, "<b><size=28>RAM Usage Breakdown</size></b>");
        line(red, "<b>Total Used (CPU only):</b> {0:F2} MB", Megabytes(allocated));
        line(red, "<b>Total Reserved:</b> {0:F2} MB", Megabytes(reserved));
        line(red, "<b>Unused Reserved:</b> {0:F2} MB", Megabytes(reserved - allocated));
        // This is a sum of the heap in use and the textures, not a figure from the system.
        line(yellow, "\n<b>Total Real RAM Used (CPU + GPU):</b> {0:F2} MB", Megabytes(allocated + TextureBytes()));
        line(red, "\n<b>Estimated by category:</b>");
        line(red, "• Scripting: {0:F2} MB", Megabytes(ComponentBytes()));
        line(red, "• Rendering (Textures, Meshes...): {0:F2} MB", Megabytes(TextureBytes()));
        for (auto category : {"Physics", "Audio", "Animation"}) line(red, "• {0} (approx): N/A", category);
        const auto [name, count] = CommonestClass();
        line(cyan, "\n<b>Class chiếm nhiều instance nhất:</b> {0} ({1} objects)", name, count);
        return report;
    }

    static std::pair<std::string, int> CommonestClass() {
        std::map<std::string, int> counts;
        for (auto component : scene.Root().GetAllBelow<Component>())
            if (auto description = ClassDescription::Of(*component)) ++counts[description->name];
        // The map is ordered by name and the first maximum wins, so a tie goes to the name that
        // sorts first. An empty map could not be dereferenced here; this registered component
        // keeps it filled.
        return *std::ranges::max_element(counts, {}, [](auto& entry) { return entry.second; });  // this one is there
    }

    float sinceReport = 0;
};

class FPSController : public Overlay {
  public:
    /// Of the text's upper left corner, in fractions of the box around it, from the top left.
    float xShow = 0, yShow = 0;

    void Start() override {
        // Measured from the label's parent upwards, because the label's own box is the one being
        // placed.
        const Vector2 around = Ref<Box>(label->object->Parent()->GetAbove<Box>())->Size();
        Box& box = *label->object->GetBox();
        box.SetAnchor({.point = {0, 1}});
        // In a box 1000 wide, xShow 0.1 puts the text 100 to the right; y is negated because it
        // points up.
        box.SetAt({xShow * around.x, -yShow * around.y});
        // A height of 1080 gives 5400 / 110, so size 49.
        label->size = std::floor(around.y * 5 / 110);
    }
    void Update() override {
        // Each frame closes a tenth of the gap, which steadies the text but makes it start too
        // fast: at 60 fps the first frame shows about 1.7 ms and 600 fps, and some 22 frames cover
        // 90 percent of the way.
        deltaTime += (gameTime.realDelta - deltaTime) * 0.1f;
        // Until time has passed there is nothing to divide by, and the label keeps its text.
        if (deltaTime > 0) Write(Format("{0:0.0} ms ({1:0} fps)", deltaTime * 1000, 1 / deltaTime));
    }

    FIELDS(FPSController, xShow, yShow)

  private:
    float deltaTime = 0;  // smoothed
};

}  // namespace

COMPONENT(MemoryStatsDisplay, Component)
COMPONENT(BatteryTemperature, Component)
COMPONENT(ShowRAMUsage, Component)
COMPONENT(FPSController, Component)
