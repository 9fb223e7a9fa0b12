#pragma once

#include "app/BGMusic.h"
#include "platform/scene/Component.h"

class TribeInst;
class UIFogBoard;

// Base of the components that run a scene, such as login, home and battle. Its virtual functions say how the scenes
// differ.
class SceneController : public Component {
 public:
  static inline Ref<SceneController> Current;

  // The parent of panels and dialogs, unless they are part of another object
  virtual SceneObject* GetUILayer() const { return UILayer.Get(); }
  // The place of warnings on the UI layer: usually at the lower edge of the screen
  virtual Vec3 PlaceOfWarnings() const;
  // Prepares the fog that covers this scene before the next scene is loaded. Returns null if there is no fog.
  virtual UIFogBoard* PutUpCurtain() { return nullptr; }
  virtual BGMusic::BGMType Music() const { return BGMusic::BGMType::Login; }
  virtual std::string OwnMusic() const { return ""; }        // the piece that plays instead of Music(); "" for none
  virtual TribeInst* ShownTribe() const { return nullptr; }  // in a battle, the attacker; null if there is no tribe
  virtual bool IsBattle() const { return false; }
  virtual float Scale() const { return Object().Scale.x; }  // the scale of the objects in the scene

  // Restarts the current scene if it is a battle scene with this name. Returns false if the scene has to be loaded.
  virtual bool TryRestartInPlace(const std::string& /*scene_name*/) { return false; }
  virtual void OnBackKey() {}  // called when the Back key finds nothing to close

  // Widgets such as UIPriceItem use these to lead the player to a building, and to show the model of a building.
  virtual bool HasBuilding(int /*proto_id*/) const { return false; }
  virtual void GoToBuilding(int /*proto_id*/) {}
  virtual SceneObject* BuildingModel(int /*proto_id*/, SceneObject& /*parent*/) const { return nullptr; }

 protected:
  // Creates the services that all scenes use, such as music. Overrides must call this function.
  void Created() override;

  Ref<SceneObject> UILayer;
  Ref<SceneObject> FogRoot;  // the parent of the curtain of fog

  FIELDS(SceneController, UILayer, FogRoot)
};
