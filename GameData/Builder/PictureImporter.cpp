#include "GameData/Builder/PictureImporter.h"

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/Importers.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Images/PictureFiles.h"

void ImportPicture(ImportedFile& file) {
    std::string error;
    const Image picture = DecodePicture(file.contents.data(), file.contents.size(), error);
    if (picture.IsEmpty()) {
        file.input.AddError(file.place, "the image cannot be read: " + error);
        return;
    }
    const JsonValue* wantsMipMap = file.fields.Find("m_MipMap");
    const bool hasMipMap = !wantsMipMap || wantsMipMap->integer != 0;
    Texture2D& texture = static_cast<Texture2D&>(file.object);
    texture.Initialize(picture.GetWidth(), picture.GetHeight(), picture.GetFormat(), hasMipMap);
    ConvertImage(picture, texture.GetImage());
    texture.Apply(true);
}
