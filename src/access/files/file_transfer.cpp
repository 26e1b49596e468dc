#include "access/files/file_transfer.h"

#include <utility>

#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"

using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

std::string withBars(std::string path) {
  for (std::size_t i = 0; i < path.size(); i += foundation::gbkCharacterSize(path, i))
    if (path[i] == '/' || path[i] == '\\') path[i] = '|';
  return path;
}

}  // namespace

bool RemoteFileJob::Set(std::string_view key, const Values& arguments) {
  if (key == "LocalPathInUtf8") return localPath_ = textAt(arguments, 0), true;
  const bool isBoth = key == "TFSParam";
  if (!isBoth && key != "TFSParamRemotePath" && key != "TFSParamLocalPath") return CTAJob_InetTQL::Set(key, arguments);
  if (key != "TFSParamLocalPath") remotePath_ = withBars(textAt(arguments, 0));
  if (key != "TFSParamRemotePath") localPath_ = clibMultiByteToUtf8(textAt(arguments, isBoth ? 1 : 0));
  return true;
}

void RemoteFileJob::writeRemotePath(foundation::ByteWriter& out) const {
  constexpr std::size_t kPathField = 256;
  const std::string_view path = foundation::leftGbk(remotePath_, kPathField);
  out.append(path);
  out.zeros(kPathField - path.size());
}

void RemoteFileJob::sendCall(std::string body) {
  body_ = std::move(body);
  CTAJob_InetTQL::BuildRequest();
  body_.clear();
}

CTAJob_TFSDelete::CTAJob_TFSDelete() : RemoteFileJob(JobKind::tfsDelete, "VYRDFS.Delete") { requestFlags_ = 0; }

bool CTAJob_TFSDelete::Set(std::string_view key, const Values& arguments) {
  if (key == "TFSParamOnlyCache") return onlyCache_ = numberAt(arguments, 0) != 0, true;
  if (key == "TFSParam") onlyCache_ = numberAt(arguments, 1) != 0;
  return RemoteFileJob::Set(key, arguments);
}

void CTAJob_TFSDelete::BuildRequest() {
  foundation::ByteWriter out;
  out.u16(3505);
  writeRemotePath(out);
  out.u8(onlyCache_);
  sendCall(out.take());
}

std::optional<JobError> CTAJob_TFSDelete::JudgeAnswer() {
  if (body_.size() != 1) return engineError(kFileError, "Data is Error");
  if (body_[0] != 0) return engineError(kFileError, "Delete File Failed");
  option_.clear();
  body_.clear();
  return std::nullopt;
}
