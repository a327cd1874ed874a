import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { ChatTypeInterface } from '../../src/social/ChatTypeInterface';
import { hashPassword } from '../../server/core/passwords';
import { keepSession } from '../../server/core/sessions';
import { Store } from '../../server/core/Store';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { profileOf } from '../../server/player/profile';
import { decode, type MessageName } from '../../src/proto/codec';
import { encodeRequest, Proto, replyType, requestName, type RequestName } from '../../src/proto/Proto';
import { SUCCESS } from '../../src/proto/errorNumbers';
import { reconnectAll, SESSION } from './returning';

const SESSIONS = 500;
const RETURNING = 300;
const SECONDS = Number(process.env.SECONDS ?? 10);
const HEARTBEAT_MS = 10_000;
const REQUEST_MS = 2000;
const PLAYER_LEVEL = 30;

export type Request = [name: RequestName, body?: (uid: number) => object];

/** Requests that a client sends after the login and while the player looks around and chats. */
const REQUESTS: Request[] = [
  ['ProtoHero_HeroGetHeroInfoReq'],
  ['ProtoItem_ItemGetItemInfoReq'],
  ['ProtoBarracks_BarracksGetSoldierInfoReq'],
  ['ProtoActivity_ActivityGetRankReq', () => ({ rankType: 101 })],
  ['ProtoInstance_InstanceGetInstInfoReq'],
  ['ProtoPlayer_PlayerOtherPlayerInfoReq', (uid) => ({ uid })],
  ['ProtoShop_ShopGetShopInfoReq'],
  ['ProtoMission_MissionGetAllMissionInfoReq'],
  [
    'ProtoChat_ChatReq',
    (uid) => ({ channelId: ChatTypeInterface.CHAT_TYPE_WORLD, text: `Who helps ${uid} at the gate?` }),
  ],
];

/** Requests that cost the server the most time. A simulated hostile player sends them again and again. */
const EXPENSIVE_REQUESTS: Request[] = [
  ['ProtoEscort_EscortGetAllEscortMarchTimeReq'],
  ['ProtoCampaign_CampaignGetArenaHeroReq', () => ({ defId: 1 })],
  ['ProtoShop_ShopGetShopInfoReq', () => ({ shopType: Array(1000).fill(8) })],
  ['ProtoMail_MailWriteMailReq', () => ({ playerUid: list(1000), mailTitle: 'x', mailContent: 'x', type: 1 })],
];
/** Milliseconds between two requests of the hostile player: the highest rate that the server's limits allow. */
const HOSTILE_REQUEST_MS = 33;
const list = (length: number) => Array.from({ length }, (_, i) => 1001 + i);

/** A connection of one player, which sends requests and measures the time until each reply. */
export class Session {
  answers = 0;
  refused = 0;
  lost = false;
  readonly delays: number[] = [];
  /** Called for every message from the server, including answers to requests. */
  onMessage?: (name: RequestName, body: unknown) => void;
  private sequence = 0;
  private token = '';
  private uid = 0;
  private readonly pending = new Map<number, number>();
  private readonly timers: NodeJS.Timeout[] = [];

  private constructor(private readonly socket: WebSocket) {
    socket.on('close', () => (this.lost = true));
    socket.on('error', () => (this.lost = true));
  }

  static async start(port: number, name: string, requests = REQUESTS, pause = REQUEST_MS): Promise<Session> {
    const socket = new WebSocket(`ws://127.0.0.1:${port}`);
    const session = new Session(socket);
    await new Promise((resolve) => socket.once('open', resolve));
    await new Promise<void>((resolve) => {
      socket.on('message', (data: Buffer) => {
        session.receive(data);
        if (session.token) resolve();
      });
      session.send('ProtoPlayer_PlayerLoginReq', () => ({ passport: name, password: 'x' }));
    });
    session.timers.push(setInterval(() => session.send('ProtoPlayer_PlayerHeartbeatReq'), HEARTBEAT_MS));
    let next = 0;
    if (requests.length)
      session.timers.push(setInterval(() => session.send(...requests[next++ % requests.length]), pause));
    return session;
  }

  get unanswered(): number {
    return this.pending.size;
  }

  stopRequests(): void {
    this.timers.forEach(clearInterval);
  }

  end(): void {
    this.stopRequests();
    this.socket.terminate();
  }

  send(name: RequestName, body?: (uid: number) => object): void {
    this.pending.set(++this.sequence, performance.now());
    this.socket.send(encodeRequest(name, body?.(this.uid), { sequence: this.sequence, token: this.token }));
  }

