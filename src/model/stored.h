#pragma once

#include <memory>

// A large value of a record. Once saved it stays in the database, so that a library's memory holds only what lists need: ask
// the library for it (`Library::read`). Only a value that isn't saved yet is held here.
template<class Value>
class Stored {
public:
    Stored()
    {
        static const auto empty = std::make_shared<const Value>();
        m_unsaved = empty;
    }
    Stored(Value value)
        : m_unsaved(std::make_shared<const Value>(std::move(value)))
    {
    }
    static Stored saved() { return Stored(nullptr); }

    const Value *unsaved() const { return m_unsaved.get(); }

private:
    explicit Stored(std::nullptr_t) { }

    std::shared_ptr<const Value> m_unsaved;
};
