#pragma once

#include "game/ui/settings/SettingsBubblePage.h"

class IdentityBackupService;
class InterfaceFontController;
class NetworkSession;
class PlayerDataRoot;
struct DataFolderResult;

// The page of the settings that shows where the player's data lies, moves it elsewhere, and carries his
// identities to another device. What changes them works only outside a game.
class DataPage : public SettingsBubblePage {
public:
    struct Collaborators {
        PlayerDataRoot* data_root = nullptr;
        IdentityBackupService* backups = nullptr;
        NetworkSession* session = nullptr;
        InterfaceFontController* fonts = nullptr;
    };
    void setup(const Collaborators& collaborators);
    void refresh();

    Signal<const std::string&> answered; // how it went, in words for the player

protected:
    void on_ready() override;

private:
    void _open_folder();
    const char* _why_folder_stays() const; // empty when it can be changed
    void _change_folder();
    void _move_to(const std::string& folder);
    void _ask_for_data_set(const std::string& folder);
    // The game ends, and begins anew in the other folder.
    void _finish_change(bool is_changed, const std::string& message);

    // Says which of them can't be used.
    void _judge_identities();
    bool _may_change_identity();
    void _export(const std::string& identity_type);
    void _import(const std::string& identity_type);
    void _import_from(const std::string& identity_type, const std::string& path,
                      const std::string& passphrase);

    Collaborators _with;
};
