// The kinds of jobs that the engine can make, and their class names.
// Callers ask by name, everything inside compares the kind.
#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <utility>

namespace vyr::ulmex {

enum class JobKind {
  open,
  heartBeat,
  pushing,
  close,
  closeEx,
  closed,
  raw,
  openEx,
  openRpcEx,
  inetTouch,
  inetSslShake,
  inetTql,
  inetTjs,
  ix,
  redirect,
  version,
  pushingByRoute,
  pushingByRoam,
  pushingByChain,
  checkAccount,
  rpcInvoke,
  rpcTouch,
  rpcSessionKey,
  rpcLogin,
  tfsUpload,
  tfsUploadEx,
  tfsDownload,
  tfsDownloadEx,
  tfsDelete,
  time,
  null,
  httpKeepAlive,
  httpTouch,
  httpShake,
  httpCall,
  tcLogin,
  tcRawCall,
  tcSimpleCall,
  tcFunctionCall,
  tcMultiPageCall,
  tcMobileLogin,
  tcMobileSimpleCall,
  tcMobileCall,
  tcMobileMultiPage
};

inline constexpr std::array<std::pair<JobKind, std::string_view>, 44> kJobClassNames = {{
    {JobKind::open, "CTAJob_Open"},
    {JobKind::heartBeat, "CTAJob_HeartBeat"},
    {JobKind::pushing, "CTAJob_Pushing"},
    {JobKind::close, "CTAJob_Close"},
    {JobKind::closeEx, "CTAJob_CloseEx"},
    {JobKind::closed, "CTAJob_Closed"},
    {JobKind::raw, "CTAJob_RAW"},
    {JobKind::openEx, "CTAJob_OpenEx"},
    {JobKind::openRpcEx, "CTAJob_OpenRPCEx"},
    {JobKind::inetTouch, "CTAJob_InetTouch"},
    {JobKind::inetSslShake, "CTAJob_InetSSLShake"},
    {JobKind::inetTql, "CTAJob_InetTQL"},
    {JobKind::inetTjs, "CTAJob_InetTJS"},
    {JobKind::ix, "CTAJob_IX"},
    {JobKind::redirect, "CTAJob_Redirect"},
    {JobKind::version, "CTAJob_Version"},
    {JobKind::pushingByRoute, "CTAJob_PushingX7ByRoute"},
    {JobKind::pushingByRoam, "CTAJob_PushingX7ByRoam"},
    {JobKind::pushingByChain, "CTAJob_PushingX7ByChain"},
    {JobKind::checkAccount, "CTAJob_CheckACC"},
    {JobKind::rpcInvoke, "CTAJob_RPCInvoke"},
    {JobKind::rpcTouch, "CTAJob_RPCTouch"},
    {JobKind::rpcSessionKey, "CTAJob_RPCSessionKey"},
    {JobKind::rpcLogin, "CTAJob_RPCLogin"},
    {JobKind::tfsUpload, "CTAJob_TFSUpLoad"},
    {JobKind::tfsUploadEx, "CTAJob_TFSUpLoadEx"},
    {JobKind::tfsDownload, "CTAJob_TFSDownLoad"},
    {JobKind::tfsDownloadEx, "CTAJob_TFSDownLoadEx"},
    {JobKind::tfsDelete, "CTAJob_TFSDelete"},
    {JobKind::time, "CTAJob_Time"},
    {JobKind::null, "CTAJob_Null"},
    {JobKind::httpKeepAlive, "CTAJob_5xhKeepAlive"},
    {JobKind::httpTouch, "CTAJob_5xhSSLTouch"},
    {JobKind::httpShake, "CTAJob_5xhSSLShake"},
    {JobKind::httpCall, "CTAJob_5xHttp"},
    {JobKind::tcLogin, "CTAJob_TC50_Login"},
    {JobKind::tcRawCall, "CTAJob_TC50_RawCall"},
    {JobKind::tcSimpleCall, "CTAJob_TC50_SimpCall"},
    {JobKind::tcFunctionCall, "CTAJob_TC50_FuncCall"},
    {JobKind::tcMultiPageCall, "CTAJob_TC50_MultiPageCall"},
    {JobKind::tcMobileLogin, "CTAJob_TC50_Login_MOBIX"},
    {JobKind::tcMobileSimpleCall, "CTAJob_TC50_SimpCall_MOBIX"},
    {JobKind::tcMobileCall, "CTAJob_TC50_MOBIX"},
    {JobKind::tcMobileMultiPage, "CTAJob_TC50_MultiPageMOBIX"},
}};

constexpr std::string_view classNameOf(JobKind kind) { return kJobClassNames[std::size_t(kind)].second; }

constexpr std::optional<JobKind> jobKindOf(std::string_view className) {
  for (const auto& [kind, name] : kJobClassNames)
    if (name == className) return kind;
  return std::nullopt;
}

}  // namespace vyr::ulmex
