#pragma once

#include "engine/Component.h"

// A press on the element, or on what lies below it, leaves the keyboard where it is.
class KeepsSelection : public Component {};
