// A server list of 6,000 hosts, loaded by our documents and by libxml2.
#include <benchmark/benchmark.h>
#include <libxml/parser.h>

#include <string>

#include "foundation/config/xml/xml.h"

namespace {

// Builds one server list in memory and has two parsers load it again and again. Both loops count
// the same bytes, so their rates can be compared directly. Making and destroying the document
// belongs to the time of each pass.
std::string serverList() {
  std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<Optional><TAEngine><ClusterGroup>\n";
  for (int i = 0; i < 6000; ++i) {
    const std::string id = std::to_string(i);
    text += "  <Host ID=\"" + id + "\" Name=\"上海行情主站" + id + "\" Addr=\"10.1." + std::to_string(i % 256) +
            ".7\" Port=\"7709\" WeightFactor=\"0\"/>\n";
  }
  return text + "</ClusterGroup></TAEngine></Optional>\n";
}

void loadOurs(benchmark::State& state) {
  const std::string text = serverList();
  for (auto _ : state) {
    // A fresh document for each pass, so nothing from the last load is left in it.
    CXMLPro document("Optional");
    if (!document.LoadFromBuffer(text)) state.SkipWithError("not read");
  }
  state.SetBytesProcessed(state.iterations() * std::int64_t(text.size()));
}
BENCHMARK(loadOurs)->Unit(benchmark::kMillisecond);

void loadLibxml2(benchmark::State& state) {
  const std::string text = serverList();
  for (auto _ : state) {
    // No encoding is passed, so libxml2 takes UTF-8 from the XML declaration.
    xmlDocPtr document = xmlReadMemory(text.data(), int(text.size()), nullptr, nullptr, 0);
    if (!document) state.SkipWithError("not read");
    // The tree belongs to the caller and would pile up without this; a null document is accepted.
    xmlFreeDoc(document);
  }
  state.SetBytesProcessed(state.iterations() * std::int64_t(text.size()));
}
BENCHMARK(loadLibxml2)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
