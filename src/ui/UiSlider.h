// Controls with a handle on a track: sliders for values, scrollbars for places.
#pragma once

#include "ui/UiControl.h"

class UiTrackControl : public UiControl, public HandlesDrag, public HandlesClick {
 public:
  bool isVertical = false;  // from the bottom up, else from the left
  Ref<UiRect> handle;       // below an element over which it moves

  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerClick(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;

 protected:
  // The share of the track that the handle covers.
  virtual float HandleShare() const = 0;
  virtual float Share() const = 0;
  virtual void Follow(float share) = 0;
  void PlaceHandle();

 private:
  float ShareAt(const PointerEvent& event) const;
  float grip_ = 0;  // from the handle's middle to where it was taken
};

class UiSlider : public UiTrackControl {
 public:
  float least = 0, most = 1;
  bool isWhole = false;
  Ref<UiRect> fill;  // from the track's beginning to the value
  Event<float> onChange;

  // "Background", "Fill" and "Handle".
  static UiSlider& Add(UiRect& parent, std::string name);
  float value() const { return value_; }
  void Set(float value);
  void SetSilently(float value);

  void OnAfterFrame() override;
  std::string Describe() const override;

 protected:
  float HandleShare() const override { return 0; }
  float Share() const override;
  void Follow(float share) override { Set(least + (most - least) * share); }

 private:
  float value_ = 0;
};

class UiScrollbar : public UiTrackControl {
 public:
  float size = 0.2f;  // what is seen of the whole, 0 to 1
  Event<float> onChange;

  // A track with a "Handle".
  static UiScrollbar& Add(UiRect& parent, std::string name, bool isVertical);
  float value() const { return value_; }
  void Set(float value);
  void SetSilently(float value);

  void OnAfterFrame() override;
  std::string Describe() const override;

 protected:
  float HandleShare() const override { return size; }
  float Share() const override { return value_; }
  void Follow(float share) override { Set(share); }

 private:
  float value_ = 0;
};
