#include "app/widgets/MaskedInput.h"

#include <algorithm>

void ShowAsSent(TextInput& input, std::string_view sent) {
  const std::size_t behind_caret = input.Value().size() - input.SelectionEnd();  // shown as sent since it was typed
  input.SetValue(sent);
  const std::size_t caret = sent.size() - std::min(sent.size(), behind_caret);
  input.Select(caret, caret);
}
