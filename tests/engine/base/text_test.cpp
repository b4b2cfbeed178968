// Values that are written as text and read back: dates, numbers, encrypted and compressed data.
#include <gtest/gtest.h>

#include <climits>

#include "engine/base/Crypto.h"
#include "engine/base/Format.h"
#include "engine/base/Gzip.h"

using namespace engine;

TEST(DateTime, FollowsTheCalendar) {
  const struct {
    DateTime moment;
    const char* text;
  } cases[] = {
      {DateTime(), "0001-01-01 00:00:00"},
      {DateTime(639'028'224'000'000'000), "2026-01-01 00:00:00"},
      {DateTime(2024, 2, 29, 23, 59, 59).AddSeconds(1), "2024-03-01 00:00:00"},
      {DateTime(2023, 12, 31).AddDays(1), "2024-01-01 00:00:00"},
      {DateTime(2023, 1, 31).AddMonths(1), "2023-02-28 00:00:00"},
      {DateTime(2024, 1, 15).AddMonths(-1), "2023-12-15 00:00:00"},
      {DateTime(1, 1, 1).AddMonths(-13), "0001-01-01 00:00:00"},
      {DateTime(9999, 12, 1).AddMonths(INT_MAX), "9999-12-01 00:00:00"},
      {DateTime(2000, 2, 28).AddDays(1), "2000-02-29 00:00:00"},
      {DateTime(1900, 2, 28).AddDays(1), "1900-03-01 00:00:00"},
      {DateTime::FromUnixSeconds(0), "1970-01-01 00:00:00"},
      {DateTime(INT64_MAX), "9999-12-31 23:59:59"},
  };
  for (const auto& c : cases) EXPECT_EQ(c.moment.Text("yyyy-MM-dd HH:mm:ss"), c.text);
  for (int64_t day = 0; day < 3'652'059; day += 97) {  // there and back, through all years
    const DateTime moment(day * TimeSpan::perDay);
    ASSERT_EQ(DateTime(moment.Year(), moment.Month(), moment.Day()), moment);
  }
  EXPECT_THROW(DateTime(2023, 2, 29), std::out_of_range);
}

TEST(DateTime, ParsesTheFormatsOfServersAndFiles) {
  const DateTime noon(2024, 3, 1, 12, 0, 0, TimeKind::Utc);
  for (const char* text : {"2024-03-01T12:00:00Z", "2024-03-01T14:00:00+02:00", "03/01/2024 12:00:00",
                           "Fri, 01 Mar 2024 12:00:00 GMT", "2024-03-01T12:00:00.0000000Z"})
    EXPECT_EQ(DateTime::Parse(text), noon) << text;
  for (const char* text : {"", "2024-13-01", "2024-03-01T25:00:00", "yesterday", "2024-03-01x", "02/30/2024 00:00:00"})
    EXPECT_FALSE(DateTime::Parse(text)) << text;
  EXPECT_EQ(DateTime::Parse("20240301_120000", "yyyyMMdd_HHmmss"), noon);
  EXPECT_EQ(DateTime::FromPacked(noon.Packed()).Kind(), TimeKind::Utc);
  EXPECT_EQ(DateTime::FromPacked(noon.Packed()), noon);
}

TEST(Format, FormatsNumbersDatesAndText) {
  const struct {
    std::string filled, expected;
  } cases[] = {
      {Format("{0} of {1}", 3, "ten"), "3 of ten"},
      {Format("{0:F2} {1:F0} {0:F1}", 2.675, 0.5), "2.68 1 2.7"},
      {Format("{0:F2}", 1.005f), "1.01"},
      {Format("{0:F1}", -0.04), "0.0"},
      {Format("{0:F1}", 9.96), "10.0"},
      {Format("{0:N0} {1:n0}", 1234567, -999.5), "1,234,567 -1,000"},
      {Format("{0:D2}:{1:D2}", 5, -5), "05:-05"},
      {Format("{0:00} {1:0.#} {2:#,##0}", 7.4, 2.04, 12345), "07 2 12,345"},
      {Format("{0:P0}", 0.256), "26 %"},
      {Format("{0,5}|{0,-5}|", "ab"), "   ab|ab   |"},
      {Format("{0:yyyyMMdd} {1:mm\\:ss}", DateTime(2024, 3, 1), TimeSpan::Seconds(75)), "20240301 01:15"},
      {Format("{{0}} {1} {x} { }", "a"), "{0} {1} {x} { }"},
      {Format("{0} {1} {2}", 0.1f, 1e21, true), "0.1 1e+21 True"},
  };
  for (const auto& c : cases) EXPECT_EQ(c.filled, c.expected);
  EXPECT_EQ(FirstCharacters("añb", 2), "añ");
  EXPECT_EQ(SplitAt("a,,b,", ','), (std::vector<std::string>{"a", "", "b"}));
  EXPECT_TRUE(SplitAt("", ',').empty());
  EXPECT_EQ(UpperCase("Zwei für Zoë ÷ 2"), "ZWEI FÜR ZOË ÷ 2");

  numberSigns = {'.', ','};  // as in German; formats that programs read don't use them
  EXPECT_EQ(Format("{0:N0} {1:N2} {2:0.##} {3:F2} {4}", 1234567, -1234.5, 1.31, 1.5, 0.5),
            "1.234.567 -1.234,50 1,31 1.50 0.5");
}

TEST(Crypto, DecodesItsOwnOutputAndRejectsOtherInput) {
  EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  EXPECT_EQ(ToHex(Pbkdf2("password", "salt", 2, 20)), "ea6c014dc72d6f8ccd1ed92ace1d41f0d8de8957");  // RFC 6070
  const std::string key(32, 'k'), iv(16, 'i'), secret = "coins: 100";
  const std::string cipher = AesEncrypt(secret, key, iv);
  EXPECT_EQ(AesDecrypt(cipher, key, iv), secret);
  EXPECT_NE(AesDecrypt(cipher, std::string(32, 'x'), iv), secret);
  EXPECT_FALSE(AesDecrypt(cipher.substr(1), key, iv));
  for (const std::string data : {"", "a", "ab", "abc", "\xff\x01"}) EXPECT_EQ(FromBase64(ToBase64(data)), data);
  for (const char* text : {"a", "ab=c", "====", "ab!="}) EXPECT_FALSE(FromBase64(text)) << text;
  EXPECT_EQ(EscapeUrl({"a b\0ü-", 7}), "a%20b%00%C3%BC-");

  const std::string packed = Gzip(std::string(100'000, 'z'));
  EXPECT_EQ(Gunzip(packed), std::string(100'000, 'z'));
  EXPECT_FALSE(Gunzip(packed, 99'999));
  EXPECT_FALSE(Gunzip(packed.substr(0, packed.size() - 9)));
  EXPECT_FALSE(Gunzip("no gzip"));
}
