/*
 * Turns the numbers of a hull into the sheer line, the rail and points on the planking. RailAt and
 * SideAt both start from SheerAt, so a change to the sheer moves rail, deck and planks together.
 * Nothing is stored between calls.
 */
#include "world/ships/Hull.h"

float Hull::SheerAt(float place) const {
  const float aft = Clamp01(1 - place / 0.5f), ahead = Clamp01((place - 0.5f) / 0.5f);
  return sheerAtStern * aft * aft + sheerAtBow * ahead * ahead;
}

float Hull::RailAt(float place) const {
  const auto behind = [&](float end) { return SmoothStep(end - 0.012f, end + 0.012f, place); };
  return freeboard + SheerAt(place) + quarterdeck.height * (1 - behind(quarterdeck.end)) +
         poop.height * (1 - behind(poop.end)) + forecastle.height * behind(forecastle.end);
}

Vec3 Hull::SideAt(float place, float height, float side) const {
  // From above: full at 42 % of the length, then round to the bow.
  const float ahead = Clamp01((place - 0.5f) / 0.5f);
  // Both halves are 1 at the middle, so they join without a step; at the bow the outline is 0 and
  // the two sides meet.
  const float outline = place < 0.5f ? Mix(sternWidth, 1, SmoothStep(-0.05f, 0.42f, place))
                                     : Power(1 - Power(ahead, bowBluntness), 0.62f);
  // From ahead: widest at a third of the height, narrower towards the rail.
  const float up = height / (freeboard + SheerAt(place));
  float section = up < 0.35f ? 1 - 0.10f * (0.35f - up) / 0.35f
                             : 1 - tumblehome * Power((up - 0.35f) / 0.65f, 1.4f) *
                                       (1 - 0.6f * SmoothStep(0.7f, 1, place));
  const float flare = Mix(1, Mix(0.72f, 1.04f, Clamp01(up)), SmoothStep(0.6f, 1, place));
  const float tuck = Mix(1, Mix(0.5f, 1, SmoothStep(-0.1f, 0.75f, up)), 1 - SmoothStep(0, 0.2f, place));
  section *= flare * tuck;

  // The bow stops leaning at the waterline and at freeboard height; the stern leans on in
  // proportion.
  const float rake = bowRake * SmoothStep(0.62f, 1, place) * Clamp01(height / freeboard) -
                     sternRake * (1 - SmoothStep(0, 0.22f, place)) * height / freeboard;
  return {Along(place) + rake, side * beam * 0.5f * outline * section, height};
}
