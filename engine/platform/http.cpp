/*
 * Fetches web addresses with libcurl on one background thread and local files directly on the
 * caller's. Get and Post fill a Transfer, and Start either reads the file at once or queues the
 * Transfer with the WebThread. That thread loops over taking in new requests, moving data, and
 * ending those that are finished or abandoned. A result is handed over through Transfer::Finish,
 * after which the getters of HttpRequest show it. The Transfer is shared, so the owner may let go
 * of a request while the web thread still works on it.
 */
#include "engine/platform/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <exception>
#include <map>
#include <mutex>
#include <thread>

#include "engine/core/log.h"
#include "engine/core/worker_thread.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"

namespace engine {

// One request, shared by its owner and the thread that carries it out.
struct HttpRequest::Transfer {
  // These four are filled in before the request is handed to the web thread and only read
  // afterwards, so they need no lock.
  std::string url;
  std::string form;
  bool isPost = false;
  Limits limits;

  // Written by the web thread only.
  Bytes received;
  // libcurl writes here through a bare pointer, so the Transfer has to outlive its handle.
  char errorText[CURL_ERROR_SIZE] = "";

  std::atomic<float> progress = 0;
  std::atomic<bool> abandoned = false;

  // Set once, before `done`; read only after it.
  std::string error;
  Bytes data;
  int status = 0;
  std::atomic<bool> done = false;
  std::mutex lock;
  std::condition_variable finished;

  // The first caller wins: Wait, when its time is up, and the web thread may both come here, and
  // the later answer is dropped. `done` is set last because the getters read the other fields
  // without the lock once they see it.
  void Finish(std::string why, int code, Bytes answer) {
    {
      const std::lock_guard guard(lock);
      if (done) return;
      error = std::move(why);
      status = code;
      data = std::move(answer);
      progress = 1;
      done = true;
    }
    finished.notify_all();
  }
};

namespace {

using Transfer = HttpRequest::Transfer;
using TransferRef = std::shared_ptr<Transfer>;

// Returning fewer bytes than were offered makes libcurl stop with CURLE_WRITE_ERROR. The limit
// counts unpacked bytes, since libcurl unpacks an answer before passing it on; an answer of
// exactly the limit still fits.
std::size_t TakeBytes(char* bytes, std::size_t size, std::size_t count, void* target) {
  Transfer& transfer = *static_cast<Transfer*>(target);
  if (transfer.received.size() + size * count > transfer.limits.bytes) {
    return 0;  // ends with an error
  }
  transfer.received.insert(transfer.received.end(), bytes, bytes + size * count);
  return size * count;
}

int TakeProgress(void* target, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
  Transfer& transfer = *static_cast<Transfer*>(target);
  // The total is 0 while the length is unknown; progress then keeps its last value, and the
  // division is avoided.
  if (total > 0) transfer.progress = static_cast<float>(now) / static_cast<float>(total);
  // Anything but 0 makes libcurl break off the transfer.
  return transfer.abandoned ? 1 : 0;
}

// This machine is never reached through a proxy.
std::string HostsWithoutProxy() {
  std::string hosts = "localhost,127.0.0.1,::1";
  for (const char* name : {"no_proxy", "NO_PROXY"}) {
    if (const char* more = getenv(name); more && *more) return hosts + "," + more;
  }
  return hosts;
}

// Null when libcurl has no handle to give. The texts passed from temporaries are fine because
// libcurl copies them. The time allowed for silence is at least 1 second, as 0 would switch that
// check off.
CURL* MakeHandle(Transfer& transfer) {
  CURL* handle = curl_easy_init();
  if (!handle) return nullptr;
  // curl_easy_setopt takes variable arguments and converts nothing, so values must already have
  // the type the option expects: hence 1L instead of 1.
  const auto set = [handle](CURLoption option, auto value) {
    curl_easy_setopt(handle, option, value);
  };
  const auto milliseconds = [](double seconds) { return static_cast<long>(seconds * 1000); };
  const Device::Program& program = Device::GetProgram();
  set(CURLOPT_URL, transfer.url.c_str());
  set(CURLOPT_PROTOCOLS_STR, "http,https");
  set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  set(CURLOPT_FOLLOWLOCATION, 1L);
  set(CURLOPT_MAXREDIRS, 5L);
  set(CURLOPT_NOPROXY, HostsWithoutProxy().c_str());
  set(CURLOPT_USERAGENT, (program.name + "/" + program.version).c_str());
  set(CURLOPT_ACCEPT_ENCODING, "");  // whatever the library can unpack
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_CONNECTTIMEOUT_MS, milliseconds(transfer.limits.connectSeconds));
  set(CURLOPT_TIMEOUT_MS, milliseconds(transfer.limits.totalSeconds));
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, std::max(1L, static_cast<long>(transfer.limits.silentSeconds)));
  set(CURLOPT_WRITEFUNCTION, &TakeBytes);
  set(CURLOPT_WRITEDATA, &transfer);
  set(CURLOPT_NOPROGRESS, 0L);
  set(CURLOPT_XFERINFOFUNCTION, &TakeProgress);
  set(CURLOPT_XFERINFODATA, &transfer);
  set(CURLOPT_ERRORBUFFER, transfer.errorText);
  // Unlike other texts, the form is not copied by libcurl. It stays valid because running_ keeps
  // the Transfer until the handle is gone.
  if (transfer.isPost) {
    set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(transfer.form.size()));
    set(CURLOPT_POSTFIELDS, transfer.form.data());
  }
  return handle;
}

