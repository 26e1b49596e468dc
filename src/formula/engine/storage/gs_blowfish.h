// The cipher of formula files: each 8 bytes for themselves.
#pragma once

#include "crypto/cipher/blowfish.h"

struct GsBlowfish {
  static void Init(CBlowfish& context, crypto::Bytes key) { context.SetKey(key); }
  // In place. 1 when done; 0 and no change for a length that is no multiple of 8.
  static int DecryptBuffer(const CBlowfish& context, crypto::WritableBytes buffer) { return context.Decrypt(buffer); }
  static int EncryptBuffer(const CBlowfish& context, crypto::WritableBytes buffer) { return context.Encrypt(buffer); }
};
