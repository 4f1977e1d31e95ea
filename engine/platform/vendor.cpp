/*
 * Plays the vendor services on a desktop, as the shared VendorSimulation says. The answers to
 * loads, shares, leaderboard calls and purchases come later through the main queue, not inside the
 * call; the plug-in's text messages are answered on the spot. An advert goes from loaded to shown
 * to closed, and its pending steps hold only a weak pointer to the state of its network. The
 * plug-in runs an advertising network of its own and turns that network's news into texts.
 */
#include "engine/platform/vendor.h"

#include <map>
#include <set>
#include <utility>

#include "engine/core/log.h"
#include "engine/core/main_queue.h"
#include "engine/core/time.h"
#include "engine/platform/device.h"

namespace engine {
namespace {

using Ads = VendorSimulation::Ads;
using Format = AdNetwork::Format;
using Happening = AdNetwork::Happening;

constexpr const char* kNotAvailable = "not available";

// Runs the action on the main thread in a later frame, once that much real time has passed: a
// service goes on while the game is paused.
void RunAt(double time, std::function<void()> action) {
  // A waiting action puts itself back into the queue until its time has come. Nothing cancels it,
  // so what it captures must cope with its owner being gone by then.
  MainQueue::Post([time, action = std::move(action)] {
    if (Time::RealNow() >= time) return action();
    RunAt(time, action);
  });
}
void RunAfter(double seconds, std::function<void()> action) {
  RunAt(Time::RealNow() + seconds, std::move(action));
}

class DesktopAds : public AdNetwork {
 public:
  void Start(const std::string&, Listener listener) override {
    state_->listener = std::move(listener);
  }

  void Load(Format format, const std::string& unit) override {
    const Ads mode = Vendors::Simulation().ads;
    if (mode == Ads::NeverLoads) return;
    // The mode is captured now, so a later change of the simulation doesn't touch a load under
    // way. When the network has been destroyed meanwhile, as Reset does, the load ends without
    // news.
    RunAfter(Vendors::Simulation().loadSeconds, [at = std::weak_ptr(state_), mode, format, unit] {
      const std::shared_ptr<State> state = at.lock();
      if (!state) return;
      if (mode == Ads::Works) {
        // Noted before the news goes out, so that the listener can show the advert at once.
        state->ready.insert({format, unit});
        state->listener({format, Happening::Loaded, unit, "loaded"});
      } else {
        const char* reason = mode == Ads::Fails ? "no advert" : kNotAvailable;
        state->listener({format, Happening::FailedToLoad, unit, reason});
      }
    });
  }

  bool IsReady(Format format, const std::string& unit) override {
    return state_->ready.contains({format, unit});
  }

  void Show(Format format, const std::string& unit) override {
    // Erasing uses up the load: a second show without a new load, or a show of a unit that isn't
    // ready, ends here without news.
    if (!state_->ready.erase({format, unit})) return;
    VendorSimulation::Closed closed = [at = std::weak_ptr(state_), format, unit](bool seen) {
      const std::shared_ptr<State> state = at.lock();
      if (!state) return;
      // Only a video seen to its end earns the reward, and then Rewarded comes before Closed. An
      // interstitial closes with rewarded false.
      const bool rewarded = seen && format == Format::Video;
      if (rewarded) state->listener({format, Happening::Rewarded, unit, "rewarded"});
      state->listener({format, Happening::Closed, unit, "closed", rewarded});
    };
    const VendorSimulation& simulation = Vendors::Simulation();
    // Whoever shows the placeholder decides when to call closed and with what. Without one, the
    // advert counts as seen to its end after watchSeconds.
    if (simulation.showAd) return simulation.showAd(format, std::move(closed));
    RunAfter(simulation.watchSeconds, [closed = std::move(closed)] { closed(true); });
  }

  void ShowBanner(const std::string&, bool) override {}  // there are none
  void HideBanner(const std::string&) override {}

 private:
  struct State {
    Listener listener;
    std::set<std::pair<Format, std::string>> ready;
  };
  std::shared_ptr<State> state_ = std::make_shared<State>();
};

class DesktopSharing : public Sharing {
 public:
  void Share(const Post& post, Answer answer) override {
    constexpr int kSuccess = 200;
    // The answer names the first platform offered, or 0 when the list is empty.
    const int platform = post.platforms.empty() ? 0 : post.platforms.front();
    const bool works = Vendors::Simulation().sharing;
    MainQueue::Post([platform, works, answer = std::move(answer)] {
      works ? answer(platform, kSuccess, "shared") : answer(platform, 0, kNotAvailable);
    });
  }
};

class DesktopAnalytics : public Analytics {
 public:
  void Event(const std::string& id) override { Note("event " + id); }
  void Paid(double amount, int source, double bought) override {
    Note("paid " + std::to_string(amount) + " at " + std::to_string(source) + " for " +
         std::to_string(bought));
  }
  void Given(double amount, int source) override {
    Note("given " + std::to_string(amount) + " by " + std::to_string(source));
  }
  void LevelStarted(const std::string& level) override { Note("level started " + level); }
  void LevelFinished(const std::string& level) override { Note("level finished " + level); }