// Must run while the handle still exists, since the status is read from it. An answer such as 404
// sets the error "HTTP error 404" but still hands over the bytes that came with it.
void FinishTransfer(Transfer& transfer, CURL* handle, CURLcode result) {
  long status = 0;
  curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
  std::string error;
  // TakeBytes refusing bytes is what leads here, so the limit is named instead of libcurl's
  // general text.
  if (result == CURLE_WRITE_ERROR) {
    error = "the answer is too long";
  } else if (result != CURLE_OK) {
    error = *transfer.errorText ? transfer.errorText : curl_easy_strerror(result);
  } else if (status >= 400) {
    error = "HTTP error " + std::to_string(status);
  }
  transfer.Finish(std::move(error), static_cast<int>(status), std::move(transfer.received));
}

// Carries out all requests on one thread, which starts with the first.
class WebThread {
 public:
  WebThread() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi_ = curl_multi_init();
    // The thread comes last, because Run uses multi_ from its first step.
    thread_ = StartThread([this] { Run(); });
  }

  // The flag must be set before the wake-up, or the thread could go back to sleep for up to a
  // second. The multi handle is cleaned up after the join, when nobody uses it any more.
  ~WebThread() {
    stopping_ = true;
    curl_multi_wakeup(multi_);
    thread_.join();
    curl_multi_cleanup(multi_);
  }

  void Add(TransferRef transfer) {
    {
      const std::lock_guard guard(lock_);
      arrived_.push_back(std::move(transfer));
    }
    Wake();
  }

  // May be called from other threads. A wake-up that comes while the loop is busy is not lost: the
  // next poll returns at once.
  void Wake() { curl_multi_wakeup(multi_); }

 private:
  void Run() {
    while (!stopping_) {
      StartArrived();
      int running = 0;
      curl_multi_perform(multi_, &running);
      EndFinished();
      DropAbandoned();
      // Sleeps until a connection has news, Wake is called or a second has passed.
      curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
    }
    // Requests that were queued just before the stop are taken in too, so that they also get a
    // Finish and nobody waits for them in vain.
    StartArrived();
    while (!running_.empty()) End(running_.begin()->first, CURLE_ABORTED_BY_CALLBACK);
  }

  void StartArrived() {
    std::vector<TransferRef> arrived;
    {
      const std::lock_guard guard(lock_);
      // The swap keeps the lock short; handles are set up without it, and Add does not have to
      // wait for that.
      arrived.swap(arrived_);
    }
    for (TransferRef& transfer : arrived) {
      CURL* handle = MakeHandle(*transfer);
      if (!handle) {
        transfer->Finish("can't set up the request", 0, {});
        continue;
      }
      curl_multi_add_handle(multi_, handle);
      // This reference keeps the Transfer alive for the bare pointers in the handle, even after
      // its HttpRequest is gone.
      running_.emplace(handle, std::move(transfer));
    }
  }

  void EndFinished() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
      if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
    }
  }

  void DropAbandoned() {
    for (auto entry = running_.begin(); entry != running_.end();) {
      CURL* handle = entry->first;
      const bool abandoned = entry->second->abandoned;
      // The step comes before End, which erases the entry and would leave the iterator invalid.
      ++entry;
      if (abandoned) End(handle, CURLE_ABORTED_BY_CALLBACK);
    }
  }

  // The order matters: the result is read from the handle first, then the handle is removed and
  // freed, and the entry goes last, since it may hold the last reference to the buffers the handle
  // points to.
  void End(CURL* handle, CURLcode result) {
    const auto entry = running_.find(handle);
    FinishTransfer(*entry->second, handle, result);
    curl_multi_remove_handle(multi_, handle);
    curl_easy_cleanup(handle);
    running_.erase(entry);
  }

  CURLM* multi_ = nullptr;
  std::atomic<bool> stopping_ = false;
  // Guards arrived_, the one container that both callers and the web thread touch.
  std::mutex lock_;
  std::vector<TransferRef> arrived_;
  std::map<CURL*, TransferRef> running_;  // the web thread's own
  std::thread thread_;
};

// Made at the first web request, so a program that reads only local files starts no thread here.
WebThread& Web() {
  static WebThread web;
  return web;
}

