#include "data/rows/ActivityRows.h"

#include <algorithm>

#include "data/DataServices.h"
#include "data/LocalDataManager.h"

void ActivityRewardData::SetRewardList(ProductStacks rewards) {
  CopyToPairs(rewards, *this);
  KeepResources(std::move(rewards));
}

const ProductStacks& RewardsByRankData::StorageInstList() const {
  if (!m_resources) {
    m_resources.emplace();
    ForEachPair(*this, [&](int id, int count) {
      if (id > 0) m_resources->push_back({id, count});
    });
  }
  return *m_resources;
}

// Returns the next day on which the activity takes place, at the time of day when it starts. If that day is today, the
// start may have passed already.
DateTime ScheduleData::StartTime() const {
  const DateTime now = DataServices::CurDateTime();
  int days_until = 0;  // daily activities take place today
  if (MyDateType() == DateType::Monthly) {
    days_until = TheDay - now.Day();
    if (days_until < 0) days_until += DateTime::DaysInMonth(now.Year(), now.Month());
  } else if (MyDateType() == DateType::Weekly) {
    days_until = TheDay - now.DayOfWeek();
    if (days_until < 0) days_until += 7;
  }
  return now.Midnight().AddDays(days_until).AddSeconds(StartHour * 3600.0 + StartMinute * 60.0);
}

const std::vector<ActivityRewardData>* ActivityData::RewardDataList() const {
  return DataBank().ActRewardDataDB.Find(ID);
}

const std::vector<ScheduleData>* ActivityData::ScheduleList() const {
  if (!m_schedule_list) {
    std::vector<ScheduleData>* schedules = DataBank().ScheduleDB.Find(ID);
    if (schedules) std::ranges::stable_sort(*schedules, LocalData::CompareScheduleByTime);
    m_schedule_list = schedules;
  }
  return m_schedule_list;
}

// Returns when the activity starts next, after the given time. If all starts in the schedule have passed, returns the
// first of them plus one day.
DateTime ActivityData::GetNextStartTime(DateTime cur_time) const {
  const std::vector<ScheduleData>* schedules = ScheduleList();
  if (!schedules || schedules->empty()) return {};
  for (const ScheduleData& schedule : *schedules) {
    if (schedule.StartTime() > cur_time) return schedule.StartTime();
  }
  return schedules->front().StartTime().AddDays(1);
}