 private:
  static void Note(const std::string& what) {
    if (Vendors::Simulation().analytics) Log::Info("statistics: " + what);
  }
};

class DesktopLeaderboards : public Leaderboards {
 public:
  void Login(Answer answer) override { Reply(std::move(answer)); }
  void Report(std::int64_t, const std::string&, Answer answer) override {
    Reply(std::move(answer));
  }

 private:
  static void Reply(Answer answer) {
    const bool works = Vendors::Simulation().leaderboards;
    MainQueue::Post([works, answer = std::move(answer)] { answer(works); });
  }
};

// Never succeeds, whatever is simulated: nobody gets for nothing what others pay for.
class DesktopPayment : public Payment {
 public:
  std::vector<std::string> Products() override { return {}; }
  void Buy(const std::string&, Answer answer) override {
    MainQueue::Post([answer = std::move(answer)] { answer(kNotAvailable); });
  }
};

// Answers what every plug-in must, and plays the advertising network that lives behind it.
class DesktopPlugin : public DevicePlugin {
 public:
  void Start(Listener listener) override {
    listener_ = std::move(listener);
    // The captured this holds because the listener lives in the state of ads_, which goes with the
    // plug-in. A loaded video of unit "a" becomes "ads_event;7;2;1;loaded;a". The rewarded flag
    // isn't passed on; the event Rewarded, 5, tells it before Closed, 3.
    ads_.Start("", [this](const AdNetwork::News& news) {
      constexpr const char* kNetwork = "7";
      Deliver(std::string("ads_event;") + kNetwork + ";" +
              std::to_string(static_cast<int>(news.format)) + ";" +
              std::to_string(static_cast<int>(news.happening)) + ";" + news.text + ";" + news.unit);
    });
  }

  void Send(const std::string& message) override {
    const std::string name = message.substr(0, message.find(';'));
    if (name == "device_id") {
      Deliver("device_id_ret;" + Device::UniqueId());
    } else if (name == "version_code") {
      Deliver("version_code_ret;" + std::to_string(Device::GetProgram().build));
    } else if (name == "sign") {
      Deliver("sign_ret;");  // desktop programs carry no signature
    } else if (name != "test") {
      Log::Warning("plug-in: unknown message " + name);
    }
  }

  std::string CallStatic(const std::string& className, const std::string& method,
                         const std::vector<std::string>& args) override {
    if (className == "com.qm.test.Test" && method == "init") return "";
    if (className == "com.qm.sdk.api" && CallAds(method, args.empty() ? "" : args[0])) return "";
    Log::Warning("plug-in: unknown call " + className + "." + method);
    return "";
  }

  void Deliver(const std::string& message) {
    if (listener_) listener_(message);
  }

 private:
  bool CallAds(const std::string& method, const std::string& unit) {
    const bool isVideo = method.ends_with("Video");
    const Format format = isVideo ? Format::Video : Format::Interstitial;
    if (method == "unionLoadInter" || method == "unionLoadVideo") {
      units_[format] = unit;
      ads_.Load(format, unit);
    } else if (method == "unionShowInter" || method == "unionShowVideo") {
      // After loads of "a" and then "b", showing asks for "b". Before any load of this format
      // nothing is ready, and the show does nothing.
      ads_.Show(format, units_[format]);
    } else {
      return false;
    }
    return true;
  }

  Listener listener_;
  DesktopAds ads_;
  std::map<Format, std::string> units_;  // what was loaded last: showing names no unit
};

Vendors DesktopVendors() {
  // Filled by position, in the order of the fields of Vendors. The two networks are separate
  // objects: a unit ready in one isn't ready in the other.
  return {std::make_unique<DesktopAds>(),          std::make_unique<DesktopAds>(),
          std::make_unique<DesktopSharing>(),      std::make_unique<DesktopAnalytics>(),
          std::make_unique<DesktopLeaderboards>(), std::make_unique<DesktopPayment>(),
          std::make_unique<DesktopPlugin>()};
}

}  // namespace

Vendors& Vendors::Get() {
  static Vendors vendors = DesktopVendors();
  return vendors;
}

VendorSimulation& Vendors::Simulation() {
  static VendorSimulation simulation;
  return simulation;
}

void Vendors::Reset() {
  // The services change inside the same Vendors object, so references to it stay valid, but
  // pointers to the old services don't. Adverts still loading find their state gone, while answers
  // already posted for shares, leaderboards and purchases still come.
  Get() = DesktopVendors();
  Simulation() = {};
}

void Vendors::DeliverFromPlugin(const std::string& message) {
  // A plug-in that a platform or a test has put in place is no DesktopPlugin; the cast then gives
  // null and the text is dropped.
  if (auto* plugin = dynamic_cast<DesktopPlugin*>(Get().plugin.get())) plugin->Deliver(message);
}

}  // namespace engine
