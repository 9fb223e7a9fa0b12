#include "platform/ui/motion/Typewriter.h"

#include <limits>

#include "platform/base/Number.h"
#include "platform/ui/widgets/Label.h"

COMPONENT(Typewriter)

void Typewriter::Restart() {
  m_letters = 0;
  if (Label* label = Get<Label>()) label->ShowLetters(0);
  SetOn(true);
}

void Typewriter::Finish() {
  if (Label* label = Get<Label>()) label->ShowLetters(std::numeric_limits<int>::max());
  if (!IsOn()) return;
  SetOn(false);
  OnEnd(Object());
}

// Shows as many letters as are due. OnEnd is raised when all are shown.
void Typewriter::Step(float seconds) {
  Label* label = Get<Label>();
  m_letters += seconds * LettersPerSecond;
  if (!label || m_letters >= static_cast<float>(label->LetterCount())) return Finish();
  label->ShowLetters(ToInt(m_letters));
}
