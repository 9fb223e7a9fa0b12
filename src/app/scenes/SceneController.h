#pragma once

#include "app/BGMusic.h"
#include "platform/scene/Component.h"

class TribeInst;
class UIFogBoard;

// Base of the components that run a scene: login, home, battle. The services, which know none of them, ask the present
// one for what only the scene can tell.
class SceneController : public Component {
 public:
  static inline Ref<SceneController> Current;

  // Where panels, dialogs and all other overlays are created.
  virtual SceneObject* GetUILayer() const { return UILayer.Get(); }
  // Where a warning stands on that layer. No panel has its words at the lower edge.
  virtual Vec3 PlaceOfWarnings() const;
  // The curtain that closes when the scene is left for another: laid over it, and still open. Null when there is none.
  virtual UIFogBoard* LayFogBoard() { return nullptr; }
  virtual BGMusic::BGMType Music() const { return BGMusic::BGMType::Login; }
  virtual std::string OwnMusic() const { return ""; }  // the name of a piece that takes the place of that kind
  // Whose home or side is shown; null outside the game.
  virtual TribeInst* ShownTribe() const { return nullptr; }
  virtual bool IsBattle() const { return false; }
  // The scale of the scene's own objects.
  virtual float Scale() const { return Object().Scale.x; }

  // A scene of that name is asked for, and the curtain has closed. True when this one begins anew instead.
  virtual bool RestartInPlace(const std::string& /*scene_name*/) { return false; }
  virtual void OnBackKey() {}  // while nothing is open that it closes

  // For what shows a price: the building that makes a product, the way there, and a copy of a building's look.
  virtual bool HasBuilding(int /*proto_id*/) const { return false; }
  virtual void GoToBuilding(int /*proto_id*/) {}
  virtual SceneObject* BuildingModel(int /*proto_id*/, SceneObject& /*parent*/) const { return nullptr; }

 protected:
  // Makes the services that are missing and puts their overlays on this scene. To be called first by those who
  // override it.
  void Created() override;

  Ref<SceneObject> UILayer;  // set on the scene
  Ref<SceneObject> FogRoot;

  FIELDS(SceneController, UILayer, FogRoot)
};
