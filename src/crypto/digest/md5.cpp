#include "crypto/digest/md5.h"

#include <algorithm>

#include "crypto/hex.h"

void MD5Init(MD5Context& context) { context.digest.restart(); }

void MD5Update(MD5Context& context, crypto::Bytes data) { context.digest.update(data); }

MD5Digest MD5Final(MD5Context& context) {
  MD5Digest digest;
  context.digest.finish(digest.data());
  return digest;
}

std::string MD5HexOfBuffer(crypto::Bytes data) {
  MD5Context context;
  MD5Update(context, data);
  return crypto::lowerHex(MD5Final(context));
}

MD5Digest MD5OfBuffer(crypto::Bytes data) {
  if (data.empty()) return {};
  MD5Context context;
  MD5Update(context, data);
  return MD5Final(context);
}

bool MD5DigestEqual(crypto::Bytes one, crypto::Bytes other) {
  return one.size() == 16 && std::ranges::equal(one, other);
}
