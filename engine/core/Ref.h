#pragma once

#include <memory>

// Something whose end others can notice: those who keep a Ref to it, and the signals that it listens to.
class Tracked {
public:
    struct Life {
        bool alive = true;
        bool listening = true; // no more once it is to be freed: nothing calls it then
    };

    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;

    const std::shared_ptr<Life>& life() const {
        if (!_life) _life = std::make_shared<Life>();
        return _life;
    }

protected:
    Tracked() = default;
    ~Tracked() {
        if (_life) *_life = {false, false};
    }

private:
    mutable std::shared_ptr<Life> _life;
};

// Keeps hold of something without keeping it alive. Tests as false once it is gone.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : _object(object) {
        if (object) _life = object->life();
    }
    template <class Derived>
    requires std::is_convertible_v<Derived*, T*> Ref(const Ref<Derived>& other) : Ref(other.get()) {}

    T* get() const { return _life && _life->alive ? _object : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    bool operator==(const Ref& other) const { return get() == other.get(); }
    bool operator==(const T* other) const { return get() == other; }

private:
    std::shared_ptr<Tracked::Life> _life;
    T* _object = nullptr;
};
