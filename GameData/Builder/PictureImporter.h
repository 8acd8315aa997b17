#pragma once

struct ImportedFile;

// PNG and JPEG files become textures, with smaller levels unless the text says "m_MipMap": false.
void ImportPicture(ImportedFile& file);
