#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "data/GameData.h"
#include "engine/io/Files.h"
#include "platform/Platform.h"
#include "support/Folder.h"
#include "support/HttpsServer.h"
#include "ui/avatar/AvatarMgr.h"

namespace {

struct PictureHost : Host {
  std::string address;
  std::optional<HostValue> Call(std::string_view method, std::span<const HostValue>) override {
    if (method == "internalGetWebAddr") return address;
    return {};
  }
};

TEST(Avatars, AnAvatarIsDownloadedOnceForAllRequests) {
  Folder folder;
  setDataFolder(folder.path);
  GameData::Restart();
  GameData::Instance();
  ASSERT_TRUE(writePng({40, 40, std::vector<uint8_t>(40 * 40 * 4, 255)}, folder.path / "face.png"));
  std::string asked;
  HttpsServer server([&](const auto& request) -> HttpsServer::Answer {
    asked += request.path + " ";
    return {*readFile((folder.path / "face.png").string())};
  });
  auto host = std::make_unique<PictureHost>();
  host->address = server.Url("");
  Platform::Init(std::move(host));

  AvatarMgr pictures;
  struct : Alive {
  } row;
  int came = 0, none = 0;
  const auto count = [&](std::shared_ptr<Texture> picture) {
    picture && picture->width() == AvatarMgr::DefaultAvatarSize ? ++came : ++none;
  };
  pictures.DownloadAvatar("7", "undefined", row, count);
  EXPECT_EQ(none, 1) << "a player without an avatar must get an answer at once";
  {
    struct : Alive {
    } closed;
    pictures.DownloadAvatar("8", "a/b?c", closed, count);
  }
  pictures.DownloadAvatar("8", "a/b?c", row, count);
  pictures.DownloadAvatar("8", "a/b?c", row, count);
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
  while (came + none < 3 && std::chrono::steady_clock::now() < end) {
    loop().step();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  pictures.DownloadAvatar("8", "a/b?c", row, count);
  EXPECT_EQ(came, 3);
  EXPECT_EQ(none, 1);
  EXPECT_EQ(asked, "/a%2Fb%3Fc/picture?width=120&height=120 ");
  Platform::Init();
}
}  // namespace