std::string FormText(const HttpRequest::Form& form) {
  std::string text;
  for (const auto& [name, value] : form) {
    if (!text.empty()) text += '&';
    // Names and values are escaped apart, so the "&" and "=" between them stay unambiguous: "a b"
    // with "1&2" becomes "a%20b=1%262".
    text += HttpRequest::Escaped(name) + "=" + HttpRequest::Escaped(value);
  }
  return text;
}

// The path when the address means a file of this machine.
bool IsLocal(const std::string& url, std::string& path) {
  constexpr std::string_view kFile = "file://";
  const bool hasScheme = url.starts_with(kFile);
  path = hasScheme ? url.substr(kFile.size()) : url;
  return hasScheme || url.find("://") == std::string::npos;
}

// Runs on the caller's thread, so the request is done before Start returns. The status stays 0,
// and the limits are not consulted.
void ReadLocal(Transfer& transfer, const std::string& path) {
  try {
    transfer.Finish("", 0, Files::ReadBytes(path));
  } catch (const std::exception& error) {
    transfer.Finish(error.what(), 0, {});
  }
}

}  // namespace

std::shared_ptr<HttpRequest> HttpRequest::Start(TransferRef transfer) {
  std::string path;
  if (IsLocal(transfer->url, path)) {
    ReadLocal(*transfer, path);
  } else {
    Web().Add(transfer);
  }
  return std::shared_ptr<HttpRequest>(new HttpRequest(std::move(transfer)));
}

std::shared_ptr<HttpRequest> HttpRequest::Get(const std::string& url) { return Get(url, Limits()); }

std::shared_ptr<HttpRequest> HttpRequest::Get(const std::string& url, const Limits& limits) {
  auto transfer = std::make_shared<Transfer>();
  transfer->url = url;
  transfer->limits = limits;
  return Start(std::move(transfer));
}

std::shared_ptr<HttpRequest> HttpRequest::Post(const std::string& url, const Form& form) {
  return Post(url, form, Limits());
}

std::shared_ptr<HttpRequest> HttpRequest::Post(const std::string& url, const Form& form,
                                               const Limits& limits) {
  auto transfer = std::make_shared<Transfer>();
  transfer->url = url;
  transfer->limits = limits;
  transfer->isPost = true;
  transfer->form = FormText(form);
  return Start(std::move(transfer));
}

HttpRequest::HttpRequest(TransferRef transfer) : transfer_(std::move(transfer)) {}

HttpRequest::~HttpRequest() {
  // A finished request needs nothing from the web thread, and one for a local file ends here
  // without starting that thread.
  if (transfer_->done) return;
  transfer_->abandoned = true;
  Web().Wake();
}

const std::string& HttpRequest::Url() const { return transfer_->url; }

bool HttpRequest::Done() const { return transfer_->done; }

float HttpRequest::Progress() const { return transfer_->progress; }

const std::string& HttpRequest::Error() const {
  static const std::string none;
  // Before `done` the web thread may still write the field, so callers get an empty text instead
  // of a reference to it.
  return Done() ? transfer_->error : none;
}

const Bytes& HttpRequest::Data() const {
  static const Bytes none;
  return Done() ? transfer_->data : none;
}

int HttpRequest::Status() const { return Done() ? transfer_->status : 0; }

void HttpRequest::Wait(double seconds) {
  std::unique_lock guard(transfer_->lock);
  const auto limit = std::chrono::duration<double>(seconds);
  if (transfer_->finished.wait_for(guard, limit, [this] { return transfer_->done.load(); })) return;
  // Finish takes the same mutex, so holding it here would block for good. If the answer arrives in
  // this gap, it stays, and the call to Finish changes nothing.
  guard.unlock();
  transfer_->Finish("no answer within the time limit", 0, {});
  // The destructor returns early once `done` is set, so the transfer has to be called off here.
  transfer_->abandoned = true;
  Web().Wake();
}

// Works byte by byte, so a letter of two bytes in UTF-8 gives two escapes: "é" becomes "%C3%A9".
// Characters in `plain` are kept in addition to letters, digits and "-._~"; with "/" in it, the
// slashes of a path survive.
std::string HttpRequest::Escaped(std::string_view text, std::string_view plain) {
  static constexpr char kDigits[] = "0123456789ABCDEF";
  std::string escaped;
  for (const char c : text) {
    // Without the cast, bytes above 127 would be negative where char is signed and index outside
    // kDigits.
    const auto byte = static_cast<unsigned char>(c);
    const bool isPlain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') ||
                         (c >= 'a' && c <= 'z') || std::string_view("-._~").find(c) != text.npos ||
                         plain.find(c) != plain.npos;
    if (isPlain) {
      escaped += c;
    } else {
      escaped += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
  }
  return escaped;
}

}  // namespace engine
