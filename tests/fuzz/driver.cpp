// Feeds a fuzz target its seeds and a number of changed ones: fuzz_NAME SEED-FOLDER [COUNT, 4000 without]
//
// Every run makes the same changes. An input that the sanitizers stop is left in fuzz_NAME.input.
#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>
#include <string>
#include <vector>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size);
// The address is null when no sanitizer runtime is linked in, so main tests it before the call.
extern "C" [[gnu::weak]] void __sanitizer_set_death_callback(void (*callback)());

namespace {

constexpr int kUsualInputs = 4000;
constexpr std::size_t kLongestInput = 64 * 1024;

// The death callback takes no arguments, so keepInput can reach the path and the bytes only as
// globals.
std::string inputPath;
std::string input;

void keepInput() { std::ofstream(inputPath, std::ios::binary) << input; }

void run(const std::string& bytes) {
  // This must come before the call: the target may not return, and keepInput writes whatever
  // stands here.
  input = bytes;
  // A copy of the exact size on the heap: reading after it is noticed.
  const std::vector<std::uint8_t> copy(bytes.begin(), bytes.end());
  LLVMFuzzerTestOneInput(copy.data(), copy.size());
}

class Changer {
 public:
  explicit Changer(const std::vector<std::string>& seeds) : seeds_(seeds) {}

  std::string next() {
    std::string bytes = seeds_[below(seeds_.size())];
    for (std::size_t changes = 1 + below(4); changes > 0; --changes) change(bytes);
    bytes.resize(std::min(bytes.size(), kLongestInput));
    return bytes;
  }

 private:
  // A bound of 0 gives 0, so an empty seed can be changed like the others.
  std::size_t below(std::size_t bound) { return random_() % std::max<std::size_t>(bound, 1); }

  void change(std::string& bytes) {
    static constexpr char kTelling[] = {'\0', '\x01', '\x7F', '\x80', '\xFE', '\xFF', '"', '\\', '<', '[', '=', '\n'};
    // The place may be the end itself, where an insertion appends. The count stops at 64 and at
    // the end of the string: with 10 bytes and place 7 it is 0 to 3.
    const std::size_t place = below(bytes.size() + 1);
    const std::size_t count = below(std::min<std::size_t>(bytes.size() - place, 64) + 1);
    const std::string& other = seeds_[below(seeds_.size())];
    switch (below(6)) {
      case 0: bytes.resize(place); break;
      case 1: bytes.erase(place, count); break;
      case 2: bytes.insert(place, bytes.substr(place, count)); break;
      case 3: bytes.insert(place, 1 + below(8), kTelling[below(sizeof kTelling)]); break;
      // Takes 64 bytes of the other seed, or fewer when it ends sooner.
      case 4: bytes.insert(place, other, below(other.size()), 64); break;
      default:
        // At the end there is no byte to replace, and the string stays as it is.
        if (place < bytes.size()) bytes[place] = below(2) ? kTelling[below(sizeof kTelling)] : char(below(256));
    }
  }

  // Held by reference, so the seeds must outlive the Changer. They must not be empty either, as
  // next() would still read element 0; main returns before that.
  const std::vector<std::string>& seeds_;
  // The standard fixes the numbers that mt19937 gives for a seed, and below() takes a plain
  // remainder because the results of the standard distributions differ between libraries.
  std::mt19937 random_{20240229};
};

}  // namespace

int main(int count, char** arguments) {
  if (count < 2 || count > 3) return std::fprintf(stderr, "usage: %s SEED-FOLDER [COUNT]\n", arguments[0]), 2;
  const int changedInputs = count == 3 ? std::atoi(arguments[2]) : kUsualInputs;
  std::vector<std::filesystem::path> paths;
  for (const auto& entry : std::filesystem::directory_iterator(arguments[1])) paths.push_back(entry.path());
  // A directory is listed in no fixed order. Unsorted, the same random number could pick another
  // seed in the next run.
  std::sort(paths.begin(), paths.end());
  std::vector<std::string> seeds;
  for (const auto& path : paths) {
    std::ifstream file(path, std::ios::binary);
    seeds.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
  }
  if (seeds.empty()) return std::fprintf(stderr, "no seeds in %s\n", arguments[1]), 2;

  inputPath = std::string(arguments[0]) + ".input";
  if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(keepInput);
  // The data pointer of an empty vector may be null, so a target has to bear null with size 0.
  run({});
  for (const std::string& seed : seeds) run(seed);
  Changer changer(seeds);
  for (int i = 0; i < changedInputs; ++i) run(changer.next());
  std::printf("%zu seeds and %d changed ones\n", seeds.size(), changedInputs);
}
