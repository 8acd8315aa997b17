#pragma once

#include <string>

#include "External/lumishade/Library/Token.h"

// The scanner of shader texts. Which words are keywords depends on its mode, and some keywords switch the
// mode.

// The next token of the current text.
Lumishade::Token LumishadeLex();

// Puts the current text aside and starts on another, at line 1 and, unless the mode is kept, in general mode.
void PushIncludeFile(const char* text, bool keepMode);
// Back to the text that was put aside.
void PopIncludeFile();

int GetLumishadeLine();

// The name of the shader that is being parsed, for the messages about its text.
const std::string& GetLumishadeShaderName();
void SetLumishadeShaderName(const std::string& name);

// Reports the message with the shader's name and the current line.
void LumishadeSyntaxError(const std::string& message);
