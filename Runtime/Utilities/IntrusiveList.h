#pragma once

// A doubly linked list whose links live inside the listed objects, so that an object leaves its list in
// constant time, without a search or an allocation.

template <class Owner>
class IntrusiveList;

// An object's membership of at most one list; it leaves the list when it is destroyed.
template <class Owner>
class IntrusiveListNode {
 public:
    explicit IntrusiveListNode(Owner* owner = nullptr) : m_Owner(owner) {}
    ~IntrusiveListNode() { Unlink(); }
    IntrusiveListNode(const IntrusiveListNode&) = delete;
    IntrusiveListNode& operator=(const IntrusiveListNode&) = delete;

    Owner* GetOwner() const { return m_Owner; }

    bool IsLinked() const { return m_Next != nullptr; }
    void Unlink() {
        if (!IsLinked()) return;
        m_Previous->m_Next = m_Next;
        m_Next->m_Previous = m_Previous;
        m_Previous = nullptr;
        m_Next = nullptr;
    }

 private:
    friend class IntrusiveList<Owner>;

    IntrusiveListNode* m_Previous = nullptr;
    IntrusiveListNode* m_Next = nullptr;
    Owner* m_Owner;
};

template <class Owner>
class IntrusiveList {
 public:
    using Node = IntrusiveListNode<Owner>;

    IntrusiveList() { LinkHeadToItself(); }
    ~IntrusiveList() { Clear(); }
    IntrusiveList(const IntrusiveList&) = delete;
    IntrusiveList& operator=(const IntrusiveList&) = delete;

    Node& First() { return *m_Head.m_Next; }
    bool IsEmpty() const { return m_Head.m_Next == &m_Head; }

    // Takes the node out of the list that it is in, if any.
    static void InsertBefore(Node& position, Node& node) {
        if (&position == &node) return;
        node.Unlink();
        node.m_Previous = position.m_Previous;
        node.m_Next = &position;
        node.m_Previous->m_Next = &node;
        position.m_Previous = &node;
    }
    void Append(Node& node) { InsertBefore(m_Head, node); }

    void Clear() {
        for (Node* node = m_Head.m_Next; node != &m_Head;) {
            Node* next = node->m_Next;
            node->m_Previous = nullptr;
            node->m_Next = nullptr;
            node = next;
        }
        LinkHeadToItself();
    }

    // Visits the owners from first to last. The current one may leave the list during the loop; the next one
    // may not.
    class Iterator {
     public:
        explicit Iterator(Node* node) : m_Node(node), m_Next(node->m_Next) {}
        Owner& operator*() const { return *m_Node->m_Owner; }
        Iterator& operator++() {
            m_Node = m_Next;
            m_Next = m_Node->m_Next;
            return *this;
        }
        bool operator!=(const Iterator& other) const { return m_Node != other.m_Node; }

     private:
        Node* m_Node;
        Node* m_Next;
    };
    Iterator begin() { return Iterator(m_Head.m_Next); }
    Iterator end() { return Iterator(&m_Head); }

 private:
    void LinkHeadToItself() {
        m_Head.m_Previous = &m_Head;
        m_Head.m_Next = &m_Head;
    }

    // The sentinel of the circular list: inserting before it appends.
    Node m_Head;
};
