#pragma once

// Tests and tools measure texts and wait for transfers without a main program; this makes the application for them.
// It is the platform's one call upward: the application is the router, so forms/router.cpp defines it.
void needApplication();
