#include <gtest/gtest.h>

#include <algorithm>

#include "Tests/Played/PlayedGame.h"

// In landscape, where the screen's surface is rotated against the image that scripts and textures see.
TEST(Rendering, ScriptedScenesShowTheExpectedColors) {
    const PlayedGame game = Play("Rendering", "150 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    const char* const expected[] = {
        "First screen: 480 320",
        "PassWithoutVertexBinding: red red",
        "StoredRenderer: 1 1 4 3 True 2 blue",
        "StaticBatch: red black green black 2 True",
        "Lightmaps: red green blue cyan True green",
        "ReplacementShader: green blue black green red",
        "GlobalProperties: cyan green red",
        "GlobalFloatsAndGeneratedCoordinates: yellow white green",
        "StaticPropertiesAndLevelsOfDetail: red 2 True True blue green",
        "PixelMatricesAndWinding: red green black blue black",
        "SingleVerticesDrawNothing: 2 1 black",
        "RenderTextureSettings: 8 4 24 False True True 16 False True False False",
        "TemporaryTarget: blue 1.5 480 320 True False True",
        "ReleasedAndDestroyedTextures: red green white",
        "GUIAfterATargetIsLeftActive: blue black",
        "GrabPassOfAnOverlayCamera: green red cyan magenta",
        "GlassInEachPicture: cyan magenta yellow cyan magenta yellow",
        "ImageFilterOfAnOverlayCamera: cyan white",
        "ImageFilterThatDrawsItsSource: red black",
        "ImageFiltersOnHalvesOfATexture: red blue",
        "RectangleTextureInTheGUI: red black",
        "TurnedUnderStretchedParent: red black",
        "ValuesThatGLRefuses: red",
        "MarksOverADistantRenderer: white 0",
        "FlattenedSphereDrawnByAScript: white white",
        "ScriptPassThatDraws: blue green",
        "ScriptPassThatRendersACamera: 1 green",
        "EnabledInOnBecameInvisible: red",
        "MeshQueuedForDisabledCamera: black",
        "TextureCallsThatFail: True False 8",
        "SkyboxAndLensFlare: magenta blue black",
        "AroundTheCamera: green black 1",
        "SkyThatIsNotDrawn: red black",
        "SkyAfterAMirroredRendererDrawnByAScript: red blue",
        "QueuedMeshes: red white blue white",
        "CopiedAndMixedMaterials: blue True 2 green",
        "OwnCarHiddenFromItsDriver: black red",
        "LabelThatFacesEachCamera: green green",
        "SeenOnceOnRequest: True False",
        "BonesThatMoveIntoTheView: black red 0 False red black red red",
        "PosesOfPicturesOnRequest: red red red red",
        "FigureThatGetsOtherMeshes: red black red black red black",
        "RefractingObjectsHideWhatIsBehind: green green",
        "RemovedColorsAndPartsOfAMesh: red red black white",
        "ParticlesAtTheEdge: red green blue white",
    };
    const std::vector<std::string> journal = game.GetJournal();
    for (const char* line : expected) EXPECT_EQ(std::ranges::count(journal, line), 1) << line;
    EXPECT_TRUE(game.Says("TexGen cube modes are not supported by OpenGLES!"));
    EXPECT_TRUE(game.Says("Invalid mode for GL.Begin"));
    EXPECT_FALSE(game.Says("OpenGLES error"));
    EXPECT_FALSE(game.Says("Dimensions must match"));
    EXPECT_FALSE(game.Says("Failed to swap"));
    if (HasFailure()) ADD_FAILURE() << game.GetOutput();
}
