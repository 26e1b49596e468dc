#include "sessions/core/host_choices.h"

#include "foundation/config/xml/xml.h"

namespace vyr::mobile {
namespace {

// The child of this name whose ID is the wanted one.
const XMLNODE* childWithId(const CXMLPro& document, const XMLNODE* parent, std::string_view name, std::string_view id) {
  for (const XMLNODE* node = document.GetFirstChild(parent); node; node = document.GetNextSibling(node)) {
    if (!node->isNamed() || node->text.view() != name) continue;
    const TClibStr* found = document.GetAttribute(node, "ID");
    if (found && found->view() == id) return node;
  }
  return nullptr;
}

const XMLNODE* loadCluster(CXMLPro& document, std::string_view serverList, std::string_view clusterId) {
  document.LoadFromBuffer(serverList);
  const XMLNODE* group = document.FindPathFrom(document.GetRootElement(), "TAEngine/ClusterGroup");
  return group ? childWithId(document, group, "Cluster", clusterId) : nullptr;
}

}  // namespace

HostCheck checkHostChoice(std::string_view serverList, std::string_view clusterId, const IAppCore::HostChoice& choice) {
  if (clusterId.empty()) return HostCheck::refused;
  CXMLPro document("Optional");
  const XMLNODE* cluster = loadCluster(document, serverList, clusterId);
  if (!cluster) return HostCheck::unknownCluster;
  const bool hasHost = !choice.hostId.empty() && childWithId(document, cluster, "Host", choice.hostId);
  return hasHost || choice.balance ? HostCheck::allowed : HostCheck::refused;
}

std::vector<std::string> hostsOfCluster(std::string_view serverList, std::string_view clusterId) {
  CXMLPro document("Optional");
  const XMLNODE* cluster = loadCluster(document, serverList, clusterId);
  std::vector<std::string> hosts;
  for (const XMLNODE* node = cluster ? document.GetFirstChild(cluster) : nullptr; node;
       node = document.GetNextSibling(node))
    if (const TClibStr* id =
            node->isNamed() && node->text.view() == "Host" ? document.GetAttribute(node, "ID") : nullptr)
      hosts.emplace_back(id->view());
  return hosts;
}

void HostChoices::set(std::string_view clusterId, IAppCore::HostChoice choice) {
  const std::lock_guard held(lock_);
  choices_.insert_or_assign(std::string(clusterId), std::move(choice));
}

std::optional<IAppCore::HostChoice> HostChoices::find(std::string_view clusterId) const {
  const std::lock_guard held(lock_);
  const auto choice = choices_.find(clusterId);
  return choice == choices_.end() ? std::nullopt : std::optional(choice->second);
}

}  // namespace vyr::mobile
