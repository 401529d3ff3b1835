// What saving and the trail ask the ship's components about its captain.
#pragma once

#include <cstdint>
#include <string>

class Object;

// Who the captain is, as far as the ship knows.
class NamesCaptain {
 public:
  virtual int32_t CaptainsAccount() const = 0;  // below 1 until the sign-in is finished
  virtual std::string CaptainsName() const = 0;

 protected:
  ~NamesCaptain() = default;
};

// Whose word counts.
class GuardsSaves {
 public:
  // What the ship's guard says; 0 for a ship without one.
  static int32_t AccountOf(const Object& ship);
  // The account that this ship may write; 0 before the sign-in, and when another ship has taken it over.
  virtual int32_t WritableAccount() const = 0;

 protected:
  ~GuardsSaves() = default;
};
