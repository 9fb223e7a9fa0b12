#pragma once

#include <string>
#include <string_view>

#include "platform/draw/TextLayout.h"

// Keeps the layout of a text until the text or its style changes, because arranging the letters is slow.
class TextCache {
 public:
  const TextLayout& Get(std::string_view text, const TextStyle& style) const {
    if (!m_is_filled || m_text != text || m_style != style) {
      m_layout = TextLayout(text, style);
      m_text = text;
      m_style = style;
      m_is_filled = true;
    }
    return m_layout;
  }

 private:
  mutable TextLayout m_layout;
  mutable std::string m_text;
  mutable TextStyle m_style;
  mutable bool m_is_filled = false;
};
