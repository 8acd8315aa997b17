#include "GameData/Builder/Importers.h"

#include <algorithm>
#include <iterator>

#include "GameData/Builder/PictureImporter.h"
#include "GameData/Builder/ShapeImporter.h"
#include "GameData/Builder/SoundImporter.h"
#include "Runtime/Utilities/StringUtility.h"

static void ImportText(ImportedFile& file) {
    file.fields.Add("m_Script", TextValue::Text(file.place, file.contents));
}

static constexpr Importer kImporters[] = {
    {".bytes", "TextAsset", ImportText},
    {".jpeg", "Texture2D", ImportPicture},
    {".jpg", "Texture2D", ImportPicture},
    {".m4a", "AudioClip", ImportCompressedSound},
    {".mb", "Mesh", ImportShape},
    {".mp3", "AudioClip", ImportCompressedSound},
    {".ogg", "AudioClip", ImportCompressedSound},
    {".png", "Texture2D", ImportPicture},
    {".shader", "Shader", ImportText},
    {".txt", "TextAsset", ImportText},
    {".wav", "AudioClip", ImportSound},
};

const Importer* FindImporter(const std::string& path) {
    const std::string name = ToLowerCopy(path);
    const auto importer = std::find_if(std::begin(kImporters), std::end(kImporters),
                                       [&](const Importer& each) { return name.ends_with(each.ending); });
    return importer != std::end(kImporters) ? importer : nullptr;
}
