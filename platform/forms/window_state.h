#pragma once

enum class WindowState { Normal, Minimised, Maximised }; // Files and settings keep these numbers.
