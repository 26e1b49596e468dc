/*
 * Checks that the host and balance a user has chosen win over those in the server list, and that
 * an empty choice falls back to the list.
 */
#include "bridge/servers/server_clusters.h"

TEST(ServerClusters, UsersChoiceHoldsOverTheList) {
  const QString list = R"(<?xml version="1.0" encoding="GB2312"?><Optional><TAEngine><ClusterGroup>
    <Cluster ID="100" DefHost="2" Balance="1"><Host ID="1" Name="甲" Addr="a"/><Host ID="2" Addr="b" Port="7"/></Cluster>
    <Cluster ID="501" DefHost="9"/></ClusterGroup></TAEngine></Optional>)";
  const auto chosen = [&](const QVariantMap& choice) {
    const ServerCluster cluster = LoadUlMEXXml(list, {{"HostSet", QVariantMap{{"100", choice}}}}).value("100");
    return QString(cluster.defaultAddress() + " " + cluster.balance);
  };
  EXPECT_EQ(chosen({{"DefHost", "1"}, {"Balance", 0}}), "a: NO");
  EXPECT_EQ(chosen({{"DefHost", ""}}), "b:7 YES");
  const auto clusters = LoadUlMEXXml(list, {});
  EXPECT_EQ(clusters["100"].balance, "1");
  EXPECT_EQ(namePort(clusters["100"].hosts.at(0)), "甲(a:)");
  // The default host 9 isn't in the cluster, so there is no address rather than a wrong one.
  EXPECT_EQ(clusters["501"].defaultAddress(), "");
  // The first 150 characters end inside cluster 100, and a broken list yields no clusters at all.
  EXPECT_TRUE(LoadUlMEXXml(list.left(150), {}).isEmpty());
}
