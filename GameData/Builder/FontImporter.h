#pragma once

struct ImportedFile;

// A font of outlines is drawn in one size, "size" in pixels, for western European texts. It takes two assets
// of the same file and size: a Font, which knows its characters, and a Texture2D with their pictures.
void ImportFont(ImportedFile& file);
void ImportFontPicture(ImportedFile& file);
