// How fast packets are enciphered and digested, on one core: packets of 16 KB, the cipher keyed once.
#include <benchmark/benchmark.h>

#include "crypto/cipher/blowfish.h"
#include "crypto/cipher/session_cipher.h"
#include "crypto/cipher/text_keyed_des.h"
#include "crypto/digest/digest_by_id.h"
#include "crypto/digest/md5.h"
#include "crypto/publickey/public_key.h"

namespace {

// Measures how many bytes a second the ciphers and digests take, and how long a key pair takes.
// Ciphers get their key before the loop, so only the enciphering is timed, and DoNotOptimize()
// keeps the compiler from dropping results that nobody reads. The common packet has 16368 bytes,
// which is 341 blocks of 48 or 1023 of 16.
constexpr std::size_t kPacket = 16 * 1024 - 16;  // whole blocks of every cipher, 48 bytes included

void countBytes(benchmark::State& state, std::size_t packet = kPacket) {
  state.SetBytesProcessed(std::int64_t(state.iterations()) * std::int64_t(packet));
}

void sessionCipher(benchmark::State& state) {
  TSessionRender cipher;
  cipher.SetAlgorithm(int(state.range(0)));
  cipher.SetKey(std::string("0123456789ABCDEF"));
  std::string packet(kPacket + 28, 'p');
  // The input is the first kPacket bytes of the buffer that also takes the output, so the 28 bytes
  // behind them are never enciphered.
  for (auto _ : state) benchmark::DoNotOptimize(cipher.Encrypt(crypto::Bytes(packet.data(), kPacket), packet));
  countBytes(state);
}
// Both ends are included: eleven runs, one for each algorithm number.
BENCHMARK(sessionCipher)->DenseRange(0, 10);

void blowfish(benchmark::State& state) {
  const CBlowfish cipher(std::string("0123456789ABCDEF"));
  std::string packet(kPacket, 'p');
  for (auto _ : state) benchmark::DoNotOptimize(cipher.Encrypt(packet));
  countBytes(state);
}
BENCHMARK(blowfish);

void wideDes(benchmark::State& state) {
  const CDes3 cipher("0123456789ABCDEF", 3);
  std::string packet(kPacket, 'p');
  for (auto _ : state) benchmark::DoNotOptimize(cipher.Encrypt(packet));
  countBytes(state);
}
BENCHMARK(wideDes);

void digestById(benchmark::State& state) {
  THashRender digest;
  digest.SetAlgorithm(unsigned(state.range(0)));
  const std::string packet(kPacket, 'p');
  for (auto _ : state) {
    // One object digests all packets, so Final() has to leave it ready for the next Update().
    digest.Update(packet);
    benchmark::DoNotOptimize(digest.Final());
  }
  countBytes(state);
}
BENCHMARK(digestById)->DenseRange(0, 8);

void md5OfShortText(benchmark::State& state) {
  const std::string text(100, 't');
  for (auto _ : state) benchmark::DoNotOptimize(MD5HexOfBuffer(text));
  // The size has to be passed, or the rate would be reckoned with 16368 bytes instead of 100.
  countBytes(state, text.size());
}
BENCHMARK(md5OfShortText);

void makeKeyPair(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(pkGenerateKeyPair(unsigned(state.range(0)), int(state.range(1))));
}
// Each pair goes to pkGenerateKeyPair() in this order. No bytes are counted, so the result is the
// time for one key pair.
BENCHMARK(makeKeyPair)->Args({0, 4})->Args({1, 4})->Args({2, 2})->Args({3, 2})->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
