// What the ship's components know of its captain. Everybody else asks Captain.
#pragma once

#include <cstdint>
#include <string>

class NamesCaptain {
 public:
  virtual int32_t CaptainsAccount() const = 0;  // below 1 until the sign-in is finished
  virtual std::string CaptainsName() const = 0;

 protected:
  ~NamesCaptain() = default;
};

class GuardsSaves {
 public:
  virtual int32_t WritableAccount() const = 0;  // Captain::AccountToSave

 protected:
  ~GuardsSaves() = default;
};
