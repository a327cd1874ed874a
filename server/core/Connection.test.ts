/*
 * Drives real sockets against a game server with limits switched on, to check when a connection is
 * cut, which requests still get answers and what a refusal tells the client. A stubbed request
 * handler takes its reply size from `answerLength` and counts its calls in `answered`, so a test
 * sets these shared variables before it asks. The last test exercises `Guests` alone, with stub
 * connections.
 */
import { once } from 'node:events';
import { connect } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { Text } from '../../src/core/texts';
import { decode } from '../../src/proto/codec';
import { encodeRequest, type RequestName } from '../../src/proto/Proto';
import { GameServer } from './GameServer';
import { Guests } from './Guests';
import { byDefault } from './handlers';
import { refuse } from './Refusal';

const ASKED: RequestName = 'ProtoShop_TimeShopGetReq';
const KB = 1024;

let server: GameServer;
let answerLength = 0;
let answered = 0;

beforeAll(async () => {
  server = await GameServer.start({ limits: true });
  byDefault(ASKED, () => (answered++, new Uint8Array(answerLength)));
});
afterAll(() => server.close());

/** Logs in a player whose client does not read its replies. */
async function logInWithoutReading(name: string, port = server.port) {
  const socket = new WebSocket(`ws://127.0.0.1:${port}`);
  // When the server cuts the connection, the socket may emit an error, which would be thrown if
  // nobody listened.
  socket.on('error', () => {});
  await once(socket, 'open');
  socket.send(
    encodeRequest('ProtoPlayer_PlayerLoginReq', { passport: name, password: 'x' }, { sequence: 1, token: '' }),
  );
  const [data] = (await once(socket, 'message')) as [Buffer];
  const { token } = decode('ProtoPlayer.PlayerLoginResp', decode('Proto.Message', data).response!.body!.value);
  // From here on nothing is read, so replies pile up on the server once the network buffers are
  // full. Tests that want the replies call `resume`.
  socket.pause();
  const ask = (times: number, request = ASKED) => {
    for (let i = 0; i < times; i++) socket.send(encodeRequest(request, {}, { sequence: 2 + i, token }), () => {});
  };
  return { socket, ask };
}

// The first case asks for 200 replies of 64 KB, about 12 MB against the 1 MB that a connection may
// buffer. The 100 KB message stays below the 128 KB allowed for waiting requests, so that limit is
// not what closes the connection.
it.each<[string, length: number, (client: Awaited<ReturnType<typeof logInWithoutReading>>) => void]>([
  ['replies', 64 * KB, ({ ask }) => ask(200)],
  ['pings', 0, ({ socket }) => Array.from({ length: 1000 }, () => socket.ping('', true, () => {}))],
  ['a request that is longer than allowed', 0, ({ socket }) => socket.send(Buffer.alloc(100 * KB), () => {})],
])('closes a connection that could fill the memory: %s', async (what, length, act) => {
  answerLength = length;
  act(await logInWithoutReading(what));
  await expect.poll(() => server.online).toBe(0);
});

it('drops the waiting requests of a connection that is closed for sending too many', async () => {
  answerLength = answered = 0;
  const { ask } = await logInWithoutReading('greedy');
  ask(1000);
  await expect.poll(() => server.online).toBe(0);
  // Requests of a logged-in player are normally still carried out after his connection closes, so
  // the count stays low only if the waiting ones are dropped.
  expect(answered).toBeLessThan(200);
});

it('answers a page that requests everything at once, even if it reads the replies late', async () => {
  // 200 replies of 4 KB make 800 KB, which stays below the buffer limit even if none is read.
  answerLength = 4 * KB;
  const { socket, ask } = await logInWithoutReading('slow phone');
  let replies = 0;
  socket.on('message', () => replies++);
  ask(200);
  await pause(300);
  socket.resume();
  await expect.poll(() => replies).toBe(200);
  socket.terminate();
});

it('answers only the first of several HTTP requests that arrive together', async () => {
  const connection = connect(server.port, '127.0.0.1');
  let received = '';
  connection.on('data', (data) => (received += data));
  connection.write('GET / HTTP/1.1\r\nHost: here\r\n\r\n'.repeat(3));
  // Waits for the server to end the connection, since the client never does.
  await once(connection, 'close');
  expect(received.split('404').length - 1).toBe(1);
});

it.each([
  [true, 'cannot read /home/game/world.db'],
  [false, ''],
])('sends why a request was refused; the text of an error only to developers: %s', async (forDevelopers, exception) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const ownServer = await GameServer.start({ forDevelopers });
  // Runs even if an expectation fails, so the silenced console does not leak into other tests.
  onTestFinished(async () => {
    vi.restoreAllMocks();
    await ownServer.close();
  });
  byDefault('ProtoMail_MailWriteMailReq', () => refuse(Text.NOT_OPEN));
  byDefault('ProtoMail_MailRecMailRewardReq', () => {
    throw new Error('cannot read /home/game/world.db');
  });
  const replies: unknown[] = [];
  const { socket, ask } = await logInWithoutReading('curious', ownServer.port);
  socket.on('message', (data: Buffer) => replies.push(decode('Proto.Message', data).response));
  ask(1, 'ProtoMail_MailWriteMailReq');
  ask(1, 'ProtoMail_MailRecMailRewardReq');
  socket.resume();
  await expect
    .poll(() => replies)
    .toMatchObject([
      { errno: Text.NOT_OPEN, exception: '' },
      { errno: 500, exception },
    ]);
});

it('closes the oldest connection without a login when one address has too many, and no other', () => {
  const guests = new Guests(true);
  const closed: string[] = [];
  const connectionOf = (name: string) => ({ destroy: () => closed.push(name) }) as never;
  const player = connectionOf('player');
  for (const one of [player, connectionOf('first'), connectionOf('second')]) guests.add(one, 'school');
  guests.add(connectionOf('neighbour'), 'home');
  guests.delete(player);
  // After the login of `player`, two guests remain at `school`. With 1999 more there are 2001, one
  // more than allowed, so only `first` is closed.
  for (let i = 0; i < 1999; i++) guests.add(connectionOf('another'), 'school');
  expect(closed).toEqual(['first']);
});
