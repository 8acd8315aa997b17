#pragma once

#include <string>

class File;

// Keeps few files open at once: however many data files are in use, only the 5 that were read last hold a
// handle.
namespace OpenFileTable {

// Makes sure that the file is open for reading; closes the one that was not needed for the longest time if it
// must.
void Acquire(File& file, const std::string& path);
// Closes the file if it is open. Called before the File is destroyed.
void Release(File& file);

}  // namespace OpenFileTable
