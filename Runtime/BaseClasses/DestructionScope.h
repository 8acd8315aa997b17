#pragma once

#include <memory>

class Object;

// While a scope is open, destroyed objects keep their memory; the outermost scope frees it when it ends. One
// is open wherever the engine calls a script, so the functions below that call may hold plain pointers across
// it. Main thread only.
class DestructionScope {
 public:
    DestructionScope();
    ~DestructionScope();
    DestructionScope(const DestructionScope&) = delete;
    DestructionScope& operator=(const DestructionScope&) = delete;

    static bool IsOpen();

    // Both free their argument when the outermost scope ends. The second is for data that is no engine object
    // but may be in use below a script call, such as a parsed shader.
    void DeleteLater(Object* object) const;
    void ReleaseLater(std::shared_ptr<const void> data) const;
};
