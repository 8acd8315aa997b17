#pragma once

#include "GameData/Builder/TextValue.h"

class BuildInput;

// Whether the text is a game object's, not an asset's. A game object may be made from a text of its own,
// which many levels share: { "file": "Tree.json", "name": "Oak" }.
bool IsGameObjectText(const TextValue& text);

// Puts in what stands in such texts, down to the last child. What is written beside "file" counts more;
// children come to those that are there.
TextValue CompleteGameObjectText(TextValue text, BuildInput& input);
