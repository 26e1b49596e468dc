#include "tradecentre/client_model.h"

#include "net/ini_registry.h"
#include "net/skep/client_model.h"
#include "tradecentre/client.h"
#include "tradecentre/identifier_files.h"

CTcCliModel::CTcCliModel(CSkepCliModel& transport, tradecentre::MachineFacts machine,
                         const std::optional<std::string>& workFolder)
    : DiskCache(workFolder ? std::optional(tradecentre::cacheFolderBelow(*workFolder)) : std::nullopt),
      transport_(transport),
      machine_(std::move(machine)) {}

std::shared_ptr<CTcClient> CTcCliModel::CreateClient(std::uint32_t options) {
  return std::make_shared<CTcClient>(*this, options);
}

std::uint32_t CTcCliModel::next(std::atomic<std::uint32_t>& counter) {
  const std::uint32_t serial = ++counter;
  return serial != 0 ? serial : ++counter;
}

const tradecentre::MachineFacts& CTcCliModel::machine() {
  std::call_once(identified_, [this] {
    tradecentre::loadIdentifiers(machine_);
    const std::string version = TClibStr(STRPLH(), "%.2f", settings.version).c_str();
    CRegistry registry(CRegistry::Scope::machine);
    registry.SetAppKey("Quenlora\\PeLno\\" + version);
    registry.WriteString("Version", "Version", version);
    registry.WriteString("Version", "Copyright", "Quenlora");
  });
  return machine_;
}

bool CTcCliModel::ChecksServerKey(std::uint32_t broker) const {
  return settings.checksServerKey || transport_.FindRootCert(std::to_string(broker));
}

bool CTcCliModel::VerifyWithSiteRootCert(std::uint32_t broker, std::string_view name, std::string_view key,
                                         std::string_view signature) const {
  const std::string own = std::to_string(broker);
  const std::string_view certificate = transport_.FindRootCert(own) ? own : name;
  return !signature.empty() && transport_.FindRootCert(certificate) &&
         transport_.VerifyWithRootCert(certificate, key, signature);
}
