#include "foundation/config/config_file.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "foundation/text/gbk.h"
#include "support/test_folders.h"

namespace fs = std::filesystem;
using namespace vyr::mobile;

namespace {

class ConfigFile : public testing::Test {
 protected:
  std::string file(const std::string& name) const { return folders_.root() + '/' + name; }
  std::string contentOf(const std::string& name) const { return TestFolders::read(file(name)); }

  const TestFolders folders_;
};

std::string fromHex(std::string_view hex) {
  std::string bytes;
  for (std::size_t i = 0; i < hex.size(); i += 2) bytes += char(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  return bytes;
}

}  // namespace

TEST_F(ConfigFile, EveryKindKeepsValuesOverARestart) {
  const TClibStr name = clibUtf8ToMultiByte("東方|誠 古丽·买买提");
  for (const CfgKind kind : {CfgKind::json, CfgKind::xml, CfgKind::ini}) {
    for (const bool enciphered : {false, true}) {
      const std::string path = file(std::to_string(int(kind)) + (enciphered ? ".dax" : ".cfg"));
      const auto open = [&] { return openLocalCfg(kind, path, {.enciphered = enciphered}); };
      {
        const auto config = open();
        EXPECT_EQ(config->GetIntDef("Proxy", "Port", 7), 7);
        EXPECT_EQ(config->SetInt("Proxy", "Port", 8080), 0);
        EXPECT_EQ(config->SetFloat("Proxy", "Rate", 100'000'000.0f), 0);
        EXPECT_EQ(config->SetString("Proxy", "Limit", ""), 0);
        EXPECT_EQ(config->GetIntDef("Proxy", "Limit", 7), 7) << path;
        EXPECT_EQ(config->SetString("Proxy", "Name", name, ILocalCfg::kNoIndex, true), 0);
      }
      const auto config = open();
      EXPECT_EQ(config->GetInt("Proxy", "Port"), 8080) << path;
      EXPECT_EQ(config->GetFloat("Proxy", "Rate"), 100'000'000.0f) << path;
      EXPECT_EQ(config->GetString("Proxy", "Name"), name) << path;
      EXPECT_EQ(config->GetStringDef("Proxy", "None", "x"), "x") << path;
      const std::string stored = TestFolders::read(path);
      EXPECT_EQ(stored.find("8080") == stored.npos, enciphered) << path;
      EXPECT_TRUE(enciphered || foundation::isUtf8(stored)) << path;
    }
  }
}

TEST_F(ConfigFile, EnciphersAsOtherFilesAre) {
  for (const auto& [text, hex] :
       {std::pair{"{}", "5c8042d88ca36024"}, {"{\"a\": 1}", "e0a0fa7a01dde574da1c28da68ff1ab9"}}) {
    folders_.write("made.dax", fromHex(hex));
    EXPECT_EQ(openLocalCfg(CfgKind::json, file("made.dax"), {.enciphered = true})->GetText(), text);
    EXPECT_EQ(openLocalCfg(CfgKind::json, file("new.dax"), {.enciphered = true})->SetText(text), 0);
    EXPECT_EQ(contentOf("new.dax"), fromHex(hex));
  }
}

TEST_F(ConfigFile, DamagedFilesAreKeptAside) {
  struct Case {
    CfgKind kind;
    bool enciphered;
    std::string content;
  };
  for (const auto& [kind, enciphered, content] :
       {Case{CfgKind::json, false, "{\"a\": {"}, Case{CfgKind::json, true, "{\"plain\": 1}"},
        Case{CfgKind::xml, false, "<a><b>"}}) {
    folders_.write("damaged", content);
    const auto config = openLocalCfg(kind, file("damaged"), {.enciphered = enciphered});
    EXPECT_EQ(config->GetInt("a", "b"), 0);
    EXPECT_EQ(contentOf("damaged"), content);
    EXPECT_EQ(config->SetInt("a", "b", 5, ILocalCfg::kNoIndex, true), 0);
    EXPECT_EQ(contentOf("damaged.bad"), content);
    EXPECT_EQ(config->Reload(), 0);
    EXPECT_EQ(config->GetInt("a", "b"), 5);

    folders_.write("damaged", content);
    EXPECT_EQ(config->Reload(), kCfgFailed);
    EXPECT_EQ(config->SetText("<x"), kCfgFailed);
    EXPECT_EQ(config->GetInt("a", "b"), 5) << "a failed reload keeps the old content";
  }
}

TEST_F(ConfigFile, EncipheredFilesWaitForTheirKey) {
  const auto open = [&] { return openLocalCfg(CfgKind::json, file("a.dax"), {.enciphered = true}); };
  EXPECT_EQ(open()->SetInt("a", "b", 1, ILocalCfg::kNoIndex, true), 0);
  const std::string keys = folders_.root() + "/data/home/syscfg/keys.ini";
  fs::rename(keys, keys + ".away");
  EXPECT_EQ(open()->SetInt("a", "b", 2, ILocalCfg::kNoIndex, true), kCfgFailed);
  fs::rename(keys + ".away", keys);
  EXPECT_EQ(open()->GetInt("a", "b"), 1);
}

TEST_F(ConfigFile, FailedWritesAreReportedAndTriedAgain) {
  const auto config = openLocalCfg(CfgKind::json, file("later/new.json"));
  folders_.write("later", "in the way");
  EXPECT_EQ(config->SetInt("a", "b", 1, ILocalCfg::kNoIndex, true), kCfgFailed);
  fs::remove(file("later"));
  EXPECT_EQ(config->Save(), 0);
  EXPECT_EQ(contentOf("later/new.json"), "{\"a\": {\"b\": 1}}");
}

TEST_F(ConfigFile, EmptyingLeavesTheFile) {
  for (const CfgKind kind : {CfgKind::json, CfgKind::xml}) {
    const std::string path = file(std::to_string(int(kind)));
    {
      const auto config = openLocalCfg(kind, path);
      config->SetInt("a", "b", 1);
      config->Empty();
      EXPECT_EQ(config->GetInt("a", "b"), 1);
      config->Empty();
      config->SetInt("c", "d", 2);
      config->Save();
    }
    EXPECT_EQ(openLocalCfg(kind, path)->GetInt("a", "b"), 1);
    EXPECT_EQ(openLocalCfg(kind, path)->GetInt("c", "d"), 2);
  }
}

TEST_F(ConfigFile, ReadOnlyFilesStayAsTheyAre) {
  for (const auto& [kind, content] : {std::pair{CfgKind::json, "{\"a\": {\"b\": 1}}"},
                                      {CfgKind::xml, "<r><a b='1'/></r>"},
                                      {CfgKind::ini, "[a]\nb=1\n"}}) {
    folders_.write("fixed", content);
    const auto config = openLocalCfg(kind, file("fixed"), {.readOnly = true});
    const int result = config->SetInt("a", "b", 2, ILocalCfg::kNoIndex, true);
    EXPECT_EQ(result == 0, config->GetInt("a", "b") == 2);
    EXPECT_EQ(contentOf("fixed"), content);
  }
}

TEST_F(ConfigFile, JsonSectionsAndRows) {
  const auto config = openLocalCfg(CfgKind::jsonInMemory, file("memcache.json"));
  EXPECT_EQ(config->GetString("a/b", "k"), "");
  EXPECT_EQ(config->GetText(), "{}");
  config->SetString("a/b", "k", "v");
  config->SetString("rows", "2", "x", 1);
  EXPECT_EQ(config->GetText(), "{\"a\": {\"b\": {\"k\": \"v\"}},\"rows\": [null,[null,null,\"x\"]]}");
  EXPECT_EQ(config->GetString("rows", "2", 1), "x");
  EXPECT_EQ(config->AddArrayItem("rows", ""), 2);
  EXPECT_EQ(config->GetItemCount("/", "rows"), 3);
  EXPECT_EQ(config->AddItem("a", "c"), 2);
  EXPECT_EQ(config->SetInt("a/b/k/below", "text", 1), kCfgFailed);
  EXPECT_EQ(config->SetText(""), kCfgFailed);
  config->RemoveItem("/", "a");
  config->SetString("1/2/3/4/5/6/7/8/9/10/11", "deep", "null");
  EXPECT_EQ(config->GetText(), "{\"a\": {},\"rows\": [null,[null,null,\"x\"],[]],\"deep\": \"null\"}");
  EXPECT_EQ(config->GetStringDef("/", "deep", "x"), "");
  EXPECT_EQ(config->Save(), 0);
  EXPECT_FALSE(fs::exists(file("memcache.json")));
}

TEST_F(ConfigFile, XmlElementsByIndex) {
  folders_.write(
      "ulmex.xml",
      "<Optional><TAEngine><ClusterGroup><Cluster ID='100'/><Cluster ID='x'/></ClusterGroup></TAEngine></Optional>");
  const auto config = openLocalCfg(CfgKind::xml, file("ulmex.xml"));
  const std::string clusters = "TAEngine/ClusterGroup/Cluster";
  EXPECT_EQ(config->GetInt(clusters, "ID", 0), 100);
  EXPECT_EQ(config->GetIntDef(clusters, "ID", 5, 1), 0);
  EXPECT_EQ(config->GetIntDef(clusters, "ID", 5, 2), 5);
  EXPECT_EQ(config->AddItem("TAEngine/ClusterGroup", "Cluster"), 2);
  EXPECT_EQ(config->SetInt(clusters, "ID", 102, 2), 0);
  EXPECT_EQ(config->GetItemCount("TAEngine/ClusterGroup", "Cluster"), 3);
  EXPECT_EQ(config->RemoveItem("TAEngine/ClusterGroup", "Cluster", 0), 0);
  EXPECT_EQ(config->GetInt(clusters, "ID", 0), 0);
  EXPECT_EQ(config->GetInt(clusters, "ID", 2), 102);
  const TClibStr text = config->GetText();
  EXPECT_EQ(config->SetText(text), 0);
  EXPECT_EQ(config->GetText(), text);
}

TEST_F(ConfigFile, XmlThatScreensHandBackKeepsItsNames) {
  const auto config = openLocalCfg(CfgKind::xml, file("ulmex.xml"));
  const TClibStr name = clibUtf8ToMultiByte("東方主站");
  config->SetString("Host", "Name", name);
  const std::string utf8 = config->GetData();
  ASSERT_NE(utf8.find("encoding=\"UTF-8\""), utf8.npos);
  EXPECT_EQ(config->SetText(clibUtf8ToMultiByte(utf8)), 0);
  EXPECT_EQ(config->GetString("Host", "Name"), name);
}

TEST_F(ConfigFile, OpaqueTextHasNoValues) {
  const auto config = openLocalCfg(CfgKind::other, file("note.dax"), {.enciphered = true});
  const TClibStr text = clibUtf8ToMultiByte("[a]\nb=東");
  EXPECT_EQ(config->SetText(text), 0);
  EXPECT_EQ(config->GetText(), text);
  EXPECT_EQ(config->GetStringDef("a", "b", "x"), "");
  EXPECT_EQ(config->SetString("a", "b", "c"), kCfgFailed);
  EXPECT_EQ(config->SetText(""), 0);
  EXPECT_EQ(config->GetText(), "");
}

TEST_F(ConfigFile, HooksAreToldBeforeTheChangeAndMayAsk) {
  struct Hook : ICfgHook {
    void OnValueChanged(ILocalCfg& config, std::string_view section, std::string_view key,
                        std::string_view value) override {
      seen += std::string(section) + '/' + std::string(key) + '=' + std::string(value) + " was " +
              std::to_string(config.GetInt(section, key)) + '\n';
    }
    void OnReplaced(ILocalCfg&) override { seen += "replaced\n"; }
    std::string seen;
  };
  const auto config = openLocalCfg(CfgKind::jsonInMemory, "memcache.json");
  const auto hook = std::make_shared<Hook>();
  config->AddHook(hook);
  config->AddHook(hook);
  config->AddHook(std::make_shared<Hook>());
  config->SetInt("Network", "WeakNetwork", 1);
  config->SetInt("Network", "WeakNetwork", 0);
  config->SetText("{}");
  EXPECT_EQ(hook->seen, "Network/WeakNetwork=1 was 0\nNetwork/WeakNetwork=0 was 1\nreplaced\n");
  config->RemoveHook(hook.get());
  config->SetInt("a", "b", 1);
  EXPECT_TRUE(hook->seen.ends_with("replaced\n"));
}
