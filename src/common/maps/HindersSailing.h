// For components that keep their ship from sailing while they last: it has sunk, is frozen or dizzy.
#pragma once

class HindersSailing {
 public:
  // The ship hears no orders.
  virtual bool IsDeafToOrders() const = 0;
  // … and not even the server's. What begins to hold a ship also stops it.
  virtual bool HoldsShip() const { return false; }

 protected:
  ~HindersSailing() = default;
};
