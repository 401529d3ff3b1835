#pragma once

#include "engine/Component.h"

// On a text field whose Enter pays something. The keys on the screen may hide the price, so there "OK" only
// closes them.
class PaysOnEnter : public Component {};
