#!/usr/bin/env python3
"""Writes src/core/text/base-letters.inc: every accented character with its base letter, from the Unicode 3.2 data."""
import os
import unicodedata

ucd = unicodedata.ucd_3_2_0
pairs = []
for code in range(0xC0, 0xFB4F):
    if 0xAC00 <= code <= 0xD7A3 or 0xD800 <= code <= 0xDFFF or code == 0x344:
        continue
    direct = ucd.decomposition(chr(code))
    if direct.startswith('<') or len(direct.split()) < 2:
        continue
    pairs.append((code, ord(ucd.normalize('NFD', chr(code))[0])))

path = os.path.join(os.path.dirname(__file__), '..', 'src', 'core', 'text', 'base-letters.inc')
with open(path, 'w') as out:
    out.write('// Made by tools/make-base-letters.py: {character, base letter}, sorted by character.\n')
    for i in range(0, len(pairs), 6):
        out.write(' '.join(f'{{0x{c:04X}, 0x{b:04X}}},' for c, b in pairs[i:i + 6]) + '\n')
print(len(pairs), 'pairs')
