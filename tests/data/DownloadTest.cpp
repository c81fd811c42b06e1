/*
 * Runs downloads against an HTTPS server inside the test and checks the data folder, the loaded
 * tables and the callbacks. `Downloads` answers each request from the map `files`: a test fills
 * the map, requests files from `AssetUpdateManager` or `ResourcesCtr`, and steps the game until a
 * callback or a status reports the end. Both managers are singletons, so the fixture discards the
 * file list, and the tests of `ResourcesCtr` call `Release` before their first check. Other tests
 * give damaged or oversized bundles and packages directly to the code that reads them.
 */
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <map>
#include <thread>

#include "Device.h"
#include "core/values/Var.h"
#include "data/downloads/AssetUpdateManager.h"
#include "data/downloads/ResourcesCtr.h"
#include "data/resources/CueLook.h"
#include "data/resources/ObjResourceMgr.h"
#include "data/tables/play/ExpData.h"
#include "engine/draw/Atlas.h"
#include "engine/io/Unpack.h"
#include "engine/scene/Resources.h"
#include "proto/poolproto.h"
#include "support/HttpsServer.h"
#include "support/Packed.h"

using namespace std::chrono_literals;

namespace {

class Downloads : public Device {
 protected:
  Downloads()
      : server([this](const auto& request) {
          // Cuts off the query, so that the map needs only the plain path. `at` throws for a path
          // that the test has not prepared.
          return files.at(request.path.substr(0, request.path.find('?')));
        }) {
    Start();
    // The manager outlives the test, so it could still hold the list for the data folder of an
    // earlier one.
    AssetUpdateManager::Instance().DiscardFileList();
  }

  /// Steps the game until `isDone` returns true. The game's clock runs fifty times as fast as real time, but
  /// at most 0.2 s per step, so that the server can keep up.
  template <class Test>
  void StepUntil(Test isDone) {
    using Clock = std::chrono::steady_clock;
    // The limit of one minute is real time, so a download that never ends fails the test instead
    // of blocking it.
    const auto start = Clock::now();
    for (auto last = start; !isDone() && last - start < std::chrono::minutes(1);) {
      std::this_thread::yield();
      const auto now = Clock::now();
      // `std::exchange` stores the new time and returns the previous one, so `passed` is the real
      // time since the last round.
      const std::chrono::duration<float> passed = now - std::exchange(last, now);
      // A round of 1 ms advances the game by 0.05 s. From 4 ms on, the limit of 0.2 s applies.
      loop().step(std::min(passed.count() * 50, 0.2f));
    }
    // A failed `ASSERT_TRUE` only leaves this function; the test that called it goes on.
    ASSERT_TRUE(isDone()) << "not finished within a minute";
  }
  /// Returns a line for each file that could not be downloaded.
  template <class File>
  std::string DownloadNow(std::vector<File> requested) {
    bool isDone = false;
    std::string errors;
    AssetUpdateManager::Instance().DownloadFiles(std::move(requested), [&](const auto& failures) {
      isDone = true;
      for (const auto& failure : failures) errors += failure.Name + ": " + failure.Reason + "\n";
    });
    // The callback writes to local variables of this function, so the function has to wait for it
    // here.
    StepUntil([&] { return isDone; });
    return errors;
  }

