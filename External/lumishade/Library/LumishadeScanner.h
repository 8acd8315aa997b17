#pragma once

#include <string>

#include "External/lumishade/Library/Token.h"

// The scanner of shader source. Its mode decides which words are keywords, and some keywords switch the mode.

// The next token of the current text.
Lumishade::Token LumishadeLex();

// Suspends the current text and starts scanning another at line 1, in general mode unless `keepMode` is set.
void PushIncludeFile(const char* text, bool keepMode);
// Resumes the suspended text.
void PopIncludeFile();

int GetLumishadeLine();

// The name of the shader being parsed, for error messages.
const std::string& GetLumishadeShaderName();
void SetLumishadeShaderName(const std::string& name);

// Reports the message with the shader's name and the current line.
void LumishadeSyntaxError(const std::string& message);
