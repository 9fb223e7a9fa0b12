#include "platform/storage/Resources.h"

// Lets each program in bench/ find content/ from any working directory.
[[maybe_unused]] static const bool content_is_known = (Resources::SetFolders({Resources::FolderOfProgram()}), true);
