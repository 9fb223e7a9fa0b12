#include "platform/storage/Resources.h"

// Part of every program here, so that each finds the content wherever it is started.
[[maybe_unused]] static const bool content_is_known = (Resources::SetFolders({Resources::FolderOfProgram()}), true);
