// A real CUPS server in a folder of its own. It keeps each job as it came.
#pragma once

#include "unpacked_server.h"

#include <csignal>
#include <cups/cups.h>
#include <QDir>
#include <QMap>
#include <QTemporaryDir>
#include <sys/wait.h>
#include <unistd.h>

class PrintServer {
public:
    static inline const QString office = "Office"; // the default: A4 and B5, an automatic and a manual feed, two trays
    static inline const QString closed = "Closed"; // It accepts no job.
    static inline const QString uneven = "Uneven"; // Its sheets have a wide edge below.
    static inline const QString paused = "Paused";
    static inline const QString asleep = "Asleep"; // Nobody answers at its address.
    static inline const QString copier = "Copier"; // It is set to its second tray and to both sides.
    using Job = QMap<QString, QString>;            // its attributes, by their names in IPP

    PrintServer()
    {
        for (const char *part : {"ppd", "spool/tmp", "cache", "state", "data/mime", "bin/backend"})
            QDir().mkpath(path(part));
        write("cupsd.conf",
              "Listen " + path("socket") +
                  "\nBrowsing No\nWebInterface No\nPreserveJobFiles Yes\nDefaultAuthType None\n"
                  "<Policy default>\nJobPrivateValues none\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n");
        write(
            "cups-files.conf",
            QString("ServerRoot %1\nRequestRoot %1/spool\nTempDir %1/spool/tmp\nCacheDir %1/cache\nStateDir %1/state\n"
                    "DataDir %1/data\nServerBin %1/bin\nDocumentRoot %1/data\nServerKeychain %1/state\n"
                    "AccessLog %1/access.log\nErrorLog %1/error.log\nPageLog %1/page.log\nPrintcap %1/printcap\n"
                    "FileDevice Yes\n")
                .arg(folder.path()));
        write("data/mime/mime.types", "application/pdf pdf string(0,%PDF)\napplication/octet-stream\n");
        write("bin/backend/ipp", ""); // No job gets that far, but the server wants to see it.
        QFile::setPermissions(path("bin/backend/ipp"), QFile::ReadOwner | QFile::ExeOwner);
        struct Queue {
            QString name;
            const char *device = "file:///dev/null", *state = "Idle", *accepting = "Yes";
        };
        QString queues;
        for (const Queue &queue :
             {Queue{office}, Queue{asleep, "ipp://localhost:1/ipp/print"}, Queue{.name = closed, .accepting = "No"},
              Queue{copier}, Queue{.name = paused, .state = "Stopped"}, Queue{uneven}}) {
            // A job that was printed would lose its attributes, so all of them are held.
            queues +=
                QString("<%1 %2>\nDeviceURI %3\nState %4\nAccepting %5\nOption job-hold-until indefinite\n</%1>\n")
                    .arg(queue.name == office ? "DefaultPrinter" : "Printer", queue.name, queue.device, queue.state,
                         queue.accepting);
            write("ppd/" + queue.name + ".ppd", description);
        }
        write("printers.conf", queues);
        write("ppd/Copier.ppd", QString(description)
                                    .replace("DefaultInputSlot: Auto", "DefaultInputSlot: Tray2")
                                    .replace("DefaultDuplex: None", "DefaultDuplex: DuplexNoTumble"));
        write("ppd/Uneven.ppd", QString(description)
                                    .replace("12 17 583 830", "8.5 36 586.5 833.5")
                                    .replace("12 17 504 717", "8.5 36 507.5 720.5"));
        cupsSetServer(qPrintable(path("socket")));
        start();
    }
    ~PrintServer()
    {
        stop();
        cupsSetServer(std::getenv("CUPS_SERVER"));
    }

