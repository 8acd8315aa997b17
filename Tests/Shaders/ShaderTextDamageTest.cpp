#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "Runtime/Math/Random.h"

static std::vector<std::string> ReadShaderTexts() {
    std::vector<std::string> texts;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("GameData/Shaders")) {
        if (!entry.is_regular_file()) continue;
        std::stringstream text;
        text << std::ifstream(entry.path()).rdbuf();
        texts.push_back(text.str());
    }
    return texts;
}

// However the source is damaged, the parser terminates and, as the sanitisers check, stays in bounds.
TEST(ShaderTextDamage, IsRejectedOrParsed) {
    InitializeLumishade();
    ParseBuiltinShaders();
    const std::vector<std::string> texts = ReadShaderTexts();
    ASSERT_FALSE(texts.empty());
    Rand random(1);
    const auto below = [&](size_t count) { return static_cast<size_t>(random.Get()) % count; };
    testing::internal::CaptureStdout();
    for (int variant = 0; variant < 5000; ++variant) {
        std::string text = texts[below(texts.size())];
        for (size_t damages = 1 + below(4); damages > 0 && !text.empty(); --damages) {
            const size_t place = below(text.size());
            const size_t length = std::min(below(40), text.size() - place);
            switch (below(4)) {
                case 0:
                    text[place] = static_cast<char>(below(256));
                    break;
                case 1:
                    text.erase(place, length);
                    break;
                case 2:
                    text.insert(below(text.size()), text.substr(place, length));
                    break;
                default:
                    text.resize(place + 1);
            }
        }
        ParseShader(text);
        ASSERT_EQ(gCurrentShader, nullptr);
    }
    testing::internal::GetCapturedStdout();
    EXPECT_TRUE(ParseShader("Shader \"Sound\" { SubShader { Pass { } } }"));
}
