#pragma once

#include "Art.h"

Subject LoginPictureSubject();
Subject LogoSubject();
