// Who is signed in: each station keeps a file open on the data server.
#pragma once

namespace basBrisk {

enum class Registration {
    SignIn,  // Enters the current member for this station, in place of whoever was entered.
    SignOut, // Takes this station out.
    Ask,     // Only looks for the given member at the other stations.
};

struct OtherStations {
    bool sameMember = false;
    bool olderVersion = false;
    bool operator==(const OtherStations &) const = default;
};

OtherStations ChergeEntry(Registration, int member = 0);

// Counts the stations at which a member is signed in, this one included.
int signedInCount();

}
