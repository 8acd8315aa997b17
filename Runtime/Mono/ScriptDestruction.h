#pragma once

class Object;

// Destroys an object on a script's behalf after a delay in seconds; a negative one means the end of the
// frame. A component is taken off its game object first, which is refused while others need it.
void ScriptDestroyObject(Object* object, float delay);
// Destroys at once. Refused while physics sends its messages.
void ScriptDestroyObjectImmediate(Object* object);
