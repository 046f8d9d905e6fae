#!/usr/bin/python3
"""A mail server of its own for the tests, on this computer's loopback only: SMTP (aiosmtpd) and IMAP (Dovecot).

mailserver.py FOLDER serves until its input ends. Its first line tells the ports. FOLDER holds its certificate (cert.pem),
what came in by SMTP (smtp/NUMBER.json) and what IMAP keeps (imap/). Whoever it is, the password is "çenha=1".
"""
import asyncio, email, email.policy, hashlib, hmac, json, logging
import os, pathlib, pwd, shutil, socket, ssl, subprocess, sys

from aiosmtpd.smtp import SMTP, AuthResult, LoginPassword

logging.disable(logging.WARNING)
PASSWORD = 'çenha=1'
folder = pathlib.Path(sys.argv[1])

if os.getuid() == 0:  # Dovecot gives no mail to root
    nobody = pwd.getpwnam('nobody')
    os.chown(folder, nobody.pw_uid, nobody.pw_gid)
    os.setgroups([])
    os.setgid(nobody.pw_gid)
    os.setuid(nobody.pw_uid)
os.chdir(folder)
pathlib.Path('smtp').mkdir()

subprocess.run(['openssl', 'req', '-x509', '-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes',
                '-days', '2', '-subj', '/CN=correio', '-addext', 'subjectAltName=IP:127.0.0.1',
                '-keyout', 'key.pem', '-out', 'cert.pem'], check=True, stderr=subprocess.DEVNULL)


class Handler:
    async def handle_RCPT(self, server, session, envelope, address, options):
        if address.startswith('recusado'):
            return '550-Caixa postal\r\n550 inexistente'
        envelope.rcpt_tos.append(address)
        return '250 OK'

    async def handle_DATA(self, server, session, envelope):
        message = email.message_from_bytes(envelope.content, policy=email.policy.default)
        html = message.get_body(('html',))
        seen = {
            'from': envelope.mail_from, 'recipients': envelope.rcpt_tos,
            'mechanism': getattr(session, 'mechanism', None),
            'secure': server.transport.get_extra_info('sslcontext') is not None,
            'headers': {name: str(value) for name, value in message.items()},
            'text': message.get_body(('plain',)).get_content().replace('\r\n', '\n'),
            'html': html.get_content() if html else None,
            'attachments': [{'name': part.get_filename(), 'type': part.get_content_type(),
                             'sha256': hashlib.sha256(part.get_payload(decode=True)).hexdigest()}
                            for part in message.iter_attachments()],
            'defects': [str(defect) for part in message.walk() for defect in part.defects],
            'longest': max(len(line) for line in envelope.content.split(b'\r\n')),
        }
        number = len(os.listdir('smtp')) + 1
        pathlib.Path(f'smtp/{number}.json').write_text(json.dumps(seen))
        # It has the message, and thinks about it.
        await asyncio.sleep({'demorado': 4, 'indeciso': 60}.get(envelope.rcpt_tos[0].partition('@')[0], 0))
        return '250 OK'

    async def auth_CRAM__MD5(self, server, args):
        challenge = b'<1.2@correio>'
        answer = await server.challenge_auth(challenge)
        user, _, digest = answer.rpartition(b' ')
        if digest.decode() != hmac.new(PASSWORD.encode(), challenge, 'md5').hexdigest():
            return AuthResult(success=False, handled=False)
        server.session.mechanism = 'CRAM-MD5'
        return AuthResult(success=True, auth_data=(user,))


def authenticate(server, session, envelope, mechanism, data):
    session.mechanism = mechanism
    good = isinstance(data, LoginPassword) and data.password == PASSWORD.encode()
    return AuthResult(success=good, handled=False, auth_data=data)


async def smtp(context, implicit):
    def protocol():
        return SMTP(Handler(), tls_context=None if implicit else context, authenticator=authenticate,
                    auth_require_tls=False, data_size_limit=64 << 20, ident='correio')
    server = await asyncio.get_running_loop().create_server(protocol, '127.0.0.1', 0, ssl=context if implicit else None)
    return server.sockets[0].getsockname()[1]


held = []


def free_port():
    """One that nobody else is given as long as this process lives; a server that asks for it by number may share it."""
    held.append(socket.socket())
    held[-1].setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
    held[-1].bind(('127.0.0.1', 0))
    return held[-1].getsockname()[1]


def dovecot(plain, secure):
    program = shutil.which('dovecot', path='/usr/sbin:/usr/bin:' + os.environ['PATH'])
    user = pwd.getpwuid(os.getuid()).pw_name
    here = os.getcwd()
    # Some settings have other names since 2.4.
    if subprocess.run([program, '--version'], capture_output=True, text=True).stdout.startswith('2.3'):
        renamed = f'''
ssl_cert = <{here}/cert.pem
ssl_key = <{here}/key.pem
disable_plaintext_auth = no
mail_location = maildir:{here}/imap
passdb {{
  driver = static
  args = password={PASSWORD}
}}
userdb {{
  driver = static
  args = uid={os.getuid()} gid={os.getgid()} home={here}
}}
'''
    else:
        renamed = f'''
dovecot_config_version = 2.4.0
dovecot_storage_version = 2.4.0
ssl_server_cert_file = {here}/cert.pem
ssl_server_key_file = {here}/key.pem
auth_allow_cleartext = yes
mail_driver = maildir
mail_path = {here}/imap
mailbox_list_layout = maildir++
passdb static {{
  password = {PASSWORD}
}}
userdb static {{
  fields {{
    uid = {os.getuid()}
    gid = {os.getgid()}
    home = {here}
  }}
}}
'''
    pathlib.Path('dovecot.conf').write_text(renamed + f'''
base_dir = {here}/run
state_dir = {here}/run
log_path = {here}/dovecot.log
protocols = imap
listen = 127.0.0.1
default_login_user = {user}
default_internal_user = {user}
default_internal_group =
first_valid_uid = 1
ssl = yes
auth_mechanisms = plain login
auth_username_chars =
auth_failure_delay = 0
service anvil {{
  chroot =
  unix_listener anvil-auth-penalty {{
    mode = 0
  }}
}}
service imap-login {{
  chroot =
  inet_listener imap {{
    port = {plain}
  }}
  inet_listener imaps {{
    port = {secure}
    ssl = yes
  }}
}}
''', encoding='utf-8')
    return subprocess.Popen([program, '-F', '-c', 'dovecot.conf'], stdin=subprocess.DEVNULL,
                            env={})  # as it starts its processes: a clock that is set for a trial would jump back


async def answers(port):
    while True:
        try:
            reader, writer = await asyncio.open_connection('127.0.0.1', port)
            if await reader.readline():
                return writer.close()
        except OSError:
            pass
        await asyncio.sleep(0.02)


async def main():
    context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    context.load_cert_chain('cert.pem', 'key.pem')
    ports = {'smtp': await smtp(context, False), 'smtps': await smtp(context, True),
             'imap': free_port(), 'imaps': free_port()}
    imap = dovecot(ports['imap'], ports['imaps'])
    try:
        await asyncio.wait_for(answers(ports['imap']), 20)
        print(json.dumps(ports), flush=True)
        await asyncio.get_running_loop().run_in_executor(None, sys.stdin.read)
    finally:
        imap.terminate()
        imap.wait()

asyncio.run(main())
