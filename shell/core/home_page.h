// The maker's home page. The user's own is among the company's details.
#pragma once

inline constexpr char HomePage[] = "https://www.example.com/";
