/*
 * Runs HTTP requests against small servers inside the test process and checks what each request
 * reports at its end. A handler given to the server decides the reply, a request is started with
 * Get or Post, and its status, text and error are read once it is done. Local paths and a TLS
 * server with a certificate of its own cover what the plain server can't. Servers are declared
 * before the requests that use them, so they are still there while a request runs.
 */
#include "engine/platform/http.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>

#define ASIO_STANDALONE
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <atomic>

#include "engine/core/worker_thread.h"
#include "engine/platform/files.h"
#include "tests/support/eventually.h"
#include "tests/support/http_server.h"
#include "tests/support/temp_folder.h"

using engine::HttpRequest;

namespace {

// Hands the same request back after the wait, so that starting, waiting and checking fit into one
// expression.
std::shared_ptr<HttpRequest> Finished(std::shared_ptr<HttpRequest> request) {
  request->Wait(20);
  return request;
}

// The body comes last, after a space, so the answer to a request without a body ends in a space:
// "GET /a?b=1 ".
HttpServer::Reply Echo(const HttpServer::Call& call) {
  return {call.method + " " + call.path + " " + call.body};
}

}  // namespace

TEST(Http, GetAndFormPost) {
  const HttpServer server(Echo);
  const auto get = Finished(HttpRequest::Get(server.Url("/a?b=1")));
  EXPECT_EQ(get->Error(), "");
  EXPECT_EQ(get->Status(), 200);
  EXPECT_EQ(get->Text(), "GET /a?b=1 ");
  EXPECT_EQ(get->Progress(), 1);
  EXPECT_EQ(get->Url(), server.Url("/a?b=1"));

  // Fields keep the order they are given in. A space becomes %20 and not a plus, "&" becomes %26,
  // and 名 becomes its three UTF-8 bytes, %E5%90%8D. An empty value still sends its name and "=".
  const auto post = Finished(
      HttpRequest::Post(server.Url(), {{"name", "Li & co"}, {"text", "名=+%"}, {"empty", ""}}));
  EXPECT_EQ(post->Text(), "POST / name=Li%20%26%20co&text=%E5%90%8D%3D%2B%25&empty=");
  EXPECT_EQ(Finished(HttpRequest::Post(server.Url(), {}))->Text(), "POST / ");
}

TEST(Http, ManyRequestsRunSideBySide) {
  const HttpServer server(Echo);
  std::vector<std::shared_ptr<HttpRequest>> requests;
  // All thirty are started before the first is waited for. Each answer names its own number, so a
  // mix-up between requests would show.
  for (int i = 0; i < 30; ++i) {
    requests.push_back(HttpRequest::Get(server.Url("/" + std::to_string(i))));
  }
  for (int i = 0; i < 30; ++i) {
    EXPECT_EQ(Finished(requests[static_cast<std::size_t>(i)])->Text(),
              "GET /" + std::to_string(i) + " ");
  }
}

TEST(Http, AnErrorStatusIsAnErrorWithAnAnswer) {
  // An error status sets the error but must not throw away the body that came with it.
  const HttpServer server([](const auto&) { return HttpServer::Reply{"not here", 404}; });
  const auto request = Finished(HttpRequest::Get(server.Url()));
  EXPECT_EQ(request->Error(), "HTTP error 404");
  EXPECT_EQ(request->Text(), "not here");
}

TEST(Http, EveryRequestEndsWhateverTheServerDoes) {
  const TempFolder folder;
  engine::Files::Write(folder / "secret", "secret");
  // The port of a server that has already ended, so nothing listens there.
  int closedPort = 0;
  {
    const HttpServer gone(Echo);
    closedPort = gone.Port();
  }
  const HttpServer server([&folder](const HttpServer::Call& call) -> HttpServer::Reply {
    if (call.path == "/stops") return {.body = "half", .missing = 4};
    if (call.path == "/silent") return {.body = "half", .missing = 4, .staysSilent = true};
    // One byte more than the limit of 4999 set below.
    if (call.path == "/long") return {std::string(5000, 'x')};
    if (call.path == "/file") return {"", 302, "Location: file://" + (folder / "secret") + "\r\n"};
    // A redirect to itself has no last answer, so the request must give up on its own.
    if (call.path == "/circle") return {"", 302, "Location: /circle\r\n"};
    // A normal answer without an error, so a mistyped path above fails the check for an error.
    return {"no such case"};
  });
  HttpRequest::Limits limits;
  limits.silentSeconds = 1;
  limits.bytes = 4999;
  const std::string closed = "http://127.0.0.1:" + std::to_string(closedPort);
  for (const std::string& url :
       {server.Url("/stops"), server.Url("/silent"), server.Url("/long"), server.Url("/file"),
        server.Url("/circle"), closed, std::string("http://nowhere.invalid/"),
        std::string("ftp://127.0.0.1/"), std::string("http://")}) {
    const auto request = HttpRequest::Get(url, limits);
    // Nobody calls Wait here: a request must come to its end even if no one waits for it.
    EXPECT_TRUE(Eventually([&] { return request->Done(); })) << url;
    EXPECT_NE(request->Error(), "") << url;
    EXPECT_NE(request->Text(), "secret");
  }
}

