// What a trading centre answers: whatever the bytes, each job ends or asks on, and nothing is read outside an answer.
//
// An input is the answers of a login and of the calls after it, with "##" between them. The first byte of each says
// what it is: N an error notice, P a push, any other the answer to the request.
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string_view>

#include "foundation/system/directories.h"
#include "net/skep/client_model.h"
#include "tradecentre/client.h"
#include "tradecentre/job.h"

using namespace tradecentre;

namespace {

struct PlainLine : CSkepPeer {
  bool Type2Decrypt(std::string&) const override { return true; }
  void Abort(const SkepError&, bool) override {}
  bool EncodeRequestPacket(SkepTransaction&) override { return true; }
  bool DecodeAnswerPacket(SkepMsg&) override { return true; }
  std::size_t MeasurePacket(std::string_view) const override { return 0; }
  std::optional<SkepRoute> RouteAnswerPacket(std::string_view) const override { return {}; }
};

// Passwords can't be written without their key.
struct OwnFolders {
  OwnFolders() {
    if (!mkdtemp(root.data())) std::abort();
    std::filesystem::create_directories(root + "/data/home/syscfg");
    std::ofstream(root + "/data/home/syscfg/keys.ini") << "[Keys]\nSecureFieldKey=key\n";
    foundation::setAppDirectories(foundation::AppDirectories::below(root));
  }
  ~OwnFolders() { std::filesystem::remove_all(root); }
  std::string root = std::filesystem::temp_directory_path() / "vyr-fuzz-XXXXXX";
};

std::string takeAnswer(std::string_view& answers) {
  const std::string answer(answers.substr(0, answers.find("##")));
  answers.remove_prefix(std::min(answer.size() + 2, answers.size()));
  return answer;
}

void play(CTcJob::Type type, CTcClient& client, std::string_view& answers) {
  CTcJob job(type);
  job.functionId = function::shareholders;
  job.followsPages = true;
  job.Attach(client);
  job.Run();
  while (const auto request = job.TakeRequest()) {
    std::string answer;
    while ((answer = takeAnswer(answers)).starts_with('P'))
      for (const std::uint16_t push : {code::dataPush, code::jobPush, code::statusPush})
        client.OnPush(push, answer.substr(1));
    const std::uint16_t answerCode = answer.starts_with('N') ? code::errorNotice : request->command;
    job.OnAnswerArrived({Cookie(request->value), request->command, answerCode, answer.erase(0, 1)});
  }
  if (!job.IsCompleted()) std::abort();
  job.OnJobAnswer();
  job.GetResultSet().GetIXCommon();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const OwnFolders folders;
  static CSysRSManager threads;
  static CSkepCliModel transport(threads);
  CTcCliModel model(transport, {}, std::nullopt);
  model.settings.usesSessionCipher = model.settings.sendsTerminalText = false;
  const auto client = model.CreateClient();
  client->AttachPeer(std::make_shared<CTcPeer>(std::make_shared<PlainLine>()));
  client->SetState(ClientState::reconnecting);

  std::string_view answers(reinterpret_cast<const char*>(data), size);
  using enum CTcJob::Type;
  for (const CTcJob::Type type : {login, functionCall, simpleCall, rawCall}) play(type, *client, answers);
  return 0;
}
