#pragma once

struct ImportedFile;

// Sounds that are played as they are, any number at a time.
void ImportSound(ImportedFile& file);

// Compressed sounds stay compressed. The phone plays one of them at a time: they are for music. With
// "m_AppleNative": 0 the clip becomes a sound like others.
void ImportCompressedSound(ImportedFile& file);
