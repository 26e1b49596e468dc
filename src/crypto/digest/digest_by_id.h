// A digest chosen by the identifier that both sides of a connection agree on.
//
//   id   digest                      bytes     id   digest     bytes
//   0    MD2                         16        5    SHA-256    32
//   1    MD5 with reversed words     16        6    SHA-384    48
//   2    SHA-1 with reversed words   20        7    SHA-512    64
//   3    SHA-1                       20        8    SM3        32
//   4    SHA-224                     28
//
// 1 and 2 differ from the published digests of the same message (reversed_digests.h).
#pragma once

#include <memory>
#include <string>

#include "crypto/bytes.h"
#include "crypto/digest/hash_module.h"

// SetAlgorithm once, then for each message Update and Final; one thread at a time. Pass a message in one
// Update: from id 3 on, every Update begins a new one.
class THashRender {
 public:
  // False, and without an algorithm, for another identifier than those above.
  bool SetAlgorithm(unsigned id);

  // False without an algorithm.
  bool Update(crypto::Bytes data);

  // The digest; empty without an algorithm.
  std::string Final();

  // 0 without an algorithm.
  std::size_t DigestSize() const { return algorithm_ ? algorithm_->DigestSize() : 0; }

 private:
  std::unique_ptr<THashModule> algorithm_;
};
