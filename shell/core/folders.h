// Where the program and its data lie. Like each piece of shared state it is one plain struct, so that a test can
// start anew with `folders = {}`.
#pragma once

#include <array>
#include <QString>

// The path of a folder always ends with "\".
struct Folders {
    // The settings keep these numbers: all files lie in the data folder itself, or in one below it for each kind.
    enum Layout { Unknown, Flat, ByKind };

    QString ProgFolder, ProgPath, BaseFileName = "Brisk.dt", HelpFile;
    QString DataPath, EstPath, BilPath, SitePath, CustomPath, ObjectPath;
    QString NetPath, PricePath, BackupFrom, BackupTo;
    std::array<QString, 2> DiskName; // The list of estimates and the list of bills each carry a name for the disk.
    QString TakeFolder;              // The next question for a file starts where the last one ended.
    QString ExportFile;              // This is the text file that was last made of a document.
    int DiskState = Unknown;
    bool DataReady = false; // The commands for documents stay closed until a member is registered.
    bool RemoteUse = false;
    bool BackupOn = false; // The backup at the end takes all data, not only what has changed.
};
inline Folders folders;
