// Web requests. They run on a thread of their own; the frame only asks whether they are done.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/bytes.h"

namespace engine {

class HttpRequest {
 public:
  using Form = std::vector<std::pair<std::string, std::string>>;

  // Every request ends, with an error when it must: these are its limits.
  struct Limits {
    double connectSeconds = 10;
    double silentSeconds = 30;  // nothing arrives
    double totalSeconds = 600;
    std::size_t bytes = std::size_t{256} << 20;
  };

  // Start at once. "file://" addresses and plain paths are read on the spot: the request is done
  // when the call returns. Dropping the last pointer gives the request up.
  static std::shared_ptr<HttpRequest> Get(const std::string& url);
  static std::shared_ptr<HttpRequest> Get(const std::string& url, const Limits& limits);
  static std::shared_ptr<HttpRequest> Post(const std::string& url, const Form& form);
  static std::shared_ptr<HttpRequest> Post(const std::string& url, const Form& form,
                                           const Limits& limits);
  ~HttpRequest();

  // A text as part of an address, with "%20" for a blank and so on; `plain` stay as they are.
  static std::string Escaped(std::string_view text, std::string_view plain = {});

  const std::string& Url() const;
  bool Done() const;
  float Progress() const;  // 0 to 1; stays 0 while the length is unknown

  // The result; all empty until the request is done. An empty error means success, and a status of
  // 400 or more is an error whose answer can still be read.
  const std::string& Error() const;
  const Bytes& Data() const;
  std::string_view Text() const { return AsText(Data()); }
  int Status() const;  // 0 for local files and before an answer

  // Blocks until the request is done, for tests and tools. After this many seconds the request
  // ends with an error.
  void Wait(double seconds);

  struct Transfer;  // what the request and the web thread share

 private:
  explicit HttpRequest(std::shared_ptr<Transfer> transfer);
  static std::shared_ptr<HttpRequest> Start(std::shared_ptr<Transfer> transfer);
  std::shared_ptr<Transfer> transfer_;
};

}  // namespace engine