  private receive(data: Buffer): void {
    const { header, response } = decode('Proto.Message', data);
    const name = requestName(header!.code)!;
    const body = () => decode(replyType(name) as MessageName, response!.body!.value);
    if (this.onMessage && response?.errno === SUCCESS) this.onMessage(name, body());
    const asked = this.pending.get(header!.answered);
    if (asked === undefined) return;
    this.pending.delete(header!.answered);
    this.delays.push(performance.now() - asked);
    this.answers++;
    if (response!.errno !== SUCCESS) this.refused++;
    if (header!.code !== Proto.API.ProtoPlayer_PlayerLoginReq) return;
    const reply = body() as { token: string; playerUid: bigint };
    this.token = reply.token;
    this.uid = Number(reply.playerUid);
  }
}

/** Creates players with a level that allows them to chat with all others. */
function createPlayers(data: string): void {
  const store = new Store(data);
  // All accounts share one hash, since hashing a password is slow on purpose.
  const secret = hashPassword('x');
  for (let i = 0; i < SESSIONS; i++) {
    const player = store.login(`player${i}`, 'x', Date.now() / 1000, secret)!;
    attributesOf(player)[LEVEL] = PLAYER_LEVEL;
    profileOf(player).logins = 1;
    keepSession(player, SESSION);
  }
  store.close();
}

/** Starts the server in a separate process, so that the sessions do not slow it down. */
async function startServerProcess(): Promise<{ port: number; end(): Promise<void> }> {
  const data = mkdtempSync(join(tmpdir(), 'sessions-'));
  createPlayers(data);
  const child = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, PORT: '0', DATA: data },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // Ends the server also when the measurement fails.
  process.on('exit', () => child.kill());
  const port = await new Promise<number>((resolve, reject) => {
    child.stdout.on('data', (text: Buffer) => {
      const found = /port (\d+)/.exec(String(text));
      if (found) resolve(Number(found[1]));
    });
    child.on('exit', () => reject(new Error('the game server ended')));
  });
  const ended = new Promise((resolve) => child.on('exit', resolve));
  return {
    port,
    async end() {
      child.kill('SIGTERM');
      await ended;
      rmSync(data, { recursive: true, force: true });
    },
  };
}

/** The environment variable SECONDS shortens the measurement. */
export async function run(): Promise<string[]> {
  const server = await startServerProcess();
  const sessions: Session[] = [];
  try {
    const accounts = Array.from({ length: RETURNING }, (_, i) => ({ passport: `player${i}`, password: 'x' }));
    const reconnection = await reconnectAll(server.port, accounts, PLAYER_LEVEL);
    for (let i = 0; i < SESSIONS; i += 50) {
      sessions.push(
        ...(await Promise.all(Array.from({ length: 50 }, (_, k) => Session.start(server.port, `player${i + k}`)))),
      );
    }
    const quiet = await measure(sessions);
    const hostile = await Session.start(server.port, 'hostile', EXPENSIVE_REQUESTS, HOSTILE_REQUEST_MS);
    const underAttack = await measure(sessions);
    hostile.end();
    return [
      reconnection,
      ...quiet,
      `beside a hostile newcomer, who got ${hostile.answers} answers${hostile.lost ? ' and was sent away' : ''}:`,
      ...underAttack,
    ];
  } finally {
    for (const session of sessions) session.end();
    await server.end();
  }
}

async function measure(sessions: readonly Session[]): Promise<string[]> {
  const count = (of: (session: Session) => number) => sessions.reduce((sum, session) => sum + of(session), 0);
  const [answers, refused] = [count((one) => one.answers), count((one) => one.refused)];
  for (const { delays } of sessions) delays.length = 0;
  await new Promise((resolve) => setTimeout(resolve, SECONDS * 1000));
  const delays = sessions.flatMap((session) => session.delays).sort((a, b) => a - b);
  const at = (share: number) => delays[Math.floor((delays.length - 1) * share)].toFixed(1);
  const lost = count((one) => Number(one.lost));
  return [
    `${SECONDS} s: ${lost} sessions lost, ${count((one) => one.answers) - answers} answers, ${count((one) => one.unanswered)} open, ${count((one) => one.refused) - refused} refused`,
    `a reply takes ${at(0.5)} ms in the middle, ${at(0.99)} ms at 99 of 100, ${at(1)} ms at worst`,
  ];
}
