import { setImmediate as nextRound } from 'node:timers/promises';
import { openStages } from '../../server/campaign/campaign';
import { allOrNothing } from '../../server/core/atOnce';
import { Context } from '../../server/core/Context';
import type { GameServer } from '../../server/core/GameServer';
import { answerRequest, runBeforeHandlers } from '../../server/core/handlers';
import type { Player } from '../../server/core/Player';
import { Refusal } from '../../server/core/Refusal';
import { table } from '../../server/core/tables';
import { heroesOf, newHero } from '../../server/heroes/heroes';
import { equipmentOf } from '../../server/items/equipment';
import { attributesOf, changeAttributes, FOOD, GOLD, LEVEL, SILVER, VIP_LEVEL } from '../../server/player/attributes';
import { bagOf } from '../../server/player/rewards';
import { settleOrder } from '../../server/shop/payments';
import { countDeed, Deed } from '../../server/tasks/deeds';
import { seeded } from '../../src/core/seeded';
import { SysGameConfig } from '../../src/core/SysGameConfig';
import { decode, encode } from '../../src/proto/codec';
import { type RequestName, requestType } from '../../src/proto/Proto';
import { TestConnection } from './TestConnection';
import { RequestGenerator } from './RequestGenerator';
import { SUCCESS } from '../../src/proto/errorNumbers';

const RICH = 1e9;
const ITEMS_OF_EACH_KIND = 1000;
const HEROES = 20;
const MOST_TRIES = 30;
/** Items have ids from this number on. Smaller ids mean attributes of the player, such as gold. */
const FIRST_ITEM = 11_000;
const STRANGER = 'Somebody else';
const ROLL_BACK = new Error('only tried out');

export interface PlannedRequest {
  name: RequestName;
  body: object;
}

export type Amounts = Record<string, number>;

export const toJson = (value: unknown): string =>
  JSON.stringify(value, (_key, one) => (typeof one === 'bigint' ? Number(one) : one));

const hash = (text: string) => [...text].reduce((sum, letter) => (Math.imul(sum, 31) + letter.charCodeAt(0)) | 0, 7);

/** The ways in which a player who is online can log in again. */
export const LOGIN_WAYS = [
  'on the same connection',
  'on a second connection',
  'after another player on his connection',
  'later',
] as const;

/** Returns by how much each amount has changed from `before` to `after`. */
export function difference(before: Amounts, after: Amounts): Amounts {
  const keys = new Set([...Object.keys(before), ...Object.keys(after)]);
  const changes = [...keys].map((key) => [key, (after[key] ?? 0) - (before[key] ?? 0)] as const);
  return Object.fromEntries(changes.filter(([, change]) => change));
}

/** A player without a client, who sends random requests that the server accepts. */
export class RandomBot {
  readonly generator: RequestGenerator;
  private connection: TestConnection | null = null;
  private uid = 0;
  private server: GameServer | null = null;

  constructor(
    readonly account: string,
    random: () => number,
  ) {
    this.generator = new RequestGenerator(random);
  }

  /** A bot for the same player in a copy of the world. */
  copy(): RandomBot {
    return Object.assign(new RandomBot(this.account, seeded(1)), { uid: this.uid, generator: this.generator.copy() });
  }

  player(server: GameServer): Player {
    return server.playerByUid(this.uid)!;
  }

  /** Gives the player the wealth, heroes and open stages of an experienced player. */
  async makeRich(server: GameServer): Promise<void> {
    await this.connect(server);
    const player = this.player(server);
    const context = new Context(server, player);
    const level = table('USERLV').size - attributesOf(player)[LEVEL];
    changeAttributes(context, { [GOLD]: RICH, [SILVER]: RICH, [FOOD]: RICH, [VIP_LEVEL]: 10, [LEVEL]: level });
    openStages(player, SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER, 0);
    for (const id of table('ITEM').keys())
      if (Number(id) >= FIRST_ITEM && !(id in attributesOf(player))) bagOf(player)[id] = ITEMS_OF_EACH_KIND;
    const heroes = heroesOf(player);
    for (const id of [...table('HERO').keys()].map(Number).slice(0, HEROES))
      if (!Object.values(heroes).some((hero) => hero.id === id)) newHero(player, heroes, id);
    for (const hero of Object.values(heroes)) Object.assign(hero, { level: 100, star: 10 });
    this.generator.heroes = Object.keys(heroes).map(Number);
    this.countDeeds(server);
  }

