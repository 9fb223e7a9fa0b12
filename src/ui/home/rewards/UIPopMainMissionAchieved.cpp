/*
 * Queues a message for an achieved main mission and lights the star that it has brought. Create
 * shows the earlier stars and, after a delay, starts an effect whose end lights the new one.
 * m_new_star carries that star from step to step.
 */
#include "ui/home/rewards/UIPopMainMissionAchieved.h"

#include "app/openers/HomeOpeners.h"
#include "app/panels/Notifications.h"
#include "app/widgets/Looks.h"
#include "data/rows/MissionRows.h"
#include "model/missions/MissionInst.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"

COMPONENT(UIPopMainMissionAchieved)

void UIManager::ShowPopMainMissionAchieved(MissionInst& mission) {
  if (mission.MyData()) Notifications::Post<UIPopMainMissionAchieved>(mission.MyData()->Name, mission.CurStar);
}

void UIPopMainMissionAchieved::Create(const std::string& name, int stars) {
  SetText(UILabelName, name);
  // With 3 stars, old_stars is 2, so StarList[2] is the new star. 0 stars count as 1 and give
  // index 0.
  const int old_stars = std::max(stars, 1) - 1;
  ShowStars(StarList, old_stars);
  if (old_stars >= std::ssize(StarList)) return;
  m_new_star = StarList[old_stars];
  After(StarAnimDelay, &UIPopMainMissionAchieved::AnimateNewStar);
}

// Shows an effect in place of the new star, and then the star itself.
void UIPopMainMissionAchieved::AnimateNewStar() {
  EffectBase* effect = EffectManager::CreateEffect(PrefabEffectStar, &m_new_star->Object());
  if (!effect) return LightNewStar();
  m_new_star->SetOn(false);
  ListenOnce(effect->OnEffectInstDestroy, &UIPopMainMissionAchieved::LightNewStar);
}

void UIPopMainMissionAchieved::LightNewStar() {
  if (!m_new_star) return;
  m_new_star->SetColor(Palette::White);
  m_new_star->SetOn(true);
}