TEST(Http, WaitingEndsAtItsLimit) {
  const HttpServer server(
      [](const auto&) { return HttpServer::Reply{.missing = 1, .staysSilent = true}; });
  const auto request = HttpRequest::Get(server.Url());
  const auto start = std::chrono::steady_clock::now();
  // The server stays silent, so only the limit can end this wait. Afterwards the request counts as
  // done, with an error.
  request->Wait(0.05);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
  EXPECT_TRUE(request->Done());
  EXPECT_NE(request->Error(), "");
}

TEST(Http, LocalFilesAreDoneAtOnce) {
  const TempFolder folder;
  // The name holds a real space and a literal "%20". Both ways of asking must take it as it
  // stands: decoded, it would name another file.
  engine::Files::Write(folder / "a b%20.txt", "content");
  for (const std::string prefix : {"", "file://"}) {
    const auto request = HttpRequest::Get(prefix + (folder / "a b%20.txt"));
    // Checked without a wait: a local file is read before Get returns.
    EXPECT_TRUE(request->Done());
    EXPECT_EQ(request->Error(), "");
    EXPECT_EQ(request->Text(), "content");

    const auto missing = HttpRequest::Get(prefix + (folder / "missing"));
    EXPECT_TRUE(missing->Done());
    EXPECT_NE(missing->Error(), "");
    EXPECT_TRUE(missing->Data().empty());
  }
}

// ---- certificates ----

namespace {

// Serves one TLS connection with a certificate that nobody has vouched for.
class SelfSignedServer {
 public:
  SelfSignedServer() {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>("localhost"), -1, -1, 0);
    // The issuer is the subject itself and the signature comes from its own key, so no known
    // authority stands behind the certificate.
    X509_set_issuer_name(certificate, name);
    X509_sign(certificate, key, EVP_sha256());
    SSL_CTX_use_certificate(context_, certificate);
    SSL_CTX_use_PrivateKey(context_, key);
    // The context holds its own references by now, so these calls give up only the constructor's.
    X509_free(certificate);
    EVP_PKEY_free(key);
    // Comes last, because Serve uses the context and the acceptor. The acceptor listens already,
    // so a client may connect before the thread gets to accept.
    thread_ = engine::StartThread([this] { Serve(); });
  }
  ~SelfSignedServer() {
    // Serve returns only after a client has connected, so a test that makes no connection would
    // hang here.
    thread_.join();
    SSL_CTX_free(context_);
  }

  std::string Url() const {
    return "https://localhost:" + std::to_string(acceptor_.local_endpoint().port()) + "/";
  }
  bool GotARequest() const { return gotARequest_; }

 private:
  void Serve() {
    auto socket = acceptor_.accept();
    SSL* link = SSL_new(context_);
    SSL_set_fd(link, static_cast<int>(socket.native_handle()));
    char byte = 0;
    // True only if the handshake succeeds and at least one byte of a request follows it.
    gotARequest_ = SSL_accept(link) == 1 && SSL_read(link, &byte, 1) == 1;
    SSL_free(link);
  }

  SSL_CTX* context_ = SSL_CTX_new(TLS_server_method());
  asio::io_context io_;
  // Port 0 lets the system choose a free one, which Url reads back.
  asio::ip::tcp::acceptor acceptor_{io_, {asio::ip::address_v4::loopback(), 0}};
  // Written by the serving thread and read by the test's.
  std::atomic<bool> gotARequest_ = false;
  std::thread thread_;
};

}  // namespace

TEST(Http, AnUnknownCertificateGetsNoRequest) {
  SelfSignedServer server;
  const auto request = Finished(HttpRequest::Get(server.Url()));
  // The error must speak of the certificate, so a failure of another kind, such as a refused
  // connection, doesn't pass.
  EXPECT_NE(request->Error().find("certificate"), std::string::npos) << request->Error();
  EXPECT_FALSE(server.GotARequest());
}
