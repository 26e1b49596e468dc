#include "access/engine/job_classes.h"

#include <map>

#include "access/calls/account_check.h"
#include "access/calls/local_jobs.h"
#include "access/calls/named_call.h"
#include "access/calls/quote_request.h"
#include "access/calls/touch.h"
#include "access/connect/heartbeat.h"
#include "access/connect/open_job.h"
#include "access/connect/secure_open.h"
#include "access/files/file_download.h"
#include "access/files/file_upload.h"
#include "access/httptrading/http_trading.h"
#include "access/rpc/rpc_client.h"
#include "access/trading/trading_jobs.h"

using namespace vyr::ulmex;

namespace vyr::ulmex {
namespace {

template <typename Job>
std::shared_ptr<CTAOriginJob> make(JobKind) {
  return std::make_shared<Job>();
}

template <typename Job>
std::shared_ptr<CTAOriginJob> makeOfKind(JobKind kind) {
  return std::make_shared<Job>(kind);
}

std::shared_ptr<CTAOriginJob> makeNamedCall(JobKind kind) { return std::make_shared<CTAJob_InetTQL>(kind); }
std::shared_ptr<CTAOriginJob> makeTradingJob(JobKind kind) { return std::make_shared<CTAJob_TC50>(kind); }

using Maker = std::shared_ptr<CTAOriginJob> (*)(JobKind);
const std::map<JobKind, Maker> kMakers = {
    {JobKind::open, [](JobKind) -> std::shared_ptr<CTAOriginJob> { return std::make_shared<CTAJob_Open>(); }},
    {JobKind::openEx, make<CTAJob_OpenEx>},
    {JobKind::close, make<CTAJob_Close>},
    {JobKind::closeEx, make<CTAJob_CloseEx>},
    {JobKind::raw, make<CTAJob_RAW>},
    {JobKind::inetTouch, make<CTAJob_InetTouch>},
    {JobKind::inetSslShake, make<CTAJob_InetSSLShake>},
    {JobKind::inetTql, makeNamedCall},
    {JobKind::inetTjs, makeNamedCall},
    {JobKind::ix, makeNamedCall},
    {JobKind::redirect, make<CTAJob_Redirect>},
    {JobKind::version, make<CTAJob_Version>},
    {JobKind::checkAccount, make<CTAJob_CheckACC>},
    {JobKind::tfsUpload, make<CTAJob_TFSUpLoad>},
    {JobKind::tfsUploadEx, make<CTAJob_TFSUpLoadEx>},
    {JobKind::tfsDownload, make<CTAJob_TFSDownLoad>},
    {JobKind::tfsDownloadEx, make<CTAJob_TFSDownLoadEx>},
    {JobKind::tfsDelete, make<CTAJob_TFSDelete>},
    {JobKind::time, make<CTAJob_Time>},
    {JobKind::null, make<CTAJob_Null>},
    {JobKind::openRpcEx, make<CTAJob_OpenRPCEx>},
    {JobKind::rpcTouch, makeOfKind<CTAJob_RPCStep>},
    {JobKind::rpcSessionKey, makeOfKind<CTAJob_RPCStep>},
    {JobKind::rpcLogin, makeOfKind<CTAJob_RPCStep>},
    {JobKind::rpcInvoke, make<CTAJob_RPCInvoke>},
    {JobKind::httpKeepAlive, makeOfKind<CTAJob_Null>},
    {JobKind::httpTouch, make<CTAJob_5xhSSLTouch>},
    {JobKind::httpShake, make<CTAJob_5xhSSLShake>},
    {JobKind::httpCall, make<CTAJob_5xHttp>},
    {JobKind::tcLogin, makeTradingJob},
    {JobKind::tcRawCall, makeTradingJob},
    {JobKind::tcSimpleCall, makeTradingJob},
    {JobKind::tcFunctionCall, makeTradingJob},
    {JobKind::tcMultiPageCall, makeTradingJob},
    {JobKind::tcMobileLogin, makeTradingJob},
    {JobKind::tcMobileSimpleCall, makeTradingJob},
    {JobKind::tcMobileCall, makeTradingJob},
    {JobKind::tcMobileMultiPage, makeTradingJob},
};

}  // namespace

std::shared_ptr<CTAOriginJob> makeJob(JobKind kind) {
  const auto maker = kMakers.find(kind);
  return maker == kMakers.end() ? nullptr : maker->second(kind);
}

}  // namespace vyr::ulmex
