"""A mail server for the tests: mail_server.py FOLDER PORT starttls|smtps|plain

It wants the password "secret", behaves as the addressee's name says, and writes down what it reads in each mail."""
import asyncio, email, email.policy, json, logging, pathlib, ssl, sys, warnings
from aiosmtpd.smtp import SMTP, AuthResult

folder, port, mode = pathlib.Path(sys.argv[1]), int(sys.argv[2]), sys.argv[3]
logging.disable()
warnings.simplefilter("ignore")
tls = ssl.create_default_context(ssl.Purpose.CLIENT_AUTH)
tls.load_cert_chain(folder / "certificate.pem", folder / "key.pem")


def log_in(server, session, envelope, mechanism, data):
    (folder / "login").write_bytes(data.login)
    return AuthResult(success=data.password == b"secret", handled=False)


class Handler:
    async def handle_DATA(self, server, session, envelope):
        addressee = envelope.rcpt_tos[0].split("@")[0]
        if addressee == "full":
            return "552 Mailbox full"
        if addressee == "hangup":
            server.transport.abort()
            return "451 Gone"
        if addressee == "silent":
            await asyncio.sleep(3600)
        mail = email.message_from_bytes(envelope.content, policy=email.policy.default)
        read = {
            "ascii": envelope.content.isascii(),
            "from": envelope.mail_from,
            "to": ",".join(envelope.rcpt_tos),
            "name": str(email.header.make_header(email.header.decode_header(dict(mail.raw_items())["To"]))),
            "subject": str(mail["Subject"]),
            "body": mail.get_body().get_content(),
            "files": {part.get_filename(): part.get_content().hex() for part in mail.iter_attachments()},
        }
        (folder / "mail.json").write_text(json.dumps(read))
        return "250 OK"


def session():
    return SMTP(Handler(), hostname="localhost", tls_context=tls if mode == "starttls" else None,
                require_starttls=mode == "starttls", authenticator=log_in, auth_required=True, auth_require_tls=False)


async def serve():
    loop = asyncio.get_running_loop()
    server = await loop.create_server(session, "127.0.0.1", port, ssl=tls if mode == "smtps" else None)
    print("ready", flush=True)
    await server.serve_forever()


asyncio.run(serve())
