/*
 * Starts one server for all the tests and talks to it as a game client does, through real
 * WebSockets with encoded messages. A `Client` collects whatever arrives in `heard`, and `ask`
 * finds its reply there by sequence number, so replies and unrequested messages can come in any
 * order.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { WebSocket } from 'ws';
import { decode } from '../src/proto/codec';
import { encodeRequest, type Reply, replyType, requestName, type RequestName } from '../src/proto/Proto';
import type { GameServer } from './GameServer';
import { startServer } from './main';

let server: GameServer;

beforeAll(async () => {
  server = await startServer();
});
// The tests share the server, so a refusal set by one would otherwise still hold in the next.
beforeEach(() => server.faults.clear());
afterAll(() => server.close());

class Client {
  readonly heard: { name: RequestName | null; errno: number; sequence: number; body: unknown }[] = [];
  closed = false;
  token = '';
  private sequence = 0;

  private constructor(readonly socket: WebSocket) {
    socket.on('close', () => (this.closed = true));
    // A message with an unknown code is still recorded, with null as name and body. A reply
    // without a body is decoded from zero bytes.
    socket.on('message', (data: Buffer) => {
      const { header, response } = decode('Proto.Message', data);
      const name = requestName(header!.code);
      const body = name ? decode(replyType(name), response!.body?.value ?? new Uint8Array()) : null;
      this.heard.push({ name, errno: response!.errno, sequence: header!.sequence, body });
    });
  }

  static async open(): Promise<Client> {
    const socket = new WebSocket(`ws://127.0.0.1:${server.port}`);
    await new Promise((resolve) => socket.once('open', resolve));
    return new Client(socket);
  }

  /**
   * Resolves for refused requests too, so callers must check `errno` themselves. Without a reply
   * the poll times out and the test fails.
   */
  async ask<N extends RequestName>(name: N, body: object = {}): Promise<{ errno: number; body: Reply<N> }> {
    const sequence = ++this.sequence;
    this.socket.send(encodeRequest(name, body as never, { sequence, token: this.token }));
    await expect.poll(() => this.heard.some((one) => one.sequence === sequence)).toBe(true);
    return this.heard.find((one) => one.sequence === sequence) as never;
  }

  /**
   * Keeps the token, which `ask` then sends with each later request.
   */
  async login(passport: string, password = 'x'): Promise<Reply<'ProtoPlayer_PlayerLoginReq'>> {
    const { body } = await this.ask('ProtoPlayer_PlayerLoginReq', { passport, password });
    this.token = body.token;
    return body;
  }
}

it('makes an account at its first login, knows it again, and keeps others out of it', async () => {
  const client = await Client.open();
  const first = await client.login('marcus', 'secret');
  expect([first.name, first.token.length > 10, first.level]).toEqual(['marcus', true, 4]);
  await expect.poll(() => client.heard.map((one) => one.name)).toContain('ProtoFaction_FactionGetAllCityInfoReq');
  const stranger = await Client.open();
  expect((await stranger.ask('ProtoPlayer_PlayerLoginReq', { passport: 'marcus', password: 'guess' })).errno).not.toBe(1);
  // The refused login went through `ask`, which stores no token, so this request carries an empty
  // one.
  expect((await stranger.ask('ProtoItem_ItemGetItemInfoReq')).errno).toBe(96);
  const again = await Client.open();
  expect((await again.login('marcus', 'secret')).playerUid).toBe(first.playerUid);
  // The second login ends the first connection. Both effects reach the old client unasked, hence
  // the poll.
  await expect.poll(() => [client.closed, client.heard.some((one) => one.name === 'ProtoPlayer_PlayerKickReq')]).toEqual([true, true]);
});

it('answers unknown requests emptily and survives junk, floods and faults on demand', async () => {
  const client = await Client.open();
  await client.login('livia');
  expect(await client.ask('ProtoShop_TimeShopGetReq')).toMatchObject({ errno: 1, body: { shopMap: {} } });
  // Sends 0 to 199 bytes, the same in each run: for `i` = 3 they are 3, 40 and 77.
  for (let i = 0; i < 200; i++) client.socket.send(Buffer.from(Array.from({ length: i }, (_, k) => (k * 37 + i) % 256)));
  server.faults.refuse.set('ProtoShop_TimeShopGetReq', 1304);
  expect((await client.ask('ProtoShop_TimeShopGetReq')).errno).toBe(1304);
  // Another request on the same socket still succeeds, so the refusal applies only to the request
  // named.
  expect((await client.ask('ProtoPlayer_PlayerHeartbeatReq')).errno).toBe(1);
});
