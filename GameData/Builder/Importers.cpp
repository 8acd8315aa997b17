#include "GameData/Builder/Importers.h"

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/FontImporter.h"
#include "GameData/Builder/PictureImporter.h"
#include "GameData/Builder/ShapeImporter.h"
#include "GameData/Builder/SoundImporter.h"
#include "Runtime/Utilities/StringUtility.h"

static void ImportBytes(ImportedFile& file) {
    file.fields.Add("m_Script", JsonValue::String(file.place, file.contents));
}

static void ImportText(ImportedFile& file) {
    file.fields.Add("m_Script",
                    JsonValue::String(file.place, BuildInput::RemoveByteOrderMark(file.contents)));
}

static constexpr Importer kImporters[] = {
    {".bytes", "TextAsset", ImportBytes},
    {".jpeg", "Texture2D", ImportPicture},
    {".jpg", "Texture2D", ImportPicture},
    {".m4a", "AudioClip", ImportCompressedSound},
    {".mb", "Mesh", ImportShape},
    {".mp3", "AudioClip", ImportCompressedSound},
    {".ogg", "AudioClip", ImportCompressedSound},
    {".otf", "Font", ImportFont},
    {".otf", "Texture2D", ImportFontPicture},
    {".png", "Texture2D", ImportPicture},
    {".shader", "Shader", ImportText},
    {".ttf", "Font", ImportFont},
    {".ttf", "Texture2D", ImportFontPicture},
    {".txt", "TextAsset", ImportText},
    {".wav", "AudioClip", ImportSound},
};

const Importer* FindImporter(const std::string& path, const std::string& className) {
    const std::string name = ToLowerCopy(path);
    const Importer* usual = nullptr;
    for (const Importer& importer : kImporters) {
        if (!name.ends_with(importer.ending)) continue;
        if (importer.className == className) return &importer;
        if (!usual) usual = &importer;
    }
    return usual;
}
