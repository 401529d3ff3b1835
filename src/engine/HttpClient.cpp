#include "engine/HttpClient.h"

#include <curl/curl.h>

#include <algorithm>
#include <deque>
#include <thread>
#include <unordered_map>

#include "base/Text.h"
#include "engine/Settings.h"

namespace {

constexpr size_t kLargestBody = 32 << 20, kLargestHeaders = 64 << 10;
// Each takes one of the files that the program may have open. The others wait, as part of their time.
constexpr size_t kMostAtOnce = 100;

using SteadyClock = std::chrono::steady_clock;

struct Transfer {
  Transfer(HttpRequest what, std::string trusts)
      : request(std::move(what)),
        trustedCertificate(std::move(trusts)),
        end(SteadyClock::now() + request.timeout) {}

  const HttpRequest request;
  const std::string trustedCertificate;
  const SteadyClock::time_point end;
  HttpAnswer answer;
  Later<HttpAnswer> later;
  curl_slist* headers = nullptr;
  size_t headerBytes = 0;
  char error[CURL_ERROR_SIZE] = "";

  ~Transfer() { curl_slist_free_all(headers); }
};

size_t TakeBody(char* data, size_t size, size_t count, void* to) {
  std::string& body = static_cast<Transfer*>(to)->answer.body;
  if (body.size() + size * count > kLargestBody) return 0;
  body.append(data, size * count);
  return size * count;
}

size_t TakeHeader(char* data, size_t size, size_t count, void* to) {
  Transfer& transfer = *static_cast<Transfer*>(to);
  const std::string_view line(data, size * count);
  if ((transfer.headerBytes += line.size()) > kLargestHeaders) return 0;
  if (const size_t colon = line.find(':'); colon != line.npos) {
    transfer.answer.headers.emplace_back(line.substr(0, colon), Trim(line.substr(colon + 1)));
  }
  return size * count;
}

// One thread runs all transfers.
class CurlClient : public HttpClient {
 public:
  CurlClient(const Settings& settings, std::function<void(std::function<void()>)> post)
      : settings_(settings), post_(std::move(post)) {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi_ = curl_multi_init();
  }

  ~CurlClient() override {
    ending_ = true;
    curl_multi_wakeup(multi_);
    if (thread_.joinable()) thread_.join();
    for (auto& [handle, transfer] : running_) {
      curl_multi_remove_handle(multi_, handle);
      curl_easy_cleanup(handle);
    }
    curl_multi_cleanup(multi_);
  }

  Later<HttpAnswer> Send(HttpRequest request) override {
    auto transfer = std::make_unique<Transfer>(std::move(request), settings_.Text("trustCertificate"));
    const Later<HttpAnswer> later = transfer->later;
    {
      const std::lock_guard lock(gate_);
      waiting_.push_back(std::move(transfer));
      if (!thread_.joinable()) thread_ = std::thread([this] { Loop(); });
    }
    curl_multi_wakeup(multi_);
    return later;
  }

 private:
  void Loop() {
    while (!ending_) {
      int active = 0;
      curl_multi_perform(multi_, &active);
      int left = 0;
      while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
        if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
      }
      StartWaiting();
      curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
    }
  }

  std::unique_ptr<Transfer> NextWaiting() {
    const std::lock_guard lock(gate_);
    if (waiting_.empty()) return nullptr;
    if (running_.size() >= kMostAtOnce && SteadyClock::now() < waiting_.front()->end) return nullptr;
    auto next = std::move(waiting_.front());
    waiting_.pop_front();
    return next;
  }

  void StartWaiting() {
    while (auto transfer = NextWaiting()) {
      const HttpRequest& request = transfer->request;
      const auto left =
          std::chrono::duration_cast<std::chrono::milliseconds>(transfer->end - SteadyClock::now());
      if (left <= 0ms) {
        transfer->answer.error = curl_easy_strerror(CURLE_OPERATION_TIMEDOUT);
        Answer(*transfer);
        continue;
      }
      for (const std::string_view header : Split(request.headers, '\n')) {
        if (!header.empty())
          transfer->headers = curl_slist_append(transfer->headers, std::string(header).c_str());
      }
      CURL* handle = curl_easy_init();
      curl_easy_setopt(handle, CURLOPT_URL, request.address.c_str());
      curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
      // A proxy that the machine names leads to the web. It reaches no website of ./run, and should not read
      // the passwords for it.
      if (StaysOnThisMachine(request.address)) curl_easy_setopt(handle, CURLOPT_PROXY, "");
      curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, static_cast<long>(left.count()));
      curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
      curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, transfer->error);
      // The machine's own are found in their folder all the same.
      if (!transfer->trustedCertificate.empty())
        curl_easy_setopt(handle, CURLOPT_CAINFO, transfer->trustedCertificate.c_str());
      curl_easy_setopt(handle, CURLOPT_HTTPHEADER, transfer->headers);
      curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, TakeBody);
      curl_easy_setopt(handle, CURLOPT_WRITEDATA, transfer.get());
      curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, TakeHeader);
      curl_easy_setopt(handle, CURLOPT_HEADERDATA, transfer.get());
      if (request.method != "GET") {
        curl_easy_setopt(handle, CURLOPT_CUSTOMREQUEST, request.method.c_str());
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE, static_cast<long>(request.body.size()));
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request.body.data());
      }
      curl_multi_add_handle(multi_, handle);
      running_.emplace(handle, std::move(transfer));
    }
  }

  void Finish(CURL* handle, CURLcode result) {
    const auto found = running_.find(handle);
    const std::unique_ptr<Transfer> transfer = std::move(found->second);
    running_.erase(found);
    long status = 0;
    if (result == CURLE_OK)
      curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    else
      transfer->answer = {.error = *transfer->error ? transfer->error : curl_easy_strerror(result)};
    transfer->answer.status = static_cast<int>(status);
    curl_multi_remove_handle(multi_, handle);
    curl_easy_cleanup(handle);
    Answer(*transfer);
  }

  void Answer(Transfer& transfer) {
    transfer.later.Deliver(std::move(transfer.answer));
    post_([later = transfer.later] { later.Arrived(); });
  }

  const Settings& settings_;
  std::function<void(std::function<void()>)> post_;
  CURLM* multi_;
  std::atomic<bool> ending_ = false;
  std::mutex gate_;
  std::deque<std::unique_ptr<Transfer>> waiting_;
  std::unordered_map<CURL*, std::unique_ptr<Transfer>> running_;
  std::thread thread_;
};

}  // namespace

std::string HeaderOf(const HttpHeaders& headers, std::string_view name) {
  std::string joined;
  for (const auto& [each, value] : headers) {
    if (!EqualIgnoreCase(each, name)) continue;
    if (!joined.empty()) joined += ',';
    joined += value;
  }
  return joined;
}

bool StaysOnThisMachine(const std::string& address) {
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
  char* host = nullptr;
  curl_url_set(parts.get(), CURLUPART_URL, address.c_str(), CURLU_GUESS_SCHEME);
  if (curl_url_get(parts.get(), CURLUPART_HOST, &host, 0) != CURLUE_OK) return false;
  const std::unique_ptr<char, decltype(&curl_free)> owned(host, curl_free);
  constexpr std::string_view kHere[] = {"127.0.0.1", "localhost", "[::1]"};
  return std::ranges::any_of(kHere, [host](std::string_view here) { return EqualIgnoreCase(host, here); });
}

std::unique_ptr<HttpClient> MakeHttpClient(const Settings& settings,
                                           std::function<void(std::function<void()>)> post) {
  return std::make_unique<CurlClient>(settings, std::move(post));
}
