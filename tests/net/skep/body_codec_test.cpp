#include "net/skep/body_codec.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "crypto/publickey/public_key.h"
#include "net/skep/key_cache.h"
#include "net/skep/root_certificates.h"
#include "net/skep/transaction.h"
#include "support/test_folders.h"

namespace {

// Gives both sides of a connection all their keys, through the exchange of keys that they would make.
void agree(net::KeyMaterial& client, net::KeyMaterial& server, const net::SessionParams& params) {
  for (net::KeyMaterial* const side : {&client, &server}) {
    ASSERT_TRUE(side->SetSessionParams(params));
    side->SetType2Key("a text of both");
    side->SetType3Key("another text");
    ASSERT_TRUE(side->GenerateKeyPair());
  }
  client.SetServerPublicKey(server.GetKeyPairBlock()->publicBlob);

  const auto exchange = client.GetKeyExchangeBlock();
  ASSERT_TRUE(exchange);
  std::string clientKey = exchange->publicKey;
  std::string whole = clientKey.substr(0, clientKey.size() / 8 * 8);
  ASSERT_TRUE(server.Type2Decrypt(whole));
  clientKey.replace(0, whole.size(), whole);
  const auto digest = server.PrivateKeyDecrypt(exchange->signature);
  ASSERT_TRUE(digest);
  EXPECT_EQ(digest->size(), 128u);  // SHA-512 in hexadecimal

  const std::string sessionKey = "the session key";
  const auto forClient = pkPublicEncrypt(params.publicKeyType, sessionKey, clientKey);
  const auto forServer = server.PublicKeyEncrypt(sessionKey);
  ASSERT_TRUE(forClient && forServer);
  ASSERT_TRUE(client.SetSessionKey(*forClient));
  ASSERT_TRUE(server.SetSessionKey(*forServer));
}

}  // namespace

TEST(BodyCodec, EveryCipherGivesTheBodyBack) {
  net::BodyCodec client, server;
  agree(client, server, {.sessionAlgorithm = 9, .macPlain = true, .macCipher = true, .hashType = 5});
  for (const uint32_t mode : {0u, 1u, 2u}) {
    client.SetCompression(mode, 1024);
    for (const uint8_t cipher : {0, 1, 2, 3}) {
      for (const size_t size : {1u, 49u, 1023u, 1024u, 4052u}) {
        const std::string body(size, 'b');
        std::string packet = "head" + body;
        const auto coding = client.EncodeBody(packet, 4, 0, cipher);
        ASSERT_TRUE(coding) << int(cipher) << ' ' << size;
        EXPECT_EQ(coding->compression, mode == 2 || (mode == 1 && size >= 1024) ? 3 : 0);
        if (cipher == 3 && size == 49 && mode == 0) EXPECT_EQ(packet.size(), 4 + 96u);
        ASSERT_TRUE(server.DecodeBody(packet, 4, *coding)) << int(cipher) << ' ' << size;
        EXPECT_EQ(packet.substr(0, 4 + size), "head" + body);
        EXPECT_EQ(packet.find_first_not_of('\0', 4 + size), packet.npos);
      }
    }
  }
}

TEST(BodyCodec, RefusesWhatItCannotDoOrTrust) {
  net::BodyCodec codec, other;
  std::string body(100, 'b');
  for (const uint8_t cipher : {1, 2, 3, 4}) EXPECT_FALSE(codec.EncodeBody(body, 0, 0, cipher)) << "no key";
  agree(codec, other, {.macPlain = false, .macCipher = true, .hashType = 8});

  std::string forced(100, 'b');
  EXPECT_EQ(codec.EncodeBody(forced, 0, skep_flag::compress | skep_flag::noCipher, 1), (net::BodyCoding{3, 0}));
  std::string small = forced;
  EXPECT_FALSE(other.DecodeBody(small, 0, {3, 0}, 99)) << "more than allowed";
  std::string limited(13, 'b');
  EXPECT_FALSE(codec.EncodeBody(limited, 0, 0, 2, 15));

  std::string packet(100, 'b');
  ASSERT_TRUE(codec.EncodeBody(packet, 0, 0, 1));
  for (size_t i = 0; i < packet.size(); ++i) {
    std::string changed = packet;
    changed[i] ^= 1;
    EXPECT_FALSE(other.DecodeBody(changed, 0, {0, 1})) << i;
  }
  for (size_t length = 0; length < packet.size(); ++length) {
    std::string cut = packet.substr(0, length);
    EXPECT_FALSE(other.DecodeBody(cut, 0, {0, 1})) << length;
  }
  for (const net::BodyCoding wrong : {net::BodyCoding{0, 2}, {0, 3}, {0, 4}, {3, 0}, {1, 0}}) {
    std::string odd(97, 'b');
    EXPECT_FALSE(other.DecodeBody(odd, 0, wrong));
  }
}

