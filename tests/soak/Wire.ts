import { WebSocket } from 'ws';
import type { GameServer } from '../../server/core/GameServer';
import { decode, type MessageName } from '../../src/proto/codec';
import {
  encodeRequest,
  type Reply,
  type Request,
  type RequestName,
  replyType,
  requestName,
} from '../../src/proto/Proto';
import type { Init } from '../../src/proto/codec';

interface Answer<N extends RequestName> {
  errno: number;
  body: Reply<N>;
}

/** A player's line, without the client behind it. */
export class Wire {
  isCut = false;
  uid = 0;
  private token = '';
  private sequence = 0;
  private readonly open = new Map<number, (answer: never) => void>();
  private readonly listening: (() => void)[] = [];

  private constructor(
    private readonly socket: WebSocket,
    private readonly hear: (name: RequestName, body: unknown) => void,
  ) {
    socket.on('message', (data: Buffer) => this.receive(data));
    socket.on('pong', () => this.listening.shift()?.());
    socket.on('error', () => {});
    socket.on('close', () => {
      this.isCut = true;
      for (const answer of this.open.values()) answer({ errno: 0, body: {} } as never);
      for (const heard of this.listening) heard();
    });
  }

  static async login(
    { port }: GameServer,
    passport: string,
    hear: (name: RequestName, body: unknown) => void = () => {},
  ): Promise<Wire> {
    const socket = new WebSocket(`ws://127.0.0.1:${port}`);
    const wire = new Wire(socket, hear);
    await new Promise((resolve) => socket.once('open', resolve));
    await wire.enter(passport);
    return wire;
  }

  /** Also as somebody else than before. */
  async enter(passport: string): Promise<void> {
    const { body } = await this.ask('ProtoPlayer_PlayerLoginReq', { passport, password: 'secret' });
    this.token = body.token;
    this.uid = Number(body.playerUid);
  }

  /** Error 0: the line was cut before an answer came. */
  ask<N extends RequestName>(name: N, body: Init<Partial<Request<N>>> = {} as never): Promise<Answer<N>> {
    if (this.isCut) return Promise.resolve({ errno: 0, body: {} as Reply<N> });
    const sequence = ++this.sequence;
    this.socket.send(encodeRequest(name, body as never, { sequence, token: this.token }));
    return new Promise((resolve) => this.open.set(sequence, resolve as never));
  }

  /** Resolves when everything has arrived that was sent until now. */
  async listen(): Promise<void> {
    if (this.isCut) return;
    this.socket.ping();
    await new Promise<void>((resolve) => this.listening.push(resolve));
  }

  async cut(): Promise<void> {
    if (this.isCut) return;
    this.socket.terminate();
    await this.end();
  }

  /** Resolves when the line has been cut, by whomever. */
  async end(): Promise<void> {
    if (!this.isCut) await new Promise<void>((resolve) => this.socket.once('close', () => resolve()));
  }

  private receive(data: Buffer): void {
    const { header, response } = decode('Proto.Message', data);
    const name = requestName(header!.code)!;
    const { errno } = response!;
    const body = decode(replyType(name) as MessageName, response!.body?.value ?? new Uint8Array());
    if (errno === 1) this.hear(name, body);
    this.open.get(header!.answered)?.({ errno, body } as never);
    this.open.delete(header!.answered);
  }
}
