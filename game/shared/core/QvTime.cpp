#include "game/shared/core/QvTime.h"

#include <numeric>
#include <random>

#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Sockets.h"
#include "engine/platform/WebRequest.h"

namespace StandardModule::Utils {
namespace {

constexpr size_t ntpSize = 48, maxDaytimeSize = 1024;
constexpr float ntpConnectTimeout = 0.8f, daytimeConnectTimeout = 1, answerTimeout = 3, webTimeout = 3;  // seconds
constexpr int maxDaytimeServers = 3;  // asked one after the other
constexpr int64_t ticksPerMillisecond = TimeSpan::perSecond / 1000;

int Number(const std::vector<std::string>& parts, size_t index) {
  const auto number = index < parts.size() ? ParseInteger(parts[index]) : std::nullopt;
  if (!number || *number < 0 || *number > 9999) throw std::invalid_argument("serverResponse is not a time");
  return int(*number);
}

uint32_t BigEndian(std::string_view bytes, size_t offset) {
  uint32_t number = 0;
  for (size_t i = offset; i < offset + 4; ++i) number = number << 8 | uint8_t(bytes[i]);
  return number;
}

}  // namespace

// Throws if the server says that it doesn't know the time. The last eight bytes are the time of the answer: seconds
// since 1900, and the fraction of a second times 2^32.
DateTime QvTime::GetDateTimeFromNtpResponse(std::string_view ntpData) {
  if (ntpData.size() < ntpSize) throw std::invalid_argument("the answer is too short");
  const bool unsynchronised = uint8_t(ntpData[0]) >> 6 == 3 || ntpData[1] == 0;  // leap indicator 3, or stratum 0
  uint64_t seconds = BigEndian(ntpData, 40);
  const uint64_t fraction = BigEndian(ntpData, 44);
  if (unsynchronised || seconds == 0) throw std::invalid_argument("the server has no time to give");
  if (seconds < 1ull << 31) seconds += 1ull << 32;  // they start again at 0 in 2036
  const uint64_t milliseconds = seconds * 1000 + (fraction * 1000 >> 32);
  return DateTime(1900, 1, 1, 0, 0, 0, TimeKind::Utc) + TimeSpan{int64_t(milliseconds) * ticksPerMillisecond};
}

DateTime QvTime::GetTimeFromNtpServer(const std::vector<std::string>& servers, uint16_t port) {
  if (servers.empty()) throw std::invalid_argument("GetTimeFromNtpServer requires at least one NTP server name");
  for (const std::string& name : servers) try {
      Socket socket = Socket::Udp(name, port, ntpConnectTimeout);
      constexpr char clientRequest = 0x1B;  // version 3 of the protocol, client mode
      socket.Send(std::string(1, clientRequest) + std::string(ntpSize - 1, '\0'));
      return GetDateTimeFromNtpResponse(socket.Receive(ntpSize, answerTimeout));
    } catch (const std::exception& error) {
      LogWarning("Pulling time from NTP server {} failed: {}", name, error.what());
    }
  return {};
}

// "60842 25-06-16 12:30:05 50 0 0 123.4 UTC(NIST) *": day, date, time, summer time, leap second, health (0 = healthy).
DateTime QvTime::GetDateTimeFromNistResponse(std::string_view nistResponse) {
  if (nistResponse.empty()) throw std::invalid_argument("serverResponse is null or empty");
  const std::vector<std::string> parts = SplitAt(nistResponse, ' ');
  if (parts.size() < 6) throw std::invalid_argument("serverResponse does not have enough spaces");
  if (parts[5] != "0") throw std::invalid_argument("serverResponse is not healthy");
  const std::vector<std::string> date = SplitAt(parts[1], '-'), time = SplitAt(parts[2], ':');
  return DateTime(2000 + Number(date, 0), Number(date, 1), Number(date, 2), Number(time, 0), Number(time, 1),
                  Number(time, 2), TimeKind::Utc);
}

DateTime QvTime::GetTimeFromNistServer(const std::vector<std::string>& servers, uint16_t port) {
  if (servers.empty()) throw std::invalid_argument("GetTimeFromNistServer requires at least one Nist server name");
  const int serverCount = int(servers.size());
  for (const int index : GetUniqueRandomNumber(serverCount, std::min(serverCount, maxDaytimeServers))) {
    const std::string& name = servers[index];
    try {
      Socket socket = Socket::Tcp(name, port, daytimeConnectTimeout);
      return GetDateTimeFromNistResponse(socket.ReceiveAll(maxDaytimeSize, answerTimeout));
    } catch (const std::exception& error) {
      LogWarning("Pulling time from {} failed: {}", name, error.what());
    }
  }
  return {};
}

DateTime QvTime::GetTimeFromHttp(const std::string& url) {
  const auto request = WebRequest::Get(url);
  request->SetHeader("User-Agent", Device::productName + "/" + Device::version);  // some servers require it
  request->timeout = webTimeout;
  request->Send();
  while (!request->Done()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  if (request->Result() != WebResult::Success) throw std::runtime_error(request->Error());
  const auto time = DateTime::Parse(request->Header("Date"));
  if (!time) throw std::runtime_error("the answer has no date");
  const double age = double(ParseInteger(request->Header("Age")).value_or(0));  // seconds since a cache stored it
  return (time->Kind() == TimeKind::Unspecified ? time->As(TimeKind::Utc) : time->ToUtc()).AddSeconds(age);
}

// Also runs on worker threads, so it doesn't use the game's own random numbers: a seed has to reproduce those.
std::vector<int> QvTime::GetUniqueRandomNumber(int maxNumExclusive, int size) {
  if (maxNumExclusive < size) throw std::invalid_argument("there are not that many different numbers");
  std::vector<int> numbers(size_t(std::max(0, maxNumExclusive)));
  std::iota(numbers.begin(), numbers.end(), 0);
  std::shuffle(numbers.begin(), numbers.end(), std::mt19937(std::random_device{}()));
  numbers.resize(size_t(size));
  return numbers;
}

}  // namespace StandardModule::Utils
