#include "crypto/digest/digest_by_id.h"

#include "crypto/digest/md2.h"
#include "crypto/digest/reversed_digests.h"
#include "crypto/digest/sha.h"
#include "crypto/digest/sm3.h"

namespace {

std::unique_ptr<THashModule> makeDigest(unsigned id) {
  switch (id) {
    case 0: return std::make_unique<TMD2>();
    case 1: return std::make_unique<TMD5>();
    case 2: return std::make_unique<TSHA>();
    case 3: return std::make_unique<TSHA1>();
    case 4: return std::make_unique<TSHA2>(true);
    case 5: return std::make_unique<TSHA2>(false);
    case 6: return std::make_unique<TSHA4>(true);
    case 7: return std::make_unique<TSHA4>(false);
    case 8: return std::make_unique<TSM3>();
    default: return nullptr;
  }
}

}  // namespace

bool THashRender::SetAlgorithm(unsigned id) {
  algorithm_ = makeDigest(id);
  return algorithm_ != nullptr;
}

bool THashRender::Update(crypto::Bytes data) {
  if (algorithm_) algorithm_->Update(data);
  return algorithm_ != nullptr;
}

std::string THashRender::Final() {
  std::string digest(DigestSize(), '\0');
  if (algorithm_) algorithm_->Final(crypto::WritableBytes(digest).data());
  return digest;
}
