#pragma once

struct ImportedFile;

// PNG and JPEG files become textures, with mip levels unless "m_MipMap" is false.
void ImportPicture(ImportedFile& file);