TEST(KeyMaterial, EveryKeyTypeExchangesASessionKey) {
  for (const uint32_t type : {0u, 1u, 2u, 3u, 4u}) {
    SCOPED_TRACE(type);
    net::KeyMaterial client, server;
    agree(client, server, {.publicKeyType = type, .keyIndex = 2, .sessionAlgorithm = 10, .hashType = 7});
    EXPECT_EQ(client.GetServerKeyDigest(), MD5OfBuffer(server.GetKeyPairBlock()->publicBlob));

    std::string data = "data";
    EXPECT_FALSE(client.SetSessionKey("no key at all"));
    EXPECT_TRUE(client.SessionEncrypt(data) && server.SessionDecrypt(data)) << "the old key stays";
    EXPECT_TRUE(client.SetSessionKey({}));
    EXPECT_FALSE(client.SessionEncrypt(data));
    client.SetServerPublicKey(std::string(1025, 'k'));
    EXPECT_FALSE(client.GetKeyExchangeBlock());
  }
}

TEST(KeyMaterial, KeepsItsPairInAFile) {
  const TestFolders folders;
  const std::string path = folders.root() + "/pair.pki";
  const net::SessionParams params{.publicKeyType = 2, .keyIndex = 0};
  net::KeyMaterial first, second;
  ASSERT_TRUE(first.SetSessionParams(params, path));
  ASSERT_TRUE(second.SetSessionParams(params, path));
  EXPECT_EQ(second.GetKeyPairBlock()->privateBlob, first.GetKeyPairBlock()->privateBlob);
  EXPECT_EQ(std::filesystem::status(path).permissions(), std::filesystem::perms(0600));

  const std::string content = TestFolders::read(path);
  for (const std::string& damaged : {content + 'x', content.substr(0, content.size() - 1), std::string("PKI")}) {
    folders.write("pair.pki", damaged);
    EXPECT_FALSE(second.LoadKeyPairFile(path));
  }
  folders.write("pair.pki", content);
  EXPECT_TRUE(second.LoadKeyPairFile(path));
  second.SetSessionParams({.publicKeyType = 2, .keyIndex = 1});
  EXPECT_FALSE(second.LoadKeyPairFile(path)) << "another size";
}

TEST(KeyCache, PairsOutliveTheProgramEnciphered) {
  const TestFolders folders;
  const auto load = [] {
    net::KeyCache cache;
    cache.SetLocalKeyPath("Company/Product");
    const auto pair = cache.LoadCachedSessionKey(2, 0);
    EXPECT_EQ(cache.LoadCachedSessionKey(2, 0)->privateBlob, pair->privateBlob);
    EXPECT_FALSE(cache.LoadCachedSessionKey(1, 6)) << "the cache has no such slot";
    return pair->privateBlob;
  };
  const std::string key = load();
  EXPECT_EQ(load(), key);
  folders.write("config/key-cache.key", "damaged");
  EXPECT_NE(load(), key);
}

TEST(RootCertificates, KnowWhoSigned) {
  const TestFolders folders;
  const auto pair = pkGenerateKeyPair(0, 4);
  ASSERT_TRUE(pair);
  folders.write("cert/Root.bak.pfx", std::string(1025, 'k'));
  folders.write("cert/Root.ca.pfx", pair->publicBlob);
  folders.write("cert/large.pfx", std::string(1025, 'k'));
  folders.write("cert/empty.PFX", "");
  std::filesystem::create_symlink("nowhere", folders.root() + "/cert/link.pfx");
  net::RootCertificates roots;
  roots.AppendRootCertsFromDir(folders.root() + "/cert");
  EXPECT_TRUE(roots.FindRootCert("ROOT"));
  for (const char* name : {"large", "empty", "link"}) {
    EXPECT_TRUE(roots.FindRootCert(name)) << name << ": whoever installed it wants a check";
    for (const char* signature : {"", "any"}) EXPECT_FALSE(roots.VerifyWithRootCert(name, "data", signature)) << name;
  }
  const auto largeExponent = pkGenerateKeyPair(0, 4, true);
  ASSERT_TRUE(largeExponent);
  for (const uint32_t hashType : {1u, 3u, 5u, 99u}) {
    EXPECT_EQ(roots.AppendRootCert("other", 0, hashType, pair->publicBlob), hashType == 5) << hashType;
    EXPECT_TRUE(roots.AppendRootCert("other", 0, hashType, largeExponent->publicBlob)) << hashType;
  }

  const std::string digest = [] {
    THashRender sha;
    sha.SetAlgorithm(7);
    sha.Update(std::string("data"));
    std::string text;
    for (const unsigned char byte : sha.Final()) text += TClibStr(STRPLH(), "%02X", byte).view();
    return text;
  }();
  const auto signature = pkPrivateEncrypt(0, digest, pair->privateBlob);
  ASSERT_TRUE(signature);
  EXPECT_TRUE(roots.VerifyWithRootCert("root", "data", *signature));
  EXPECT_FALSE(roots.VerifyWithRootCert("root", "Data", *signature));
  EXPECT_FALSE(roots.VerifyWithRootCert("root", "data", ""));
  EXPECT_FALSE(roots.VerifyWithRootCert("unknown", "data", *signature));
  EXPECT_TRUE(roots.VerifyWithRootCert("unknown", "data", "")) << "nothing to check, nothing claimed";
}
