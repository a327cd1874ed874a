import { readFileSync } from 'node:fs';
import { runningActivities } from '../../server/activities/schedule';
import type { GameServer } from '../../server/core/GameServer';
import { handlerOf } from '../../server/core/handlers';
import { table } from '../../server/core/tables';
import { WAR_MAPS } from '../../server/field/land';
import { marchesOf } from '../../server/field/marches';
import { sitesOf } from '../../server/field/sites';
import { warSideOf } from '../../server/field/war';
import { warOf } from '../../server/field/warState';
import { membershipOf } from '../../server/legion/legions';
import { HOUR } from '../../src/core/day';
import { cellOfKey } from '../../src/fieldmap/grid';
import { TEAM_PLACES } from '../../src/core/teamPlaces';
import { seeded } from '../../src/core/seeded';
import { fieldsOf, type MessageName } from '../../src/proto/codec';
import { Proto, type RequestName, requestType } from '../../src/proto/Proto';
import { homeOfSide } from '../../server/field/warEntry';

/** Most values that are remembered for each key of `valuesByKey`. The oldest ones are forgotten. */
const MOST_VALUES = 300;
const NEVER_SENT = new Set(
  [...readFileSync('server/developers/developers.ts', 'utf8').matchAll(/^on\(\s*'(\w+)'/gm)].map(([, name]) => name),
).add('ProtoPlayer_PlayerLoginReq');

/** All requests that players may send. Import the files of the server first, because they register the handlers. */
export const playerRequests = (): RequestName[] =>
  (Object.keys(Proto.API) as RequestName[]).filter(
    (name) => handlerOf(name) && !NEVER_SENT.has(name) && !/GM|Gm/.test(name),
  );

/** Tables whose rows are stages of battle modes. */
const STAGE_TABLES = [
  'FB_HEROCINST',
  'FB_CLASSIC_SECTION',
  'FB_SHILIAN',
  'FB_WEST',
  'FB_LIST',
  'FBTOWER',
  'FB_YUANZHENG',
  'FBCITY',
] as const;

/** Requests about the maps of the throne wars. */
export const WAR_REQUEST = /^Proto(Cross)?FactionKing_/;

/** Values by type for fields that a request does not need. */
const DEFAULTS: Record<string, unknown> = { m: {}, s: '', b: false, y: new Uint8Array() };

type Value = number | string;

/** Makes random requests from the values that a player has received in answers. */
export class RequestGenerator {
  /** The player's own heroes, by uid. */
  heroes: number[] = [];
  uid = 0;
  private server!: GameServer;
  private isInWar = false;
  private readonly valuesByKey = new Map<string, Set<Value>>();

  constructor(private readonly random: () => number) {}

  copy(): RequestGenerator {
    const twin = new RequestGenerator(seeded(1));
    Object.assign(twin, { heroes: this.heroes, uid: this.uid });
    for (const [key, values] of this.valuesByKey) twin.valuesByKey.set(key, new Set(values));
    return twin;
  }

  learn = (name: RequestName, body: unknown): void => {
    // Values from chat messages are not used. These messages arrive at varying times, so the same seed would not give
    // the same course.
    if (name !== 'ProtoChat_ChatReq') this.learnFrom(name.split('_')[0], '', body);
  };

  private learnFrom(subject: string, field: string, value: unknown): void {
    if (typeof value === 'object' && value) {
      if (value instanceof Uint8Array) return;
      for (const [key, inner] of Object.entries(value)) {
        const isEntry = !Array.isArray(value) && /^-?\d+$/.test(key);
        if (isEntry) this.remember(subject, field, Number(key));
        this.learnFrom(subject, isEntry || Array.isArray(value) ? field : key, inner);
      }
    } else if (typeof value === 'bigint' || typeof value === 'number') this.remember(subject, field, Number(value));
    else if (typeof value === 'string' && value) this.remember(`${subject} text`, `${field} text`, value);
  }

  private remember(subject: string, field: string, value: Value): void {
    for (const key of [subject, field.toLowerCase()]) {
      let values = this.valuesByKey.get(key);
      if (!values) this.valuesByKey.set(key, (values = new Set()));
      values.delete(value);
      values.add(value);
      if (values.size > MOST_VALUES) values.delete(values.values().next().value!);
    }
  }

  pick<T>(list: readonly T[]): T {
    return list[Math.floor(this.random() * list.length)];
  }

  private anyValue(key: string): Value | undefined {
    return this.pick([...(this.valuesByKey.get(key) ?? [])]);
  }

  private number(subject: string, field: string): number {
    const chance = this.random();
    if (field === 'startTime') return Math.ceil(this.server.now / HOUR) * HOUR;
    if (/hero\w*uid/i.test(field) && chance < 0.8) return this.pick(this.heroes) ?? 0;
    if (subject === 'ProtoCampaign' && field === 'type' && chance < 0.8)
      return Number(this.pick([...table('FORMATION').keys()]));
    if (/itemId/i.test(field) && chance < 0.5) return Number(this.pick([...table('ITEM').keys()]));
    const value = chance < 0.4 ? this.anyValue(field.toLowerCase()) : chance < 0.7 ? this.anyValue(subject) : undefined;
    return Number(value ?? Math.floor(this.random() ** 2 * 12));
  }

  private text(subject: string, field: string): string {
    const chance = this.random();
    const march = /hero\w*(str|ids)/i.test(field) && this.pick(this.marches());
    if (march && chance < 0.4) return march.key;
    if (/hero\w*(str|ids)|team/i.test(field) && chance < 0.7) {
      const first = Math.floor(this.random() * this.heroes.length);
      const team = this.heroes.slice(first, first + this.pick([1, 3, 5]));
      return Array.from({ length: TEAM_PLACES }, (_, i) => team[i] ?? -1).join(',');
    }
    if (/name|title|content|notice/i.test(field) && chance < 0.9) return `Word ${Math.floor(chance * 1e6)}`;
    const value = chance < 0.3 ? this.anyValue(`${field.toLowerCase()} text`) : undefined;
    if (value !== undefined) return String(value);
    const count = 1 + Math.floor(this.random() * 3);
    return Array.from({ length: count }, () => this.number(subject, field)).join(this.pick([',', ':', '|']));
  }

  private marches() {
    return this.isInWar ? WAR_MAPS.flatMap((map) => marchesOf(this.server, this, map)) : marchesOf(this.server, this);
  }

  /** A request that sends a new team into the throne war, to the place where the player's side starts. */
  private warTeam(): object {
    const side = warSideOf(this.server, membershipOf(this.server.playerByUid(this.uid)!).legion);
    const { x, y } = side ? homeOfSide(side.area) : { x: 0, y: 0 };
    const first = Math.floor(this.random() * this.heroes.length);
    const ownHeroUidStr = [...this.heroes.slice(first, first + 3), 0].join(',');
    return { ownHeroUidStr, destinationCoordinateInfo: { X: x, Y: y } };
  }

  private body(type: MessageName, depth = 0): object {
    const sites = () => Object.keys(this.isInWar ? warOf(this.server).things : sitesOf(this.server));
    const site = type === 'ProtoQinHuangTreasure.CoordinateInfo' && this.pick(sites());
    if (site) {
      const { x, y } = cellOfKey(Number(site));
      return { X: x, Y: y };
    }
    const [subject] = type.split('.');
    const isPlain = this.random() < 0.5;
    const randomValue = (kind: string, inner: string, name: string): unknown => {
      if (isPlain && this.random() < 0.5) return DEFAULTS[kind] ?? 0;
      if (kind === 'm') return depth < 3 ? this.body(inner as MessageName, depth + 1) : {};
      if (kind === 's') return this.text(subject, name);
      if (kind === 'b') return this.random() < 0.5;
      if (kind === 'y') return new Uint8Array();
      const number = Math.trunc(this.number(subject, name));
      return kind === 'u' ? number >>> 0 : kind === 'i' ? number | 0 : kind === 'U' ? Math.abs(number) : number;
    };
    return Object.fromEntries(
      fieldsOf(type).map(({ name, shape, kind, type: inner }) => {
        const value = () => randomValue(kind, inner, name);
        if (shape === 'one') return [name, value()];
        if (shape === 'list') return [name, Array.from({ length: 1 + Math.floor(this.random() * 2) }, value)];
        return [name, { [this.number(subject, name) >>> 0]: value() }];
      }),
    );
  }

  request(server: GameServer, name: RequestName): object {
    this.server = server;
    this.isInWar = WAR_REQUEST.test(name);
    if (name === 'ProtoCampaign_CampaignBatValidReq') return this.battle();
    if (this.isInWar && name.endsWith('MarchSetOffReq') && this.random() < 0.3) return this.warTeam();
    const body = this.body(requestType(name)) as Record<string, unknown>;
    if ('activityId' in body) this.aimAtActivity(body);
    return body;
  }

  private battle(): object {
    const type = Number(this.pick([...table('FORMATION').keys()]));
    const stages = [...table(this.pick(STAGE_TABLES)).keys()];
    const stage = Number(stages[Math.floor(this.random() ** 3 * stages.length)]);
    const instId = this.pick([stage, 100 * stage + 1, this.number('ProtoCampaign', 'instId')]) | 0;
    return { type, instId, params: this.random() < 0.5 ? '' : this.text('ProtoCampaign', 'uid') };
  }

  /** Puts the id of a running activity, and of one of its rows, into the request. */
  private aimAtActivity(body: Record<string, unknown>): void {
    const run = this.pick(runningActivities({ server: this.server, now: this.server.now }));
    if (!run || this.random() < 0.1) return;
    body.activityId = run.activityId;
    const ids = [...table(this.pick(run.define.template.split(',')) as never).keys()];
    for (const field of ['awardId', 'id']) if (field in body && ids.length) body[field] = Number(this.pick(ids)) >>> 0;
  }
}
