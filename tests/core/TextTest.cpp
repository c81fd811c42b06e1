/*
 * Checks how times, amounts and ids are turned into text, how typed ids and bad words are treated,
 * and how the server's time is derived. Most tests send a table of inputs through one static
 * function and compare the texts. The time gap and the word list are static state: the time test
 * sets the clock before it measures the gap, and the word test clears the list around its change
 * of the asset root.
 */
#include <gtest/gtest.h>

#include <limits>

#include "core/time/TimeUtil.h"
#include "core/util/DirtyWordsUtil.h"
#include "core/util/MathUtil.h"
#include "core/util/StrUtil.h"
#include "engine/base/Loop.h"
#include "engine/scene/Resources.h"
#include "support/Folder.h"

namespace {
TEST(Texts, CountdownsAreNeverNegative) {
  // Hours don't wrap into days here: 360000 / 3600 = 100.
  const std::pair<int64_t, const char*> hms[] = {
      {0, "00:00:00"}, {35999, "09:59:59"}, {36000, "10:00:00"}, {360000, "100:00:00"}, {-5, "00:00:00"}};
  for (auto [seconds, text] : hms) EXPECT_EQ(TimeUtil::GetTimeString_hms(seconds), text) << seconds;
  const float kNan = std::numeric_limits<float>::quiet_NaN(),
              kInfinity = std::numeric_limits<float>::infinity();
  // Fractions of a second are cut, not rounded. In C++, converting NaN or infinity to an integer
  // is undefined, so they need a fixed result.
  const std::pair<float, const char*> ms[] = {{59.9f, "00:59"}, {600, "10:00"},  {6000, "100:00"},
                                              {-3, "00:00"},    {kNan, "00:00"}, {kInfinity, "00:00"}};
  for (auto [seconds, text] : ms) EXPECT_EQ(TimeUtil::GetTimeString_ms(seconds), text) << seconds;
  // The day part appears from exactly one day on: 90061000 ms are 86400000 ms and 3661 s, which is
  // one hour, one minute and one second.
  const std::pair<int64_t, const char*> colons[] = {{0, "00:00:00"},
                                                    {3723000, "01:02:03"},
                                                    {90061000, "1d 01:01:01"},
                                                    {86400000, "1d 00:00:00"},
                                                    {-1, "00:00:00"}};
  for (auto [mills, text] : colons) EXPECT_EQ(TimeUtil::GetTimeWithColonFormat(mills), text) << mills;
}

TEST(Texts, LargeAmountsAreShortened) {
  // The brief form cuts and the other one rounds: 1234567890 gives 1234M, but 1.235 B. The brief
  // form changes its unit late, so 9999999999 is still counted in M. Negative numbers are not
  // shortened.
  const std::tuple<int64_t, const char*, const char*> cases[] = {
      {-1500, "-1500", "-1,500"},
      {999, "999", "999"},
      {1500, "1K", "1,500"},
      {999999, "999K", "999,999"},
      {1000000, "1M", "1,000,000"},
      {1234567890, "1234M", "1.235 B"},
      {9999999999, "9999M", "10.000 B"},
      {10000000000, "10B", "10.000 B"},
      {1000500000000, "1000B", "1.001 T"},
      {1234567000000000000, "1234567000B", "1,234.567 KT"}};
  for (auto [number, brief, winnings] : cases) {
    EXPECT_EQ(MathUtil::GetNumByUnit(number), brief);
    EXPECT_EQ(MathUtil::GetNumByUnit_B(number), winnings);
  }
}

TEST(Texts, DigitsAreGroupedFromTheRight) {
  // A length that is a multiple of the span gets no leading dash, and a span of 0 leaves the text
  // unchanged.
  const std::tuple<const char*, int, const char*> cases[] = {
      {"12345678", 4, "1234-5678"}, {"123456789", 4, "1-2345-6789"}, {"1234", 4, "1234"}, {"12", 0, "12"}};
  for (auto [id, span, grouped] : cases) EXPECT_EQ(StrUtil::FormatInsertRight(id, "-", span), grouped);
}

TEST(Texts, AGroupedPlayerIdCanBeSearched) {
  // A dash is only removed from a number with four digits behind it. "14-12345" has five, and
  // "anna-1234" is not a number.
  const std::pair<const char*, const char*> cases[] = {
      {"141-2345", "1412345"}, {"1412345", "1412345"}, {"14-12345", "14-12345"}, {"anna-1234", "anna-1234"}};
  for (auto [typed, wanted] : cases) EXPECT_EQ(StrUtil::UngroupNumber(typed), wanted);
}

TEST(Texts, ServerTimeFollowsTheMeasuredGap) {
  loop().reset();
  loop().clock.wallMs = 1700000000000;
  TimeUtil::UpdateTimeGapMills(1800000000000);
  EXPECT_TRUE(TimeUtil::isServerTimeValid);
  for (int i = 0; i < 60; ++i) loop().step();  // one second
  EXPECT_NEAR(double(TimeUtil::CurrentTimeMills_Server()), 1800000001000, 1);
  const int64_t dayAgo = TimeUtil::CurrentTimeMills_Server() - TimeSpan::kMsPerDay;
  // Exactly 24 hours are not enough, but one millisecond more is. No step runs in between, so the
  // clock stands still.
  EXPECT_FALSE(TimeUtil::Over24HoursUntilNow(dayAgo));
  EXPECT_TRUE(TimeUtil::Over24HoursUntilNow(dayAgo - 1));
  EXPECT_EQ(TimeUtil::TimeSpanToNow_Server(dayAgo).Days(), 1);
}

TEST(Texts, BadWordsAreMaskedInAnyCase) {
  const std::string usualRoot = assetRoot();
  // Only CRLF separates entries, so a list whose line ends were converted would load as a single
  // entry.
  EXPECT_GT(DirtyWordsUtil::LoadData("Datas/DirtyWords").size(), 20u)
      << "the built-in list must keep its line ends (CRLF)";
  // Words are found anywhere in a text, so the list must not contain parts of names.
  for (const char* name : {"Siriporn", "Pornchai", "Therapist Tom", "Yamashita", "Slutsky", "Scunthorpe",
                           "Kyson", "Pussycat", "en retard", "Chan Fuk Ung", "барсука"})
    EXPECT_FALSE(DirtyWordsUtil::IsDirty(name)) << name;
  // Without this, `IsDirty` would go on using the list that it has loaded from the usual root.
  DirtyWordsUtil::ClearWordList();
  const Folder folder;
  // The game finds "Datas/NAME" in the file tables/NAME.txt. `IsDirty` loads "Datas/DirtyWords" on first use.
  folder.write("tables/DirtyWords.txt", "\r\nfoo\r\n\r\nbad apple\r\nЁж\r\n");
  folder.write("tables/Unix.txt", "foo\nbar\n");
  setAssetRoot(folder.path);
  EXPECT_EQ(DirtyWordsUtil::LoadData("Datas/Unix").size(), 1u) << "a line feed alone ends no line";
  EXPECT_TRUE(DirtyWordsUtil::IsDirty("xxFOoxx"));
  EXPECT_FALSE(DirtyWordsUtil::IsDirty(""));
  // Each character gets one star, not each byte: "Ёж" takes four bytes in UTF-8 but gives two
  // stars. The blank inside "Bad Apple" is masked too, which makes nine.
  EXPECT_EQ(DirtyWordsUtil::ReplaceIfDirty("é Foofoo, Bad Apple ёЖик ok"), "é ******, ********* **ик ok");
  setAssetRoot(usualRoot);
  DirtyWordsUtil::ClearWordList();
}

}  // namespace
