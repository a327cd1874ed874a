import { WebSocket } from 'ws';
import type { GameServer } from '../../server/core/GameServer';
import { decode, type MessageName, type Init } from '../../src/proto/codec';
import {
  encodeRequest,
  type Reply,
  type Request,
  type RequestName,
  replyType,
  requestName,
} from '../../src/proto/Proto';
import { SUCCESS } from '../../src/proto/errorNumbers';

interface Answer<N extends RequestName> {
  errno: number;
  body: Reply<N>;
}

/** A player's connection to the server, without the client. */
export class TestConnection {
  isClosed = false;
  uid = 0;
  private token = '';
  private sequence = 0;
  private readonly pending = new Map<number, (answer: never) => void>();
  private readonly pings: (() => void)[] = [];

  private constructor(
    private readonly socket: WebSocket,
    private readonly onMessage: (name: RequestName, body: unknown) => void,
  ) {
    socket.on('message', (data: Buffer) => this.receive(data));
    socket.on('pong', () => this.pings.shift()?.());
    socket.on('error', () => {});
    socket.on('close', () => {
      this.isClosed = true;
      for (const answer of this.pending.values()) answer({ errno: 0, body: {} } as never);
      for (const resolvePing of this.pings) resolvePing();
    });
  }

  static async login(
    { port }: GameServer,
    passport: string,
    onMessage: (name: RequestName, body: unknown) => void = () => {},
  ): Promise<TestConnection> {
    const socket = new WebSocket(`ws://127.0.0.1:${port}`);
    const connection = new TestConnection(socket, onMessage);
    await new Promise((resolve) => socket.once('open', resolve));
    await connection.logIn(passport);
    return connection;
  }

  /** Logs in on this connection, which may have belonged to another player before. */
  async logIn(passport: string): Promise<void> {
    const { body } = await this.send('ProtoPlayer_PlayerLoginReq', { passport, password: 'secret' });
    this.token = body.token;
    this.uid = Number(body.playerUid);
  }

  /** Sends a request. Error 0 means that the connection was lost before the reply. */
  send<N extends RequestName>(name: N, body: Init<Partial<Request<N>>> = {} as never): Promise<Answer<N>> {
    if (this.isClosed) return Promise.resolve({ errno: 0, body: {} as Reply<N> });
    const sequence = ++this.sequence;
    this.socket.send(encodeRequest(name, body as never, { sequence, token: this.token }));
    return new Promise((resolve) => this.pending.set(sequence, resolve));
  }

  /** Resolves when everything has arrived that the server has sent until now. */
  async waitForMessages(): Promise<void> {
    if (this.isClosed) return;
    this.socket.ping();
    await new Promise<void>((resolve) => this.pings.push(resolve));
  }

  async close(): Promise<void> {
    if (this.isClosed) return;
    this.socket.terminate();
    await this.waitUntilClosed();
  }

  /** Resolves when the connection is closed, by either side. */
  async waitUntilClosed(): Promise<void> {
    if (!this.isClosed) await new Promise<void>((resolve) => this.socket.once('close', () => resolve()));
  }

  private receive(data: Buffer): void {
    const { header, response } = decode('Proto.Message', data);
    const name = requestName(header!.code)!;
    const { errno } = response!;
    const body = decode(replyType(name) as MessageName, response!.body?.value ?? new Uint8Array());
    if (errno === SUCCESS) this.onMessage(name, body);
    this.pending.get(header!.answered)?.({ errno, body } as never);
    this.pending.delete(header!.answered);
  }
}