  /**
   * Raises the counter of every deed that missions and activities ask for, as if the player had done the deed many
   * times.
   */
  countDeeds(server: GameServer): void {
    const context = new Context(server, this.player(server));
    for (const deed of Object.values(Deed)) if (typeof deed === 'number') countDeed(context, deed, ITEMS_OF_EACH_KIND);
  }

  async connect(server: GameServer): Promise<TestConnection> {
    if (this.connection && !this.connection.isClosed) return this.connection;
    // During the login the server finishes a battle that the player has left. With this seed the battle has the same
    // result in every run.
    Math.random = seeded(hash(this.account));
    this.server = server;
    this.connection = await TestConnection.login(server, this.account, (name, body) => {
      this.generator.learn(name, body);
      // Pay each order for gold or gifts at once.
      const order = name.startsWith('ProtoPlayer_PlayerRecharge') && /order=([\w-]+)/.exec(toJson(body));
      if (order) settleOrder(server, order[1]);
    });
    this.uid = this.generator.uid = this.connection.uid;
    // Every client sends this request after a login. Activities that the player has never requested give him no
    // rewards.
    await this.connection.send('ProtoActivity_ActivityGetAllActivityInfoReq');
    return this.connection;
  }

  /**
   * Waits until the server has noticed the end of the connection. Otherwise the player would count as online when the
   * clock jumps.
   */
  async disconnect(): Promise<void> {
    await this.connection?.close();
    while ([...(this.server?.everyone ?? [])].some(({ player }) => player?.uid === this.uid)) await nextRound();
    this.connection = null;
  }

  async loginAgain(server: GameServer, way: (typeof LOGIN_WAYS)[number]): Promise<void> {
    const connection = await this.connect(server);
    if (way === 'on the same connection') await connection.logIn(this.account);
    if (way === 'on a second connection') {
      this.connection = null;
      await this.connect(server);
      await connection.waitUntilClosed();
    }
    if (way === 'after another player on his connection') await connection.logIn(STRANGER);
    if (way === 'after another player on his connection' || way === 'later') {
      await this.disconnect();
      await this.connect(server);
    }
  }

  /** Waits until everything has arrived that the server has sent. */
  async waitForMessages(): Promise<void> {
    await this.connection?.waitForMessages();
  }

  /** Sends a request. The server's random numbers depend only on the request, so that results can be compared. */
  async send(server: GameServer, { name, body }: PlannedRequest): Promise<{ isGranted: boolean; body: unknown }> {
    const connection = await this.connect(server);
    Math.random = seeded(hash(name + toJson(body)));
    const answer = await connection.send(name, body);
    await this.waitForMessages();
    return { isGranted: answer.errno === SUCCESS, body: answer.body };
  }

  /** Returns a random request that the server would accept, or null. */
  findRequest(server: GameServer, name: RequestName): PlannedRequest | null {
    for (let i = 0; i < MOST_TRIES; i++) {
      const wish = { name, body: this.generator.request(server, name) };
      if (this.tryOut(server, wish)) return wish;
    }
    return null;
  }

  amounts(server: GameServer): Amounts {
    const player = this.player(server);
    return {
      ...bagOf(player),
      ...attributesOf(player),
      heroes: Object.keys(heroesOf(player)).length,
      pieces: Object.keys(equipmentOf(player).pieces).length,
    };
  }

  /**
   * Lets the server handle a request and then undoes all changes. Returns null if the server refuses the request,
   * otherwise the changes of the player's amounts (empty without `isCounted`).
   */
  tryOut(server: GameServer, { name, body }: PlannedRequest, isCounted = false): Amounts | null {
    const context = new Context(server, this.player(server));
    const type = requestType(name);
    let gain: Amounts | null = null;
    try {
      allOrNothing(() => {
        const before = isCounted ? this.amounts(server) : {};
        const request = decode(type, encode(type, body));
        runBeforeHandlers(name, context, request);
        answerRequest(name, request, context);
        gain = isCounted ? difference(before, this.amounts(server)) : {};
        throw ROLL_BACK;
      });
    } catch (error) {
      if (error !== ROLL_BACK && !(error instanceof Refusal)) return {};
    }
    return gain;
  }
}