    void start()
    {
        const QByteArray program = unpackedServer("cups-daemon/usr/sbin/cupsd");
        const QByteArray settings = path("cupsd.conf").toUtf8();
        const QByteArray files = path("cups-files.conf").toUtf8();
        server = ::fork();
        if (server == 0) {
            ::execl(program, "cupsd", "-f", "-c", settings.data(), "-s", files.data(), nullptr);
            ::_exit(1);
        }
        for (int i = 0; i < 3000 && !QFile::exists(path("socket")); ++i)
            ::usleep(10'000);
        jobs(); // The socket is there a moment before anybody listens.
    }
    void stop()
    {
        if (server <= 0)
            return;
        ::kill(server, SIGTERM);
        ::waitpid(std::exchange(server, 0), nullptr, 0);
        QFile::remove(path("socket"));
    }

    QList<Job> jobs() const
    {
        http_t *http = nullptr;
        for (int i = 0; i < 3000 && !(http = httpConnect2(cupsServer(), 0, nullptr, AF_UNSPEC, HTTP_ENCRYPTION_NEVER, 1,
                                                          30'000, nullptr));
             ++i)
            ::usleep(10'000);
        ipp_t *const request = ippNewRequest(IPP_OP_GET_JOBS);
        ippAddString(request, IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, "ipp://localhost/");
        ippAddString(request, IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes", nullptr, "all");
        ipp_t *const answer = cupsDoRequest(http, request, "/");
        QList<Job> all;
        bool begins = true;
        for (ipp_attribute_t *one = ippFirstAttribute(answer); one; one = ippNextAttribute(answer)) {
            if (ippGetGroupTag(one) != IPP_TAG_JOB) {
                begins = true;
                continue;
            }
            if (std::exchange(begins, false))
                all.emplaceBack();
            char value[1024];
            ippAttributeString(one, value, sizeof value);
            all.last()[ippGetName(one)] = value;
        }
        ippDelete(answer);
        httpClose(http);
        return all;
    }
    // What a user has set with lpoptions: "Dest Office UserCode=1234"
    static void setOptions(const QByteArray &line)
    {
        QFile file(settings.filePath("lpoptions"));
        if (file.open(QIODevice::WriteOnly))
            file.write(line);
    }
    QString pdfOf(const Job &job) const { return path("spool/d" + job["job-id"].rightJustified(5, '0') + "-001"); }

private:
    static constexpr const char *description = R"(*PPD-Adobe: "4.3"
*FormatVersion: "4.3"
*LanguageVersion: English
*LanguageEncoding: ISOLatin1
*ModelName: "Test"
*NickName: "Test"
*ColorDevice: True
*cupsFilter2: "application/pdf application/pdf 0 -"
*OpenUI *PageSize: PickOne
*DefaultPageSize: A4
*PageSize A4: ""
*PageSize B5: ""
*CloseUI: *PageSize
*DefaultImageableArea: A4
*ImageableArea A4: "12 17 583 830"
*ImageableArea B5: "12 17 504 717"
*DefaultPaperDimension: A4
*PaperDimension A4: "595 842"
*PaperDimension B5: "516 729"
*OpenUI *InputSlot: PickOne
*DefaultInputSlot: Auto
*InputSlot Manual: ""
*InputSlot Auto: ""
*InputSlot Tray1: ""
*InputSlot Tray2: ""
*CloseUI: *InputSlot
*OpenUI *Duplex: PickOne
*DefaultDuplex: None
*Duplex None: ""
*Duplex DuplexNoTumble: ""
*Duplex DuplexTumble: ""
*CloseUI: *Duplex
)";

    // The library asks once, in its first call, where its settings lie.
    static inline const QTemporaryDir settings;
    static inline const bool areKnown = ::setenv("CUPS_SERVERROOT", settings.path().toUtf8(), 1) == 0;

    QString path(const QString &name) const { return folder.filePath(name); }
    void write(const QString &name, const QString &text) const
    {
        QFile file(path(name));
        if (file.open(QIODevice::WriteOnly))
            file.write(text.toUtf8());
    }

    QTemporaryDir folder;
    pid_t server = 0;
};
