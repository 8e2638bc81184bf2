import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { SMTPServer } from 'smtp-server';
import { trialPage } from './pages.ts';

const ACCOUNT = { user: 'kelan@school.cn', password: 'p@ss:/?#%+w' };
const TROUBLES = ['收件人不存在', '收到后不答复', '收到后断开', '没有 STARTTLS'] as const;

const fromQuoted = (quoted: string) =>
  decodeURIComponent(
    quoted
      .replaceAll('%', '%25')
      .replace(/=\r?\n/g, '')
      .replace(/=([\dA-F]{2})/g, '%$1'),
  );
const fromBase64 = (encoded: string) => Buffer.from(encoded, 'base64').toString('utf8');

/** A line of a mail's head, as people see it. */
function headOf(mail: string, name: string) {
  const [, line = ''] = new RegExp(`^${name}: (.*(?:\\r\\n[ \\t].*)*)`, 'mi').exec(mail) ?? [];
  return line
    .replace(/\?=\s+=\?/g, '?==?')
    .replace(/=\?utf-8\?(.)\?(.*?)\?=/gi, (_, way, word) =>
      way.toUpperCase() === 'B' ? fromBase64(word) : fromQuoted(word.replaceAll('_', ' ')),
    );
}

function read(mail: string) {
  const body = mail.slice(mail.indexOf('\r\n\r\n') + 4);
  const way = headOf(mail, 'Content-Transfer-Encoding');
  const words = way === 'base64' ? fromBase64(body) : way === 'quoted-printable' ? fromQuoted(body) : body;
  return { from: headOf(mail, 'From'), to: headOf(mail, 'To'), subject: headOf(mail, 'Subject'), text: words.trim() };
}

/** A school's mail server. Its certificate is one that nobody trusts. */
export async function mailStandIn(port = 0) {
  const troubles = new Set<(typeof TROUBLES)[number]>();
  const mails: (ReturnType<typeof read> & { signedIn: boolean; secure: boolean })[] = [];
  const refusal = (responseCode: number, words: string) => Object.assign(new Error(words), { responseCode });
  const server = new SMTPServer({
    authOptional: true,
    logger: false,
    onConnect(_session, done) {
      server.options.disabledCommands = troubles.has('没有 STARTTLS') ? ['STARTTLS'] : [];
      done();
    },
    onAuth({ username, password }, _session, done) {
      if (username === ACCOUNT.user && password === ACCOUNT.password) done(null, { user: username });
      else done(refusal(535, `Authentication failed for ${username} with ${password}`));
    },
    onRcptTo({ address }, _session, done) {
      done(troubles.has('收件人不存在') ? refusal(550, `<${address}>: no such user`) : null);
    },
    async onData(stream, session, done) {
      mails.unshift({ ...read(await text(stream)), signedIn: Boolean(session.user), secure: session.secure });
      if (troubles.has('收到后断开')) for (const connection of server.connections) connection.close();
      else if (!troubles.has('收到后不答复')) done();
    },
  });
  server.on('error', () => {}); // somebody went away
  const listening = server.listen(port, '127.0.0.1');
  await once(listening, 'listening');
  const settings = {
    MAIL_URL: `smtp://127.0.0.1:${(listening.address() as AddressInfo).port}`,
    MAIL_FROM: `课岚网 <${ACCOUNT.user}>`,
  };
  const shown = trialPage('邮箱', settings, TROUBLES, troubles, () =>
    mails.map(({ from, to, subject, text: words }) => `${from} → ${to}\n${subject}\n\n${words}`),
  );
  return {
    platforms: { 'smtp.school.cn': shown },
    /** What to start the service with; with the password, only where this certificate counts. */
    settings,
    password: ACCOUNT.password,
    /** The newest first. */
    mails,
    troubles,
    stop: () => server.close(),
  };
}
