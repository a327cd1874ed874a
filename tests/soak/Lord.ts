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
import { Wire } from './Wire';
import { Wishes } from './Wishes';

const RICH = 1e9;
const SOME = 1000;
const HEROES = 20;
const TRIES = 30;
/** Items below are amounts of the lord himself. */
const FIRST_THING = 11_000;
const STRANGER = 'Somebody else';
const UNDO = new Error('only tried out');

export interface Wish {
  name: RequestName;
  body: object;
}

export type Amounts = Record<string, number>;

export const inWords = (value: unknown): string =>
  JSON.stringify(value, (_key, one) => (typeof one === 'bigint' ? Number(one) : one));

const hash = (text: string) => [...text].reduce((sum, letter) => (Math.imul(sum, 31) + letter.charCodeAt(0)) | 0, 7);

/** How somebody who is there can come once more. */
export const AGAIN = ['on the same line', 'on a second line', 'after somebody else on his line', 'later'] as const;

/** What the second amounts hold beyond the first. */
export function difference(before: Amounts, after: Amounts): Amounts {
  const keys = new Set([...Object.keys(before), ...Object.keys(after)]);
  const changes = [...keys].map((key) => [key, (after[key] ?? 0) - (before[key] ?? 0)] as const);
  return Object.fromEntries(changes.filter(([, change]) => change));
}

/** One who plays, on a line of his own, with whatever the server grants. */
export class Lord {
  readonly wishes: Wishes;
  private line: Wire | null = null;
  private uid = 0;
  private server: GameServer | null = null;

  constructor(
    readonly account: string,
    random: () => number,
  ) {
    this.wishes = new Wishes(random);
  }

  /** The same lord in another world. */
  twin(): Lord {
    return Object.assign(new Lord(this.account, seeded(1)), { uid: this.uid, wishes: this.wishes.twin() });
  }

  player(server: GameServer): Player {
    return server.playerByUid(this.uid)!;
  }

  /** Makes him somebody who has played for long. */
  async raise(server: GameServer): Promise<void> {
    await this.come(server);
    const player = this.player(server);
    const context = new Context(server, player);
    const level = table('USERLV').size - attributesOf(player)[LEVEL];
    changeAttributes(context, { [GOLD]: RICH, [SILVER]: RICH, [FOOD]: RICH, [VIP_LEVEL]: 10, [LEVEL]: level });
    openStages(player, SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER, 0);
    for (const id of table('ITEM').keys())
      if (Number(id) >= FIRST_THING && !(id in attributesOf(player))) bagOf(player)[id as never] = SOME;
    const own = heroesOf(player);
    for (const id of [...table('HERO').keys()].map(Number).slice(0, HEROES))
      if (!Object.values(own).some((hero) => hero.id === id)) newHero(player, own, id);
    for (const hero of Object.values(own)) Object.assign(hero, { level: 100, star: 10 });
    this.wishes.heroes = Object.keys(own).map(Number);
    this.work(server);
  }

  /** Whatever is counted, he has done it. */
  work(server: GameServer): void {
    const context = new Context(server, this.player(server));
    for (const deed of Object.values(Deed)) if (typeof deed === 'number') countDeed(context, deed, SOME);
  }

  async come(server: GameServer): Promise<Wire> {
    if (this.line && !this.line.isCut) return this.line;
    // A battle that he has left is fought out now.
    Math.random = seeded(hash(this.account));
    this.server = server;
    this.line = await Wire.login(server, this.account, (name, body) => {
      this.wishes.hear(name, body);
      // What he orders he pays.
      const order = name.startsWith('ProtoPlayer_PlayerRecharge') && /order=([\w-]+)/.exec(inWords(body));
      if (order) settleOrder(server, order[1]);
    });
    this.uid = this.wishes.uid = this.line.uid;
    // As every client does; what he has never seen owes him nothing.
    await this.line.ask('ProtoActivity_ActivityGetAllActivityInfoReq');
    return this.line;
  }

  /** Until the server knows it: or he would still be there when much time has passed. */
  async leave(): Promise<void> {
    await this.line?.cut();
    while ([...(this.server?.everyone ?? [])].some(({ player }) => player?.uid === this.uid)) await nextRound();
    this.line = null;
  }

  async comeAgain(server: GameServer, way: (typeof AGAIN)[number]): Promise<void> {
    const line = await this.come(server);
    if (way === 'on the same line') await line.enter(this.account);
    if (way === 'on a second line') {
      this.line = null;
      await this.come(server);
      await line.end();
    }
    if (way === 'after somebody else on his line') await line.enter(STRANGER);
    if (way === 'after somebody else on his line' || way === 'later') {
      await this.leave();
      await this.come(server);
    }
  }

  /** Until he has heard all that he has been told. */
  async listen(): Promise<void> {
    await this.line?.listen();
  }

  /** The same request brings the same luck. */
  async ask(server: GameServer, { name, body }: Wish): Promise<{ isGranted: boolean; body: unknown }> {
    const line = await this.come(server);
    Math.random = seeded(hash(name + inWords(body)));
    const answer = await line.ask(name, body as never);
    await this.listen();
    return { isGranted: answer.errno === 1, body: answer.body };
  }

  /** Something that the server would grant. */
  wish(server: GameServer, name: RequestName): Wish | null {
    for (let i = 0; i < TRIES; i++) {
      const wish = { name, body: this.wishes.request(server, name) };
      if (this.tryOut(server, wish)) return wish;
    }
    return null;
  }

  wealth(server: GameServer): Amounts {
    const player = this.player(server);
    return {
      ...bagOf(player),
      ...attributesOf(player),
      heroes: Object.keys(heroesOf(player)).length,
      pieces: Object.keys(equipmentOf(player).pieces).length,
    };
  }

  /** What a request would bring, without asking it: nothing when it would be refused. */
  tryOut(server: GameServer, { name, body }: Wish, isCounted = false): Amounts | null {
    const context = new Context(server, this.player(server));
    const type = requestType(name);
    let gain: Amounts | null = null;
    try {
      allOrNothing(() => {
        const before = isCounted ? this.wealth(server) : {};
        const request = decode(type, encode(type, body as never));
        runBeforeHandlers(name, context, request);
        answerRequest(name, request, context);
        gain = isCounted ? difference(before, this.wealth(server)) : {};
        throw UNDO;
      });
    } catch (error) {
      if (error !== UNDO && !(error instanceof Refusal)) return {};
    }
    return gain;
  }
}
