// Programs of the graphics device.
#pragma once

// Throws std::runtime_error with the driver's words when it refuses one of the sources.
unsigned LinkShader(const char* vertexSource, const char* fragmentSource);
