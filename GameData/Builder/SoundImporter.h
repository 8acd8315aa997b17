#pragma once

struct ImportedFile;

// Uncompressed sounds, of which any number can play at a time.
void ImportSound(ImportedFile& file);

// Compressed sounds stay compressed. The phone plays one of them at a time, so they suit music. With
// "m_AppleNative": 0 the clip is decoded into an ordinary sound.
void ImportCompressedSound(ImportedFile& file);