  // Declared before `server` and therefore destroyed after it, because the server's handler reads
  // this map.
  std::map<std::string, HttpsServer::Answer> files;
  HttpsServer server;
};

/// A valid table with one row. The built-in table has more.
const std::string kExpTable = "new[sp]\n1,[sp]\nm_Id,m_Value,[sp]\n0,777,[sp]\n";

TEST_F(Downloads, ADownloadedTableIsLoadedAndListed) {
  // An earlier version of the game has copied a built-in table with the same text to the data folder. The
  // game replaces such copies, but must keep the download.
  builtInCopies().Add(TableFile("Exp"), kExpTable);
  builtInCopies().Write();
  files["/Exp.txt"] = {kExpTable};
  auto url = server.Url("/Exp.txt");
  url.replace(0, 5, "http");  // the server may write http: the game uses https
  auto digest = md5Of(kExpTable);
  for (char& c : digest) c = char(std::toupper(c));  // some servers send upper case
  EXPECT_EQ(DownloadNow(std::vector<ConfigFileInfo>{{{"Exp", digest, url}}}), "");
  // The built-in table has 200 rows, so a single row proves that the download was loaded.
  EXPECT_EQ(ExpData::Datas().size(), 1);
  EXPECT_EQ(readFile(TableFile("Exp")), kExpTable);
  std::vector<std::string> listedDigests;
  for (const auto& file : AssetUpdateManager::Instance().LocalConfigFileInfoList())
    if (file.Name == "Exp.txt") listedDigests.push_back(file.MD5);
  // `digest` is in upper case by now: the list keeps the spelling of the server and names the file
  // just once.
  EXPECT_EQ(listedDigests, std::vector{digest});
}

TEST_F(Downloads, ABatchEndsAndNamesEachFailure) {
  const auto before = readFile(TableFile("Exp"));
  files["/good"] = {kExpTable};
  files["/gone"] = {.status = 404};
  files["/cut"] = {.body = kExpTable, .missingBytes = 1000};
  files["/hangs"] = {.hangs = true};
  const auto digest = md5Of(kExpTable);
  // The first file is complete, but its digest belongs to another text. The second name would
  // leave the folder, and "Share" has an address that is not on a web server. "Table" comes last
  // and is good, which shows that the failures before it don't stop the batch.
  const auto result = DownloadNow(std::vector<ConfigFileInfo>{
      {{"Exp", md5Of("something else"), server.Url("/good")}},
      {{"../../escaped", digest, server.Url("/good")}},
      {{"VsMode", digest, server.Url("/gone")}},
      {{"Cue", digest, server.Url("/cut")}},
      {{"Spin", digest, server.Url("/hangs")}},
      {{"Share", digest, "file:///etc/passwd"}},
      {{"Table", digest, server.Url("/good")}},
  });
  for (const char* fault : {"Exp: its digest is", "../../escaped: refused", "VsMode: status 404",
                            "Cue: ", "Spin: no progress for 15 seconds", "Share: refused"})
    EXPECT_NE(result.find(fault), std::string::npos) << fault << " is missing in\n" << result;
  EXPECT_EQ(result.find("Table:"), std::string::npos);
  EXPECT_EQ(readFile(TableFile("Exp")), before) << "an unverified file has replaced the good copy";
  EXPECT_EQ(ExpData::Datas().size(), 200) << "an unverified table was loaded";
  EXPECT_EQ(readFile(TableFile("Table")), kExpTable);
  EXPECT_FALSE(fileExists(folder + "/escaped.txt") || fileExists(folder + "/Resources/escaped.txt"));
  EXPECT_EQ(listFiles(folder + "/Resources/Config", ".part").size(), 0u);
  constexpr int kRetriedFiles = 4;  // wrong digest, status 404, cut, hangs
  constexpr int kAttempts = 5, kGoodFiles = 1;
  // 4 * 5 + 1 = 21. The two refused files must not cause a request, so they don't appear in the
  // sum.
  EXPECT_EQ(server.RequestCount(), kRetriedFiles * kAttempts + kGoodFiles);
}

TEST_F(Downloads, SeveralRequestsForAFileShareOneDownload) {
  const std::string newerTable = kExpTable + "1,888,[sp]\n";
  const auto package = Packed("a cue");
  files["/Exp.txt"] = {kExpTable};
  files["/newer.txt"] = {newerTable};
  files["/Cue10005.zip"] = {package};
  const ConfigFileInfo table{{"Exp", md5Of(kExpTable), server.Url("/Exp.txt")}};
  const ConfigFileInfo newer{{"Exp", md5Of(newerTable), server.Url("/newer.txt")}};
  // The digest is that of the package, not of the bundle that is unpacked from it.
  const auto cue = CueFileInfo({"Cue10005", md5Of(package), server.Url("/Cue10005.zip")});
  int doneCount = 0, failures = 0;
  const auto count = [&](const auto& failed) {
    ++doneCount;
    failures += int(failed.size());
  };
  auto& manager = AssetUpdateManager::Instance();
  for (int login = 0; login < 3; ++login) {  // two more logins after a lost connection
    manager.DownloadFiles(std::vector{table}, count);
    manager.DownloadFiles(std::vector{cue}, count);
  }
  manager.DownloadFiles(std::vector{newer}, count);
  // Each of the seven requests gets its own call of `count`, even if it shares its download with
  // others.
  StepUntil([&] { return doneCount == 3 * 2 + 1; });  // two requests for each login, and the newer table
  EXPECT_EQ(failures, 0);
  // The three are the older table, the newer table and the cue.
  EXPECT_EQ(server.RequestCount(), 3) << "each version of each file must be downloaded once";
  EXPECT_EQ(readFile(TableFile("Exp")), newerTable) << "the version that was requested last must stay";
  EXPECT_EQ(readFile(cue.DecompressPath()), "a cue");
}

TEST_F(Downloads, AMissingBundleIsUnpackedFromItsPackageAgain) {
  const std::string bundle(100000, 'b');
  const auto package = Packed(bundle);
  files["/Cue10005.zip"] = {package};
  files["/broken.zip"] = {package.substr(0, package.size() / 2)};
  const auto cue = CueFileInfo({"Cue10005", md5Of(package), server.Url("/Cue10005.zip")});
  // The digest is taken from the cut package, so the download itself passes the check and the
  // fault only appears during the unpacking.
  const auto broken = CueFileInfo({"Cue10003", md5Of(files["/broken.zip"].body), server.Url("/broken.zip")});
  EXPECT_EQ(DownloadNow(std::vector{cue, broken}), "Cue10003: cannot unpack it: it ends too early\n");
  EXPECT_EQ(readFile(cue.DecompressPath()), bundle);
  EXPECT_FALSE(fileExists(broken.DecompressPath()));
  EXPECT_TRUE(AssetUpdateManager::IsPresent(cue));

  // Only the bundle is removed; its package stays on the device, so no new request is needed.
  removeFile(cue.DecompressPath());
  const int requests = server.RequestCount();
  EXPECT_FALSE(AssetUpdateManager::IsPresent(cue));
  EXPECT_EQ(DownloadNow(std::vector{cue}), "");
  EXPECT_EQ(readFile(cue.DecompressPath()), bundle);
  EXPECT_EQ(server.RequestCount(), requests) << "the package was downloaded again";

  // A full disk or a crash has prevented the unpacking of the next version.
  const auto newer = Packed("newer");
  // The new package is written without being unpacked, which leaves the bundle of the previous
  // version beside it.
  writeFile(cue.LocalPath(), newer);
  // Makes the bundle clearly older than its package. Without this, both files could get almost the
  // same time.
  std::filesystem::last_write_time(cue.DecompressPath(), std::filesystem::file_time_type::clock::now() - 1h);
  const auto next = CueFileInfo({"Cue10005", md5Of(newer), server.Url("/Cue10005.zip")});
  // The package already has the right digest, so only the old bundle can show that something is
  // left to do.
  EXPECT_FALSE(AssetUpdateManager::IsPresent(next));
  // The server still holds the first package under this address, so "newer" can only come from the
  // package on the device.
  EXPECT_EQ(DownloadNow(std::vector{next}), "");
  EXPECT_EQ(readFile(next.DecompressPath()), "newer");
  EXPECT_TRUE(AssetUpdateManager::IsPresent(next));
}

TEST_F(Downloads, TheResourceCheckDownloadsMissingFilesAndEndsOnce) {
  const auto package = Packed("a picture");
  files["/Update_Info.zip"] = {package};
  std::vector<CCFileItem> items(3);
  constexpr int kUnknownKind = 2;
  // Only the first file may be requested: the second name would leave the folder, and the third
  // file has a kind that the game doesn't know.
  const char* names[] = {"Update_Info.png", "../evil.png", "music.ogg"};
  const int kinds[] = {ResourcesCtr::kTexture, ResourcesCtr::kTexture, kUnknownKind};
  for (size_t i = 0; i < items.size(); ++i) {
    items[i].set_name(names[i]);
    items[i].set_md5(i == 0 ? md5Of(package) : "x" + std::to_string(i));
    items[i].set_url(server.Url("/Update_Info.zip"));
    items[i].set_rs_type_type(kinds[i]);
  }
  auto& resources = ResourcesCtr::Instance();
  // Forgets the checks of earlier tests. After a complete one, `DownloadResources` would call back
  // at once and check nothing.
  resources.Release();
  Alive listener;
  std::vector<std::string> requested;
  int received = 0, doneCount = 0;
  bool hasOldCallbackRun = false;
  resources.onDownloadListReady.AddListener(listener, [&](const auto& files) {
    for (const auto& file : files) requested.push_back(file.Name);
  });
  resources.onFileDownloaded.AddListener(listener, [&](const auto&) { ++received; });
  resources.DownloadResources(items, [&] { hasOldCallbackRun = true; });
  resources.DownloadResources(items, [&] { ++doneCount; });  // during the check: replaces the callback
  StepUntil([&] { return doneCount > 0; });
  EXPECT_EQ(doneCount, 1);
  EXPECT_FALSE(hasOldCallbackRun);
  // The extension is removed from the name on the way from the item to the request.
  EXPECT_EQ(requested, std::vector<std::string>{"Update_Info"});
  EXPECT_EQ(received, 1);
  EXPECT_EQ(resources.Status(), ResourcesCtr::RsCheckStatus::CheckOver);
  resources.DownloadResources(items, [&] { ++doneCount; });
  EXPECT_EQ(doneCount, 2) << "after a complete check, the callback must run at once";
}

/// Otherwise the player would see no festival until the game is started again.
TEST_F(Downloads, TheNextLoginDownloadsWhatHasFailed) {
  const auto package = Packed("a picture that comes late");
  CCFileItem item;
  item.set_name("News.png");
  item.set_md5(md5Of(package));
  item.set_url(server.Url("/News.zip"));
  item.set_rs_type_type(ResourcesCtr::kTexture);
  auto& resources = ResourcesCtr::Instance();
  resources.Release();
  // The first round is a login while the server answers with status 503, the second one a login
  // after it has recovered.
  for (const bool isServerReady : {false, true}) {
    files["/News.zip"] = isServerReady ? HttpsServer::Answer{package} : HttpsServer::Answer{.status = 503};
    bool isDone = false;
    // The callback must come in both rounds: a failed download must not keep the player waiting.
    resources.DownloadResources(std::vector{item}, [&] { isDone = true; });
    StepUntil([&] { return isDone; });
    EXPECT_EQ(AssetUpdateManager::IsPresent(TextureFileInfo({"News", item.md5()})), isServerReady);
    using Status = ResourcesCtr::RsCheckStatus;
    // After a failure the status returns to `None`, so that the next login checks again.
    // `CheckOver` would end the matter, because later calls then only run their callback.
    EXPECT_EQ(resources.Status(), isServerReady ? Status::CheckOver : Status::None);
  }
}

/// The connection was lost during the first downloads, and they failed only after the next login.
TEST_F(Downloads, ALoginDuringACheckThatFailsRepeatsTheCheck) {
  const auto package = Packed("a picture that comes later");
  CCFileItem item;
  item.set_name("Later.png");
  item.set_md5(md5Of(package));
  item.set_url(server.Url("/Later.zip"));
  item.set_rs_type_type(ResourcesCtr::kTexture);
  files["/Later.zip"] = {.status = 503};
  auto& resources = ResourcesCtr::Instance();
  resources.Release();
  const Alive listener;
  int checkCount = 0;
  // The list is reported once for each check. The good answer is put in place only when the second
  // check begins, so the first one is sure to fail.
  resources.onDownloadListReady.AddListener(listener, [&](auto&) {
    if (++checkCount == 2) files["/Later.zip"] = {package};
  });
  // No step runs between the two calls, so the second login arrives while the first check is still
  // going on.
  for (int login = 0; login < 2; ++login) resources.DownloadResources(std::vector{item}, {});
  // Both calls pass an empty callback, so the end can only be seen in the status.
  StepUntil([&] { return resources.Status() != ResourcesCtr::RsCheckStatus::Checking; });
  EXPECT_EQ(checkCount, 2);
  EXPECT_TRUE(AssetUpdateManager::IsPresent(TextureFileInfo({"Later", item.md5()})));
}

TEST_F(Downloads, ADownloadedAtlasShowsItsCues) {
  const auto image = folder + "/page.png";
  // 4 x 4 pixels with 4 bytes each make 64 bytes.
  ASSERT_TRUE(writePng({4, 4, std::vector<uint8_t>(64, 255)}, image));
  const std::string name = "PromotCueAtlas_10000_10010";  // for the cues 10000 to 10010
  const std::string page = *readFile(image);
  const std::string atlas =
      R"({"pages":["page.png"],"sprites":{"Cue10005":{"size":[4,4],"at":[0,0,4,4],"trim":[0,0]}}})";
  // A bundle: its mark, the size of the index, the index (position and size of each file), the files.
  const std::string index = "{\"" + name + ".atlas\":[0," + std::to_string(atlas.size()) +
                            "],\"page.png\":[" + std::to_string(atlas.size()) + "," +
                            std::to_string(page.size()) + "]}";
  // The size of the index takes four bytes, lowest byte first. This index is shorter than 128
  // bytes, so the first byte can hold it and the other three are 0.
  const auto bundle = "FMB1" + std::string{char(index.size()), 0, 0, 0} + index + atlas + page;
  const auto file = AtlasFileInfo({name}).DecompressPath();

  auto& resources = ResourcesCtr::Instance();
  for (const bool isComplete : {false, true}) {
    // The first round lacks the last byte of the bundle, which is enough to make it damaged.
    writeFile(file, isComplete ? bundle : bundle.substr(0, bundle.size() - 1));
    resources.Release();
    bool isDone = false;
    // The list is empty, so nothing is downloaded and the callback runs within the call. The check
    // still loads the atlases that are in the data folder.
    resources.DownloadResources(std::vector<CCFileItem>(), [&] { isDone = true; });
    ASSERT_TRUE(isDone);
    EXPECT_EQ(resources.CueAtlas(10005) != nullptr, isComplete);
    EXPECT_EQ(fileExists(file), isComplete)
        << "a damaged atlas must be deleted, so that it is downloaded again";
  }
  const auto firstVersion = resources.CueAtlas(10005);
  EXPECT_TRUE(firstVersion->find("Cue10005"));
  resources.OnFileDownloaded(AtlasFileInfo({name, "digest of a new version"}));
  resources.LoadAtlases();
  // The file on the device is the same as before, so only the different pointer shows that the
  // atlas was loaded again.
  EXPECT_NE(resources.CueAtlas(10005), firstVersion);
  // The name of the atlas ends its range at 10010, so 10011 is the first cue after it.
  EXPECT_FALSE(resources.CueAtlas(10011));

  EXPECT_EQ(ObjResourceMgr::GetCueObjTemplate(5), 5) << "this cue is built in";
  EXPECT_EQ(ObjResourceMgr::GetCueObjTemplate(10005), Var::INSTEAD_CUE_ID)
      << "the model of this cue is not downloaded yet";
  EXPECT_EQ(&CueLook::of(10007), &CueLook::of(Var::INSTEAD_CUE_ID)) << "the game doesn't know this cue";
  writeFile(CueFileInfo({"Cue10005"}).DecompressPath(), "model");
  EXPECT_EQ(ObjResourceMgr::GetCueObjTemplate(10005), Var::INSTEAD_CUE_ID)
      << "the result must stay until UpdateCueStatusDict";
  ObjResourceMgr::UpdateCueStatusDict();
  EXPECT_EQ(ObjResourceMgr::GetCueObjTemplate(10005), 10005);
}

TEST_F(Downloads, ASmallPackageCannotFillTheMemory) {
  ASSERT_TRUE(writePng({4, 4, std::vector<uint8_t>(64, 255)}, folder + "/page.png"));
  std::string page = *readFile(folder + "/page.png");
  // In a PNG file, the width and the height follow the signature (8 bytes) and the length and type
  // of the first chunk (4 bytes each), so they start at 16. Both are stored with the highest byte
  // first: 00 00 10 00 is 4096.
  page.replace(16, 8, std::string("\0\0\x10\0\0\0\x10\0", 8));  // the header now says 4096 x 4096
  // Returns the same page for any name. Its pixel data is still that of a 4 x 4 picture, so the
  // large size can only be noticed in the header.
  const auto open = [&page](const std::string&) { return std::optional(page); };
  // The game allows an atlas with one page of this size, but not with two.
  EXPECT_TRUE(Atlas::load("one", R"({"pages": ["a"], "sprites": {}})", open));
  // With 4 bytes per pixel, one such page takes 64 MB and two take 128 MB.
  EXPECT_FALSE(Atlas::load("two", R"({"pages": ["a", "b"], "sprites": {}})", open));

  // The game reads at most 1 MB of JSON from a bundle.
  const std::string file = folder + "/bundle", blanks(2 << 20, ' ');
  const std::string list = R"({"pages": [], "sprites": {}})";
  for (const bool isLarge : {false, true}) {
    // Blanks after the value are valid JSON, so the size is the only reason to refuse the larger
    // list. It is 2 MB longer than the other.
    writeFile(file, Bundled("X.atlas", isLarge ? list + blanks : list));
    EXPECT_EQ(openBundle(file)->atlas("X") != nullptr, !isLarge);
  }
  // The bytes 02 00 20 00 give 0x200002, which is 2 MB of blanks and the two brackets.
  const std::string indexSize("\2\0\x20\0", 4);  // the brackets and the blanks, lowest byte first
  writeFile(file, "FMB1" + indexSize + "{" + blanks + "}");
  // Here the index itself is too large, so the bundle must not even open.
  EXPECT_FALSE(openBundle(file));
}

TEST_F(Downloads, OnlyAValidAvatarReachesTheCallback) {
  // The picture is 4 pixels wide and 2 high, so the 4 in the expected text can only be its width.
  ASSERT_TRUE(writePng({4, 2, std::vector<uint8_t>(32, 255)}, folder + "/face.png"));
  files["/face.png"] = {*readFile(folder + "/face.png")};
  files["/text.png"] = {"no picture"};
  std::string received;
  auto& manager = AssetUpdateManager::Instance();
  const auto show = [&](const std::string& uid, const Pixels& image) {
    received += uid + " " + std::to_string(image.width) + ";";
  };
  manager.DownloadAvatar("stopped", server.Url("/face.png"), show);  // the next download stops this one
  manager.DownloadAvatar("broken", server.Url("/text.png"), show);
  // The next request would stop the broken one as well, so the test first waits until the server
  // has seen a request.
  StepUntil([&] { return server.RequestCount() > 0; });
  for (int step = 0; step < 200; ++step) loop().step();  // time for a wrong callback
  manager.DownloadAvatar("42", server.Url("/face.png"), show);
  StepUntil([&] { return !received.empty(); });
  // The text must hold this one entry alone: neither the stopped download nor the one without a
  // picture may have called `show`.
  EXPECT_EQ(received, "42 4;");
}

TEST_F(Downloads, AProcessKilledWhileUnpackingLeavesTheOldOrTheNewBundle) {
  // The other process unpacks two packages in turn to the same file, and reports the end of each unpacking.
  // After one to three reports it is killed, while it unpacks the next package.
  const std::string contents[] = {std::string(3 << 20, 'a'), std::string(2 << 20, 'b')};
  // The contents differ in length and in their letter, so a shortened or mixed bundle equals
  // neither of them.
  for (int i = 0; i < 2; ++i) writeFile(folder + "/" + std::to_string(i), Packed(contents[i]));
  constexpr int64_t kMaxSize = 1 << 30;  // more than both contents
  const auto target = folder + "/bundle";
  // Puts a complete bundle in place before the first kill, so that there is an old one to keep.
  ASSERT_EQ(unpackLzmaNow(folder + "/0", target, kMaxSize), "");
  for (int round = 0; round < 12; ++round) {
    int unpacked[2];
    ASSERT_EQ(pipe(unpacked), 0);
    const pid_t child = fork();
    // The child never leaves this loop, so it can't go on with the test as a second copy of it.
    if (child == 0)
      for (int i = 0;; ++i) {
        unpackLzmaNow(folder + "/" + std::to_string(i % 2), target, kMaxSize);
        // The byte reports a finished unpacking. `_exit` ends the child without running the exit
        // handlers that it has inherited from the test.
        if (write(unpacked[1], "", 1) != 1) _exit(1);
      }
    // The parent closes its own writing end. Otherwise `read` would wait forever if the child
    // ended early, instead of returning 0.
    close(unpacked[1]);
    char byte;
    // Waits for 1, 2 or 3 reports in turn. After one or three the child is unpacking package 1,
    // after two package 0, so both directions of the change get interrupted.
    for (int reports = 0; reports <= round % 3; ++reports) ASSERT_EQ(read(unpacked[0], &byte, 1), 1);
    kill(child, SIGKILL);
    // Besides cleaning up, this makes sure that the child has ended before the bundle is read.
    waitpid(child, nullptr, 0);
    close(unpacked[0]);
    const auto now = readFile(target);
    ASSERT_TRUE(now == contents[0] || now == contents[1])
        << "half a bundle of " << now.value_or("").size() << " bytes";
  }
}

TEST_F(Downloads, PackagesWithAWrongHeaderAreRefused) {
  // The header: one byte of properties, the size of the dictionary, the size of the content.
  constexpr size_t kDictionarySize = 1, kContentSize = 5;  // positions
  const auto package = Packed("content");
  const auto unpack = [&](const std::string& bytes, int64_t limit = 1 << 20) {
    // Each call overwrites the same package and unpacks to the same target, so a refused package
    // could damage the content of the one before.
    writeFile(folder + "/package", bytes);
    return unpackLzmaNow(folder + "/package", folder + "/content", limit);
  };
  EXPECT_EQ(unpack(package), "");
  EXPECT_EQ(readFile(folder + "/content"), "content");
  // "content" has 7 bytes, which is more than the limit of 3.
  EXPECT_NE(unpack(package, /*limit=*/3), "");
  // The header alone takes 1 + 4 + 8 = 13 bytes, so five bytes can't be a package.
  EXPECT_NE(unpack("short"), "");
  auto negative = package;
  // With the lowest byte first, this is -16. It must not be -1, which stands for a package without
  // a size.
  negative.replace(kContentSize, 8, std::string("\xF0\xFF\xFF\xFF\xFF\xFF\xFF\xFF", 8));
  EXPECT_NE(unpack(negative), "");
  auto greedy = package;
  greedy.replace(kDictionarySize, 4, "\xFF\xFF\xFF\xFF");  // a dictionary of 4 GB
  EXPECT_NE(unpack(greedy), "");
  EXPECT_EQ(readFile(folder + "/content"), "content") << "a refused package has changed the old content";

  // Otherwise the last check would also pass with the content that the first package has left.
  removeFile(folder + "/content");
  auto withoutSize = package;
  withoutSize.replace(kContentSize, 8, std::string(8, '\xFF'));  // -1: the content ends at its end mark
  EXPECT_EQ(unpack(withoutSize), "");
  EXPECT_EQ(readFile(folder + "/content"), "content") << "a package without a size must be unpacked, too";
}

}  // namespace
