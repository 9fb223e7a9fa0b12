#include "app/widgets/MaskedInput.h"

#include <algorithm>

#include "model/base/CommonManager.h"

namespace {

void Show(TextInput& input, std::string_view sent) {
  const std::size_t behind_caret = input.Value().size() - input.SelectionEnd();  // shown as sent since it was typed
  input.SetValue(sent);
  const std::size_t caret = sent.size() - std::min(sent.size(), behind_caret);
  input.Select(caret, caret);
}

}  // namespace

void ShowAsSent(TextInput& input, int most_letters) {
  Show(input, CommonManager::CheckStringValidate(input.Value(), most_letters));
}

// A blank at the end may still become one between two letters.
void ShowTrimmedAsSent(TextInput& input, int most_letters) {
  const std::string_view typed = input.Value();
  const std::string_view end = typed.ends_with(' ') ? " " : "";
  Show(input, CommonManager::CheckStringValidate(Trim(typed), most_letters).append(end));
}
