// The session manager of a desktop on which one program runs. It prints its address, and logs the user out at SIGUSR1:
// the program is asked to save, and then told to quit. It also prints how the next session would start the program.
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <iostream>
#include <poll.h>
#include <span>
#include <string_view>
#include <vector>
#include <X11/SM/SMlib.h>

namespace {

volatile std::sig_atomic_t isLoggingOut = 0;
SmsConn client = nullptr;

int registerClient(SmsConn connection, SmPointer, char *previous)
{
    client = connection;
    SmsRegisterClientReply(connection, previous ? previous : SmsGenerateClientID(connection));
    return True;
}

void quitAfterSaving(SmsConn connection, SmPointer, int)
{
    SmsDie(connection);
}

void interact(SmsConn connection, SmPointer, int)
{
    SmsInteract(connection);
}

void forgetClient(SmsConn connection, SmPointer, int count, char **reasons)
{
    SmFreeReasons(count, reasons);
    SmsCleanUp(connection);
    std::_Exit(0);
}

void setProperties(SmsConn, SmPointer, int count, SmProp **properties)
{
    for (const SmProp *property : std::span(properties, size_t(count))) {
        if (std::string_view(property->name) == SmRestartCommand) {
            for (const SmPropValue &word : std::span(property->vals, size_t(property->num_vals)))
                std::cout << std::string_view(static_cast<const char *>(word.value), size_t(word.length)) << ' ';
            std::cout << std::endl;
        }
        SmFreeProperty(const_cast<SmProp *>(property));
    }
    std::free(properties);
}

int acceptClient(SmsConn, SmPointer, unsigned long *wanted, SmsCallbacks *calls, char **)
{
    *wanted = SmsRegisterClientProcMask | SmsInteractRequestProcMask | SmsInteractDoneProcMask |
              SmsSaveYourselfRequestProcMask | SmsSaveYourselfP2RequestProcMask | SmsSaveYourselfDoneProcMask |
              SmsCloseConnectionProcMask | SmsSetPropertiesProcMask | SmsDeletePropertiesProcMask |
              SmsGetPropertiesProcMask;
    calls->register_client.callback = registerClient;
    calls->interact_request.callback = interact;
    calls->interact_done.callback = [](SmsConn, SmPointer, int) {};
    calls->save_yourself_request.callback = [](SmsConn, SmPointer, int, int, int, int, int) {};
    calls->save_yourself_phase2_request.callback = [](SmsConn, SmPointer) {};
    calls->save_yourself_done.callback = quitAfterSaving;
    calls->close_connection.callback = forgetClient;
    calls->set_properties.callback = setProperties;
    calls->delete_properties.callback = [](SmsConn, SmPointer, int, char **) {};
    calls->get_properties.callback = [](SmsConn connection, SmPointer) { SmsReturnProperties(connection, 0, nullptr); };
    return True;
}

int isWelcome(char *)
{
    return True;
}

}

int main()
{
    char trouble[256];
    int count = 0;
    IceListenObj *listeners = nullptr;
    IceSetIOErrorHandler([](IceConn) { std::_Exit(0); });
    std::signal(SIGUSR1, [](int) { isLoggingOut = 1; });
    if (!SmsInitialize("session", "1", acceptClient, nullptr, isWelcome, sizeof trouble, trouble) ||
        !IceListenForConnections(&count, &listeners, sizeof trouble, trouble)) {
        std::cerr << trouble << std::endl;
        return 1;
    }
    std::vector<pollfd> sources;
    for (int i = 0; i < count; ++i) {
        IceSetHostBasedAuthProc(listeners[i], isWelcome);
        sources.push_back({IceGetListenConnectionNumber(listeners[i]), POLLIN, 0});
    }
    std::cout << IceComposeNetworkIdList(count, listeners) << std::endl;

    IceConn program = nullptr;
    while (::poll(sources.data(), sources.size(), -1) >= 0 || errno == EINTR) {
        if (isLoggingOut && client) {
            SmsSaveYourself(client, SmSaveBoth, True, SmInteractStyleAny, False);
            isLoggingOut = 0;
        }
        for (int i = 0; i < count && !program; ++i) {
            IceAcceptStatus status = IceAcceptSuccess;
            if (sources[size_t(i)].revents)
                program = IceAcceptConnection(listeners[i], &status);
        }
        if (program && sources.size() == size_t(count))
            sources.push_back({IceConnectionNumber(program), POLLIN, 0});
        else if (program && sources.back().revents)
            IceProcessMessages(program, nullptr, nullptr);
        for (pollfd &source : sources)
            source.revents = 0;
    }
}
