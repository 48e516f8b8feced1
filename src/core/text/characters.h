// Small questions about single characters. Letter case and digits are those of ASCII.
#pragma once

// How 8-bit text becomes 16-bit text: bytes from 0x80 become U+FF80 and up, and narrowing gives them back.
constexpr char16_t Widen(char c) { return static_cast<char16_t>(static_cast<signed char>(c)); }
constexpr char16_t Widen(char16_t c) { return c; }

constexpr bool IsBlank(char16_t c) { return c <= 32; }
constexpr bool IsDigit(char16_t c) { return c >= '0' && c <= '9'; }
constexpr bool IsLetter(char16_t c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
constexpr char16_t Lower(char16_t c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; }
constexpr char16_t Upper(char16_t c) { return c >= 'a' && c <= 'z' ? c - 32 : c; }
