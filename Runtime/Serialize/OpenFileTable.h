#pragma once

#include <string>

class File;

// Limits open files: only the 5 most recently read data files hold a handle.
namespace OpenFileTable {

// Opens the file for reading if it is not open, closing the least recently used one if necessary.
void Acquire(File& file, const std::string& path);
// Closes the file if it is open. Called before the File is destroyed.
void Release(File& file);

}  // namespace OpenFileTable
