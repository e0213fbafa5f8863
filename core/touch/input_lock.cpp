/*
 * Ties held things to a lock by one shared token: the InputLock owns it, each InputLocks keeps it
 * weakly, and all are free once no InputLock owns it.
 */
#include "core/touch/input_lock.h"

#include <algorithm>

#include "core/touch/interact_handler.h"

InputLock InputLock::OnScene(const Object& piece) {
    InputLock lock;
    if (auto dispatcher = piece.GetAbove<InteractHandler>()) dispatcher->Hold(lock);
    return lock;
}

InputLock InputLock::On(std::initializer_list<const Object*> things) {
    InputLock lock;
    for (auto thing : things)
        for (auto item : thing->GetAllBelow<BaseInteractableObject>()) lock.Add(*item);
    return lock;
}

void InputLock::Add(BaseInteractableObject& item) { item.locks.Add(*this); }

void InputLocks::Add(InputLock& lock) {
    if (!lock.token) lock.token = std::make_shared<char>();
    // Expired tokens hold nothing; dropping them here keeps the list from growing.
    std::erase_if(tokens, [](auto& token) { return token.expired(); });
    tokens.push_back(lock.token);
}

bool InputLocks::Hold() const {
    return std::ranges::any_of(tokens, [](auto& token) { return !token.expired(); });
}
