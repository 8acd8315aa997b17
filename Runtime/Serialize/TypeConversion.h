#pragma once

#include <string>

class SafeBinaryRead;

// What the tolerant reader knows of data that older versions of the classes stored. The tables are filled at
// start-up, by the persistent manager and by the initialise functions of classes.

// Reads the reader's current field, of the stored type, into a field of the requested type.
using TypeConverter = void (*)(void* destination, SafeBinaryRead& reader);

void RegisterFieldRename(const std::string& typeName, const std::string& oldName, const std::string& newName);
void RegisterTypeEquivalence(const std::string& storedTypeName, const std::string& askedTypeName);
void RegisterTypeConverter(const std::string& storedTypeName, const std::string& askedTypeName,
                           TypeConverter converter);

// Registers the renamed types and the conversions between numbers.
void RegisterTypeConversions();

// Whether `name` was once called `storedName` in the type.
bool IsFieldRenamed(const std::string& typeName, const std::string& storedName, const std::string& name);
// Whether data of the stored type can be read as the requested type.
bool IsTypeEquivalent(const std::string& storedTypeName, const std::string& askedTypeName);
// Null when there is none.
TypeConverter FindTypeConverter(const std::string& storedTypeName, const std::string& askedTypeName);
