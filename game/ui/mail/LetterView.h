#pragma once

#include "engine/interface/Control.h"
#include "game/network/mail/NetworkMailProtocol.h"
#include "game/player/Belongings.h"

class Button;
class NetworkMailService;

// One letter on its paper, with what lay in it, and what can be done with it.
class LetterView : public Control {
public:
    void setup(NetworkMailService& mail, const Belongings& own);

    // False when there is no such letter.
    bool open(const std::string& mail_id);
    void close() { _mail_id.clear(); }
    const std::string& mail_id() const { return _mail_id; }
    void focus_initial();

    Signal<> closed;
    Signal<const std::string&> told; // what was done, in words for the player

private:
    std::string _gift_text(const NetworkMailProtocol::Letter& letter) const;
    void _archive();
    void _delete();

    Ref<NetworkMailService> _mail;
    Belongings _own;
    std::string _mail_id;
};
