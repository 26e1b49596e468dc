// Plays the trading centre of one session of the fake bridge.
//
//   FakeBridge fake;
//   FakeCentre centre(fake, fake.bridge.TCJYConnectSession(connected, "102"));
//   centre.connect();
//   fake.bridge.TCJYCall5xHJob(202, order, 2000, answered);
//   EXPECT_EQ(centre.last().value(140), "600000");
//   centre.answer({146, 149}, {{"17", ""}});    // columns and rows, for the oldest request without an answer
//   settle();                                   // everything comes from the event loop
#pragma once

#include <QList>
#include <QStringList>
#include <cstdlib>

#include "access/trade_job.h"
#include "bridge/core_text.h"
#include "ix/record.h"
#include "support/fakes/fake_core.h"

namespace vyr::test {

class FakeCentre {
 public:
  struct Request {
    int functionNo = 0;
    ulmex::JobKind kind = {};
    RequestFields fields{};

    // Null for a field that wasn't sent.
    QString value(int fieldId) const {
      for (const RequestField& field : fields)
        if (field.fieldId == fieldId) return field.value;
      return {};
    }
  };
  struct Column {
    Column(int fieldId, QString title = {}) : fieldId(fieldId), title(std::move(title)) {}
    int fieldId;
    QString title;  // the number when it is empty
  };

  FakeCentre(FakeBridge& fake, int sessionId) : m_session(fake.session(sessionId).shared_from_this()) {}

  // --- the connection ---
  void connect() { post(mobile::MessageKind::connected, {}); }
  void lose(const QString& why = "连接失败") { post(mobile::MessageKind::connectionLost, {7, 10005, coreText(why)}); }
  bool isQuit() const { return m_session->IsClosed(); }

  // --- what was asked ---
  std::size_t count() const { return m_session->submitted.size(); }
  std::size_t unanswered() const { return count() - m_answered; }
  Request request(std::size_t index) const {
    const FakeJob& job = *m_session->submitted.at(index);
    Request request{.functionNo = int(numberAt(job.Get("FuncID"), 0)), .kind = job.kind()};
    for (const Values& field : job.fields)
      request.fields.append({int(numberAt(field, 0)), screenText(textAt(field, 1)), numberAt(field, 2) != 0});
    return request;
  }
  Request last() const { return request(count() - 1); }

  // --- answers: each ends the oldest request that has none yet ---
  void answer(const QList<Column>& columns, const QList<QStringList>& rows) {
    end(ulmex::Delivery::answered, {}, record(0, {}, columns, rows));
  }
  // As the centre does it: a refused login is an error, a refused call an answer with a return code.
  void refuse(int code, const QString& reason) {
    const bool isCheck = m_session->submitted.at(m_answered)->jobType() == JobRequest::login;
    end(ulmex::Delivery::answered, isCheck ? ulmex::JobError{6, code, coreText(reason)} : ulmex::JobError{},
        record(code, reason, {}, {}));
  }
  void kickOut(const QString& reason) { end(ulmex::Delivery::answered, {4, -5, coreText(reason)}); }
  void timeOut() { end(ulmex::Delivery::unanswered, {7, ulmex::kTimedOut, coreText("作业已超时")}); }
  void breakLine() { end(ulmex::Delivery::unanswered, {3, 17007, coreText("通讯错误或者客户机错误(3:17007)。")}); }
  void leaveUnsent() { end(ulmex::Delivery::notSent, {100, 20000, coreText("系统重连中,请稍后!")}); }

  static CIXCommon record(int code, const QString& text, const QList<Column>& columns, const QList<QStringList>& rows) {
    CIXCommon record;
    record.CreateStructToHostWrite("0", ix::kMaxGrowingText, ix::option::version2 | ix::option::freeFields);
    for (const Column& column : columns) {
      const QString title = column.title.isEmpty() ? QString::number(column.fieldId) : column.title;
      const ix::FieldInfo info{
          .fieldId = std::uint16_t(column.fieldId), .name = TClibStr(coreText(title)), .showFlag = 1};
      record.AddFieldDynamic(info.fieldId, &info);
    }
    for (const QStringList& row : rows) {
      for (const QString& value : row) record.AddItemValue(coreText(value));
      record.AddEOL();
    }
    record.SetReturn(code, coreText(text), int(rows.size()));
    record.ModifyAccessOpt(ix::access::read, ix::access::write);
    return record;
  }

 private:
  struct EndedJob : FakeJob, ulmex::ITradeJob {
    explicit EndedJob(const FakeJob& asked) : FakeJob(asked) {}
    virtual ~EndedJob() = default;
    CTcParameterSet& ParamSet() override { std::abort(); }  // nobody fills a job that has ended
    const CIXCommon* ResultSet() const override { return rows ? &*rows : nullptr; }
    ulmex::Delivery delivery() const override { return how; }

    std::optional<CIXCommon> rows;
    ulmex::Delivery how = ulmex::Delivery::notSent;
  };

  void end(ulmex::Delivery how, ulmex::JobError error, std::optional<CIXCommon> rows = {}) {
    const auto job = std::make_shared<EndedJob>(*m_session->submitted.at(m_answered++));
    job->how = how;
    job->rows = std::move(rows);
    job->setError(std::move(error));
    m_session->PostMessage({mobile::MessageKind::answer, m_session, job});
  }
  void post(mobile::MessageKind kind, ulmex::JobError error) {
    const auto job = std::make_shared<FakeJob>("CTAJob_Open", 0, JobRequest::login);
    job->setError(std::move(error));
    m_session->PostMessage({kind, m_session, job});
  }

  std::shared_ptr<FakeSession> m_session;
  std::size_t m_answered = 0;
};

}  // namespace vyr::test
