#pragma once

struct ImportedFile;

// Rasterises an outline font for western European languages at one "size", in pixels. It takes two assets of
// the same file and size: a Font with the character metrics, and a Texture2D with the glyphs.
void ImportFont(ImportedFile& file);
void ImportFontPicture(ImportedFile& file);
