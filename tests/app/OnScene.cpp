/*
 * Registers the scene controller without behaviour that test templates name as EmptyScene.
 */
#include "tests/app/OnScene.h"

class EmptyScene : public SceneController {};
COMPONENT(EmptyScene)
