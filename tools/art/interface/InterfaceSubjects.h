#pragma once

#include "Art.h"

Subject FontsSubject();
Subject LoginPictureSubject();
Subject LogoSubject();
