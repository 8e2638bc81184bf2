import { timingSafeEqual } from 'node:crypto';
import { createServer } from 'node:net';

/**
 * @typedef {import('@electric-sql/pglite').PGlite} PGlite
 * @typedef {import('node:net').Socket} Socket
 */

const START = 196608;
const HELLO = Buffer.from('user\0postgres\0database\0postgres\0client_encoding\0UTF8\0\0');
/** No client says more before it is admitted: anybody on this machine can reach the port. */
const LONGEST_GREETING = 10_000;
const ASK_FOR_PASSWORD = Buffer.from([0x52, 0, 0, 0, 8, 0, 0, 0, 3]);
const ROLLBACK = Buffer.from('Q\0\0\0\rROLLBACK\0', 'latin1');
/** Begins the last message of every answer, which has one more byte. */
const READY = Buffer.from('Z\0\0\0\x05', 'latin1');
const IDLE_TRANSACTION_MS = 10_000;

/**
 * Speaks PostgreSQL's protocol with many connections over the engine's single session. Messages run in whole rounds,
 * up to the one that asks for an answer, and who has opened a transaction keeps the engine until it ends: so nobody
 * ever meets the statement, the error or the transaction of another.
 * @param {PGlite} db
 * @param {string} password
 */
export function createConnectionServer(db, password) {
  /** @type {{ socket: Socket, round: Buffer }[]} */
  let waiting = [];
  /** @type {Socket | null} */
  let holder = null;
  /** @type {NodeJS.Timeout | undefined} */
  let idleTransaction;
  /** What the engine says to a new client: the same for all, whatever they call themselves. */
  const greeting = Uint8Array.from(
    db.execProtocolRawSync(Buffer.concat([int32(HELLO.length + 8), int32(START), HELLO])),
  );

  /** @param {Buffer} round @param {(answer: Buffer) => void} send */
  function execute(round, send) {
    let end = Buffer.alloc(0);
    const onRawData = (/** @type {Uint8Array} */ bytes) => {
      end = Buffer.concat([end, bytes.subarray(-6)]).subarray(-6);
      send(Buffer.from(bytes));
    };
    // Runs at once and to its end. A throw means that the engine itself is broken: the service starts a new one.
    db.execProtocolRawStream(round, { syncToFs: false, onRawData }).catch(() => process.exit(1));
    // An answer that breaks off, as on a full disk, ends the engine too: it would never answer again.
    const isFlush = round.at(-5) === FLUSH && round.at(-1) === 4;
    if (!isFlush && !end.subarray(0, 5).equals(READY)) process.exit(1);
  }

  function work() {
    for (;;) {
      const index = holder ? waiting.findIndex(({ socket }) => socket === holder) : 0;
      const [next] = index < 0 ? [] : waiting.splice(index, 1);
      if (!next) return;
      const { socket, round } = next;
      clearTimeout(idleTransaction);
      socket.cork();
      execute(round, (answer) => socket.write(answer));
      socket.uncork();
      holder = db.isInTransaction() ? socket : null;
      if (holder) idleTransaction = setTimeout(() => socket.destroy(), IDLE_TRANSACTION_MS);
    }
  }

  /** @param {Socket} socket */
  function leave(socket) {
    waiting = waiting.filter((entry) => entry.socket !== socket);
    if (holder !== socket) return;
    clearTimeout(idleTransaction);
    execute(ROLLBACK, () => {});
    holder = null;
    work();
  }

  return createServer((socket) => {
    let received = Buffer.alloc(0);
    let admitted = false;
    socket.setNoDelay(true);
    socket.on('error', () => {});
    socket.on('close', () => leave(socket));
    socket.on('data', (chunk) => {
      received = received.length > 0 ? Buffer.concat([received, chunk]) : chunk;
      if (!admitted) return greet();
      const { end, goodbye } = wholeRounds(received);
      if (end > 0) {
        waiting.push({ socket, round: received.subarray(0, end) });
        received = received.subarray(end);
        work();
      }
      if (goodbye) socket.end();
    });

    function greet() {
      if (received.length < 8) return;
      const isPassword = received[0] === 0x70;
      const length = isPassword ? 1 + received.readInt32BE(1) : received.readInt32BE(0);
      if (length < 8 || length > LONGEST_GREETING) return socket.destroy();
      if (received.length < length) return;
      const message = received.subarray(0, length);
      received = received.subarray(length);
      if (!isPassword) {
        // Anything else asks for encryption: there is none, for it never leaves the machine.
        return socket.write(message.readInt32BE(4) === START ? ASK_FOR_PASSWORD : 'N');
      }
      const given = message.subarray(5, -1);
      if (given.length !== password.length || !timingSafeEqual(given, Buffer.from(password))) return socket.destroy();
      admitted = true;
      socket.write(greeting);
    }
  });
}

/** @param {number} value */
function int32(value) {
  const bytes = Buffer.alloc(4);
  bytes.writeInt32BE(value);
  return bytes;
}

const QUERY = 0x51;
const SYNC = 0x53;
const FLUSH = 0x48;
const GOODBYE = 0x58;

/** Where the last message ends after which the client waits for an answer. @param {Buffer} bytes */
function wholeRounds(bytes) {
  let end = 0;
  for (let at = 0; at + 5 <= bytes.length; ) {
    const type = bytes[at];
    if (type === GOODBYE) return { end, goodbye: true };
    at += 1 + bytes.readInt32BE(at + 1);
    if (at <= bytes.length && (type === QUERY || type === SYNC || type === FLUSH)) end = at;
  }
  return { end, goodbye: false };
}
