#pragma once

#include "app/panels/UIGameBehavier.h"

class UIChallengeBoard : public UIGameBehavier {};
