// Services of other companies: adverts, sharing, statistics, leaderboards, payment and the native
// plug-in. On a desktop none of them exists, and stand-ins answer so ("not ready", "failed", "no
// products"). A setting lets the stand-ins play the services, for tests and for building screens.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// One advertising network. An advert is told by its format and by the unit id (placement, scene)
// under which the network knows it. News come on the main thread.
class AdNetwork {
 public:
  enum class Format { Banner, Interstitial, Video };
  enum class Happening { Loaded = 1, FailedToLoad, Closed, Clicked, Rewarded };
  struct News {
    Format format = Format::Banner;
    Happening happening = Happening::Loaded;
    std::string unit;
    std::string text;       // in the network's own words
    bool rewarded = false;  // of Closed: the video was seen to its end. Rewarded came just before
  };
  using Listener = std::function<void(const News&)>;

  virtual ~AdNetwork() = default;
  virtual void Start(const std::string& appId, Listener listener) = 0;
  virtual void Load(Format format, const std::string& unit) = 0;
  virtual bool IsReady(Format format, const std::string& unit) = 0;
  virtual void Show(Format format, const std::string& unit) = 0;  // once for each load
  virtual void ShowBanner(const std::string& unit, bool atTop) = 0;
  virtual void HideBanner(const std::string& unit) = 0;
};

// Posting to social networks. The answer may come on any thread; code 200 means success.
class Sharing {
 public:
  struct Post {
    std::vector<int> platforms;  // offered to the player, in this order
    std::string text, title, url;
    std::string image;  // a file
  };
  using Answer = std::function<void(int platform, int code, const std::string& message)>;

  virtual ~Sharing() = default;
  virtual void Share(const Post& post, Answer answer) = 0;
};

// Statistics about how the game is played.
class Analytics {
 public:
  virtual ~Analytics() = default;
  virtual void Event(const std::string& id) = 0;
  virtual void Paid(double amount, int source, double bought) = 0;
  virtual void Given(double amount, int source) = 0;
  virtual void LevelStarted(const std::string& level) = 0;
  virtual void LevelFinished(const std::string& level) = 0;
};

// The platform's leaderboards. Answers may come on any thread.
class Leaderboards {
 public:
  using Answer = std::function<void(bool ok)>;

  virtual ~Leaderboards() = default;
  virtual void Login(Answer answer) = 0;
  virtual void Report(std::int64_t score, const std::string& board, Answer answer) = 0;
};

// Purchases with real money. The answer may come on any thread; an empty error means it was paid.
class Payment {
 public:
  using Answer = std::function<void(const std::string& error)>;

  virtual ~Payment() = default;
  virtual std::vector<std::string> Products() = 0;
  virtual void Buy(const std::string& product, Answer answer) = 0;
};

// The plug-in for what only the platform's own language can do. Texts go both ways. The answers to
// "device_id", "version_code" and "sign" come during the send, on its thread; others on any thread.
class DevicePlugin {
 public:
  using Listener = std::function<void(const std::string& message)>;

  virtual ~DevicePlugin() = default;
  virtual void Start(Listener listener) = 0;
  virtual void Send(const std::string& message) = 0;

  // Calls a static method; the result is empty when it has none or does not exist.
  virtual std::string CallStatic(const std::string& className, const std::string& method,
                                 const std::vector<std::string>& args) = 0;
};

// How the desktop stand-ins behave.
struct VendorSimulation {
  enum class Ads { NotAvailable, Works, NeverLoads, Fails };
  Ads ads = Ads::NotAvailable;
  bool sharing = false;       // every share succeeds
  bool analytics = false;     // statistics go to the log
  bool leaderboards = false;  // every report succeeds
  double loadSeconds = 1;     // until an advert is loaded
  double watchSeconds = 5;    // until a shown advert is closed, when nothing else shows it

  // Shows a placeholder for the advert and calls `closed` when the player leaves it, with whether
  // it was seen to its end. Filled by whoever has windows.
  using Closed = std::function<void(bool seen)>;
  std::function<void(AdNetwork::Format format, Closed closed)> showAd;
};

// All services. They start as the desktop's stand-ins; a platform or a test puts its own here.
struct Vendors {
  std::unique_ptr<AdNetwork> mobileAds;  // a third network lives behind the plug-in's static calls
  std::unique_ptr<AdNetwork> mediatedAds;
  std::unique_ptr<Sharing> sharing;
  std::unique_ptr<Analytics> analytics;
  std::unique_ptr<Leaderboards> leaderboards;
  std::unique_ptr<Payment> payment;
  std::unique_ptr<DevicePlugin> plugin;

  // Passes a text on as if the desktop's plug-in had sent it, on the calling thread.
  static void DeliverFromPlugin(const std::string& message);

  static Vendors& Get();
  static VendorSimulation& Simulation();
  static void Reset();  // back to the stand-ins, with nothing simulated
};

}  // namespace engine
