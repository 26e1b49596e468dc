#include "market/services/file_store.h"

#include "crypto/digest/md5.h"
#include "crypto/hex.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"

namespace market {
namespace {

constexpr std::size_t fileNameField = 256, digestField = 32, downloadBlock = 4096, longestUploadBlock = 32768;
constexpr std::size_t mostOpenUploads = 64;

std::string resultByte(bool isDone) { return std::string(1, isDone ? '\0' : '\1'); }

std::string fileDigest(std::string_view content) {
  MD5Context context;
  MD5Update(context, content);
  return crypto::upperHex(MD5Final(context));
}

}  // namespace

std::optional<std::vector<std::string>> FileStore::answer(std::string_view call, std::string_view body) {
  if (call == "VYRDFS.Delete") return std::vector{resultByte(remove(body))};
  if (call == "VYRDFS.DownLoad") return download(body, false);
  if (call == "VYRDFS.DownLoadEX") return download(body, true);
  if (call == "VYRDFS.UpLoadHead") return std::vector{beginUpload(body)};
  if (call == "VYRDFS.UpLoadBody") return std::vector{resultByte(takeBlock(body))};
  if (call == "VYRDFS.UpLoadOver") return std::vector{resultByte(endUpload(body))};
  return std::nullopt;
}

const std::string* FileStore::find(const std::string& name) const {
  const auto file = files_.find(name);
  return file == files_.end() ? nullptr : &file->second;
}

bool FileStore::remove(std::string_view body) {
  foundation::ByteReader in(body);
  if (in.u16() != 3505) return false;
  const std::string name(in.text(fileNameField));
  const bool onlyCache = in.u8() != 0;
  if (in.atEnd() && !onlyCache) files_.erase(name);
  return in.atEnd();
}

std::vector<std::string> FileStore::download(std::string_view body, bool resumes) const {
  foundation::ByteReader in(body);
  if (in.u16() != (resumes ? 3506 : 3502)) in.fail();
  const std::string* file = find(std::string(in.text(fileNameField)));
  const std::string_view held = in.text(digestField);
  const std::size_t next = resumes ? in.u32() : 0;
  in.skip(resumes ? 4 : 0);
  if (!in.atEnd() || !file) return {resultByte(false)};

  const std::string digest = fileDigest(*file);
  const std::size_t blocks = (file->size() + downloadBlock - 1) / downloadBlock;
  foundation::ByteWriter out;
  out.u8(0);
  out.append(digest);
  out.u64(file->size());
  out.u16(std::uint16_t(blocks));
  out.u16(downloadBlock);
  out.u16(0);
  std::vector packets{out.take()};
  for (std::size_t index = held == digest ? next : 0; index < blocks; ++index) {
    const std::string_view bytes = std::string_view(*file).substr(index * downloadBlock, downloadBlock);
    out.u32(std::uint32_t(index));
    out.u32(std::uint32_t(bytes.size()));
    out.append(bytes);
    packets.push_back(out.take());
  }
  return packets;
}

std::string FileStore::beginUpload(std::string_view body) {
  foundation::ByteReader in(body);
  if (in.u16() != 3503) in.fail();
  in.skip(1);
  Upload upload{std::string(in.text(fileNameField)), std::string(in.text(digestField)), in.u64()};
  in.skip(4 + 2 + 32);
  const bool isTaken = in.atEnd() && !upload.name.empty() && upload.size <= largestFile;
  if (isTaken && uploads_.size() == mostOpenUploads) uploads_.erase(uploads_.begin());
  if (isTaken) uploads_[++lastUpload_] = std::move(upload);
  foundation::ByteWriter out;
  out.append(resultByte(isTaken));
  out.u64(isTaken ? lastUpload_ : 0);
  out.u32(longestUploadBlock);
  return out.take();
}

bool FileStore::takeBlock(std::string_view body) {
  foundation::ByteReader in(body);
  if (in.u16() != 3504) return false;
  const auto found = uploads_.find(in.u64());
  const std::uint32_t index = in.u32();
  const std::string_view bytes = in.bytes(in.u32());
  if (!in.atEnd() || found == uploads_.end() || bytes.empty() || bytes.size() > longestUploadBlock) return false;
  if (blocksToRefuse > 0) return --blocksToRefuse, false;
  Upload& upload = found->second;
  if (upload.received + bytes.size() > upload.size) return false;
  if (upload.blocks.try_emplace(index, bytes).second) upload.received += bytes.size();
  return true;
}

bool FileStore::endUpload(std::string_view body) {
  foundation::ByteReader in(body);
  const auto ended = uploads_.extract(in.u64());
  if (!ended) return false;
  const Upload& upload = ended.mapped();
  std::string content;
  for (const auto& [index, bytes] : upload.blocks) content += bytes;
  if (content.size() != upload.size || fileDigest(content) != upload.digest) return false;
  put(upload.name, std::move(content));
  return true;
}

}  // namespace market
