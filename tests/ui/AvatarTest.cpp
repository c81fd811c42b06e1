#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "engine/io/Files.h"
#include "platform/Platform.h"
#include "support/Folder.h"
#include "support/HttpsServer.h"
#include "ui/avatar/AvatarMgr.h"

namespace {

struct ImageHost : Host {
  std::string address;
  std::optional<HostValue> Call(std::string_view method, std::span<const HostValue>) override {
    if (method == "internalGetWebAddr") return address;
    return {};
  }
};

TEST(Avatars, AnAvatarIsDownloadedOnceForAllRequests) {
  Folder folder;
  GameData::Restart();
  GameData::Instance();  // loads the data from the new folder
  ASSERT_TRUE(writePng({40, 40, std::vector<uint8_t>(40 * 40 * 4, 255)}, folder.path / "face.png"));
  std::string requestedPaths;
  HttpsServer server([&](const auto& request) -> HttpsServer::Answer {
    requestedPaths += request.path + " ";
    return {*readFile((folder.path / "face.png").string())};
  });
  auto host = std::make_unique<ImageHost>();
  host->address = server.Url("");
  Platform::Init(std::move(host));

  AvatarMgr avatars;
  // Owns the callbacks, like a row of a list that shows the avatar.
  struct : Alive {
  } row;
  constexpr auto kFacebookId = "a/b?c";  // with characters that a URL must encode
  int receivedCount = 0, missingCount = 0;
  const auto count = [&](std::shared_ptr<Texture> image) {
    if (image && image->width() == AvatarMgr::DefaultAvatarSize)
      ++receivedCount;
    else
      ++missingCount;
  };
  avatars.DownloadAvatar("7", Var::INVALID_FACEBOOK_ID, row, count);
  EXPECT_EQ(missingCount, 1) << "a player without an avatar must get an answer at once";
  {
    struct : Alive {
    } closedRow;  // is destroyed before the image arrives, so its callback must not be called
    avatars.DownloadAvatar("8", kFacebookId, closedRow, count);
  }
  avatars.DownloadAvatar("8", kFacebookId, row, count);
  avatars.DownloadAvatar("8", kFacebookId, row, count);
  // Waits for three answers: the missing avatar above, and the image for each of the last two requests.
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::minutes(3);
  while (receivedCount + missingCount < 3 && std::chrono::steady_clock::now() < deadline) {
    loop().step();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  avatars.DownloadAvatar("8", kFacebookId, row, count);  // from the cache
  EXPECT_EQ(receivedCount, 3);
  EXPECT_EQ(missingCount, 1);
  EXPECT_EQ(requestedPaths, "/a%2Fb%3Fc/picture?width=120&height=120 ");
  Platform::Init();
}
}  // namespace
