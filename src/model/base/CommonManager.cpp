#include "model/base/CommonManager.h"

#include "platform/base/Log.h"

namespace {

double server_offset = 0;  // days that the servers are ahead of the device
int last_tmp_id = 0;

}  // namespace

DateTime CommonManager::CurDateTime() { return DateTime::FromOA(CurDateTimeOA()).value_or(DateTime()); }
double CommonManager::CurDateTimeOA() { return Clock::LocalNow().ToOA() + server_offset; }
void CommonManager::SetCurDateTimeOA(double days) {
  if (DateTime::FromOA(days)) server_offset = days - Clock::LocalNow().ToOA();
}

float CommonManager::CompareDateTime(DateTime datetime) {
  const DateTime now = CurDateTime();
  return now > datetime ? static_cast<float>(now.SecondsSince(datetime)) : 0;
}

double CommonManager::SecondsFromNow(double seconds) { return CurDateTime().AddSeconds(seconds).ToOA(); }
bool CommonManager::IsToday(DateTime datetime) { return datetime.IsSameDay(CurDateTime()); }

int CommonManager::GetTmpInstID() { return ++last_tmp_id; }

void CommonManager::DebugLog(std::string_view line_text) { Log::Write(LogLevel::Log, line_text); }
