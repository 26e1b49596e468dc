#include "sessions/services/core_services.h"

#include "sessions/cache/answer_cache.h"
#include "sessions/cache/short_links.h"
#include "sessions/cloud/cloud_sync.h"
#include "sessions/packages/protected_files.h"
#include "sessions/packages/upgrade.h"
#include "sessions/push/push_channel.h"
#include "sessions/quotes/json_quotes.h"
#include "sessions/quotes/level2/request_gate.h"
#include "sessions/quotes/page_requests.h"
#include "sessions/quotes/quote_files.h"
#include "sessions/quotes/quote_maintenance.h"
#include "sessions/services/connection_test.h"
#include "sessions/services/error_notices.h"
#include "sessions/services/exchange_rates.h"
#include "sessions/services/push_receipts.h"
#include "sessions/services/quote_rights.h"
#include "sessions/services/text_cipher.h"
#include "sessions/services/user_configuration.h"
#include "sessions/services/user_region.h"
#include "sessions/usage/usage_log.h"

namespace vyr::mobile {

void registerServicesOnDemand(IAppCore& core) {
  core.RegisterService(CCloudSvc::serviceClass());
  core.RegisterService(serviceClass<CCfgService>("CCfgService", "CfgService"));
  core.RegisterService(serviceClass<CErrorService>("CErrorService", "ErrorSvc"));
  core.RegisterService(serviceClass<CCryptoService>("CCryptoService", "CryptoSvr"));
  core.RegisterService(serviceClass<CTPConTestSvc>("CTPConTestSvc", "TPConTestSvc"));
  core.RegisterService(serviceClass<CCacheUserInfo>("CCacheUserInfo", "CacheUserInfo"));
  core.RegisterService(serviceClass<CBehaviorAnalysisSvc>("CBehaviorAnalysisSvc", "BehaviorAnalysisSvc"));
  core.RegisterService(serviceClass<CUpgradeService>("CUpgradeService", "UpgradeService"));
  core.RegisterService(serviceClass<CFileSecurityMagSvc>("CFileSecurityMagSvc", "FileSecurityMagSvc"));
  core.RegisterService(serviceClass<CHQDataService>("CHQDataService", "HQDataService"));
  core.RegisterService(serviceClass<CHQFileSvc>("CHQFileSvc", "HQFileSvc"));
  core.RegisterService(serviceClass<CProtocolSZSDK2VYRSrc>("CProtocolSZSDK2VYRSrc", "ProtocolSZSDK2VYRSrc"));
  core.RegisterService(serviceClass<CTPMSvc>("CTPMSvc", "TPMSvc"));
}

void registerGlobalServices(IAppCore& core) {
  core.RegisterService(serviceClass<CHQDataMaintainSvr>("CHQDataMaintainSvr", "HQDataMaintainSvr"));
  core.RegisterService(serviceClass<CExchangeRateSvc>("CExchangeRateSvc", "ExchangeRateSvc"));
  core.RegisterService(serviceClass<CPushMsgBackSvc>("CPushMsgBackSvc", "PushMsgBackSvc"));
  core.RegisterService(serviceClass<CHQRightCtrl>("CHQRightCtrl", "HQRightCtrl"));
  core.RegisterService(serviceClass<CDataCache>("CDataCache", "DataCache"));
  core.RegisterService(serviceClass<CPageReqPartitionSvc>("CPageReqPartitionSvc", "PageReqPartitionSvc"));
  core.RegisterService(serviceClass<CMoreLinkSvc>("CMoreLinkSvc", "MoreLinkSvc"));
}

}  // namespace vyr::mobile
