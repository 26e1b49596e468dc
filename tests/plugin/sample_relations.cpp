// The smallest relation module: it counts the event "Count" in the number that comes with it.
#include <string_view>

extern "C" void ClientNotify(void* /*engine*/, int, const char* event, void* object) {
  if (std::string_view(event) == "Count") ++*static_cast<int*>(object);
}
