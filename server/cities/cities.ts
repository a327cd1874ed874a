import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import {
  CAPITAL,
  CityState,
  DECLARED_FROM,
  fameOf,
  HIGHEST_GRADE,
  NPC_LEGION,
  Side,
  WarType,
} from '../../src/worldmap/cityRules';
import type { Connection } from '../core/Connection';
import type { GameServer } from '../core/GameServer';
import { type Legion, legionByUid, membershipOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { everySecond } from '../core/seconds';
import { multiplyRewards } from '../player/rewards';
import type { Worn } from './lines';
import { specialtyOf } from './specialties';
import { numberSetting, row, type Row, setting, table } from '../core/tables';

// Who holds the cities, and the wars for them. Whoever decides the battles asks and tells here.

/** Troops that a legion has sent to a city. */
export interface CityTroop {
  player: number;
  /** His troop group; 0 for lords of the world, who send none. */
  group: number;
  side: Side;
  power: number;
  /** Strength of a player's team without wounds, when it was sent or has last recovered. */
  whole?: number;
  /** Its number on the field before the city, as soon as it has one. */
  uid?: number;
  /** What it has been through there. */
  worn?: Worn;
  /** Of those whom nobody plays, and the hero who leads them. */
  name?: string;
  hero?: number;
}

export interface WarSkills {
  /** How often the legion has used each of its skills. */
  uses: Record<string, number>;
  /** The skill of his own that a member has used. */
  own: Record<string, string>;
  /** "key_per10000_flat" each. */
  props: string[];
  /** "skill:count" of the one that lets its groups rest. */
  rest: string;
}

export interface Veteran {
  /** How often his group was revived. */
  revived: number;
  /** The share of its strength that it had left; 0 if it fell. */
  left: number;
  /** Its victories and its fatigue. */
  worn?: Omit<Worn, 'left'>;
  /** It stood on the city's side. */
  defended?: true;
}

export interface City {
  id: number;
  /** A legion, `NPC_LEGION`, or 0 for nobody. */
  owner: number;
  state: CityState;
  /** When protection, declaration or war end, in server seconds; a war only if no attackers are there by then. */
  until: number;
  /** While cities rest, so does the war for this one: since when, and until when. */
  pause?: { since: number; until: number };
  /** Until then attackers may come and go; later their war is soon over when none are there. */
  open?: number;
  /** The legion that has declared war or attacks, 0 for none. */
  attacker: number;
  level: number;
  /** Groups of the city's own garrison. */
  garrison: number;
  troops: CityTroop[];
  /** What legions have used in this war, by legion. */
  skills?: Record<string, WarSkills>;
  /** How many groups each player has beaten and lost in this war; nothing before its first fight. */
  fought?: Record<string, [beaten: number, lost: number]>;
  /** What heroes have gone through in this war who were called back from it, by player and hero. */
  veterans?: Record<string, Record<string, Veteran>>;
  /** When legions were last called together for this war. */
  calls?: Record<string, number>;
  /** Legions that are called to it. */
  called: number[];
  /** Since when its stock grows again; 0 while that is full. */
  givenUp: number;
  /** What was left of the stock then, in per cent. */
  stock?: number;
  /** Crusades that are booked: the legion by start. */
  crusades: Record<string, number>;
  /** Who has freed it, in a crusade or from the land, and who has taken his reward. */
  freed: { legion: number; player: number; rewarded: number[]; name?: string; head?: string } | null;
  /** Legions that have attacked it in vain, and until when they may not do so again. */
  turnedAway?: Record<string, number>;
  /** The same of players who have left without a fight. */
  feints?: Record<string, number>;
  /** Who has lost it, 0 for nobody, and until when taking it back brings no protection. */
  losers?: Record<string, number>;
  /** Who held it before it last fell to the land, 0 for nobody. */
  lost?: number;
  /** An army of the land that marches on it, when it arrives, and how many groups each defender has beaten; in the counterattack more of them follow. */
  army?: {
    id: number;
    at: number;
    defenders: Record<string, number>;
    /** When each had beaten so many. */
    since?: Record<string, number>;
    strikesBack?: true;
    more?: number;
  };
}

const register = ({ world }: GameServer) => world.slice('cities', () => ({ all: {} as Record<string, City> })).all;

export const cityRow = (id: number): Row<'CITY'> => row('CITY', id)!;
export const isNormal = (id: number): boolean => cityRow(id).cityType <= HIGHEST_GRADE;
/** Whoever attacks it first begins its war; for others a legion declares war. */
export const isSmall = ({ id }: City): boolean => cityRow(id).cityType < DECLARED_FROM;

export function cityById(server: GameServer, id: number): City | null {
  const template = row('CITY', id);
  if (!template) return null;
  const all = register(server);
  all[id] ??= {
    id,
    owner: template.cityType === CAPITAL ? NPC_LEGION : 0,
    state: CityState.PEACE,
    until: 0,
    attacker: 0,
    level: template.cityLvMin,
    garrison: template.defNum,
    troops: [],
    called: [],
    givenUp: 0,
    crusades: {},
    freed: null,
  };
  return all[id];
}

export const everyCity = (server: GameServer): City[] =>
  [...table('CITY').keys()].map((id) => cityById(server, Number(id))!);

/** What there is of all that a city can hold, in per cent. */
export const stockOf = ({ id, givenUp, stock = 0 }: City, now: number): number =>
  givenUp ? Math.min(100, stock + Math.floor(Math.max(0, now - givenUp) / cityRow(id).zsReTime)) : 100;

export function takeStock(server: GameServer, city: City, share: number): void {
  const left = stockOf(city, server.now) - share;
  city.stock = left;
  city.givenUp = Math.floor(server.now);
  sendCity(server, city);
}

/** Those that a legion holds; goals of crusades do not count. */
export const citiesOf = (server: GameServer, legion: number): City[] =>
  everyCity(server).filter(({ id, owner }) => owner === legion && isNormal(id));

/** Points that its cities cost a legion, against the most that its level allows. */
export const dominionOf = (server: GameServer, legion: number): number =>
  citiesOf(server, legion).reduce((sum, { id }) => sum + cityRow(id).dominate, 0);

export const isAtWar = ({ state }: City): boolean => state === CityState.FOUGHT_FOR || state === CityState.ENDING;

// Everybody sees the cities; some of it depends on who looks.

/** Until when a legion, or one player of it, may not attack it; 0 when they may. */
function protectedUntil(city: City, now: number, legion: number, player = 0): number {
  const { state, until, turnedAway = {}, feints = {} } = city;
  if (state === CityState.PROTECTED) return until;
  const end = Math.max(turnedAway[legion] ?? 0, feints[player] ?? 0);
  return state === CityState.PEACE && end > now ? end : 0;
}

export const isProtectedFrom = (server: GameServer, city: City, legion: number, player?: number): boolean =>
  protectedUntil(city, server.now, legion, player) > 0;

export function cityRecord(server: GameServer, player: Player, city: City): Init<Messages['ProtoFaction.CityInfo']> {
  const { legion } = membershipOf(player);
  const { freed, army, pause } = city;
  // Against an army of the land everybody may help, and sees that it comes.
  const protection = army ? 0 : protectedUntil(city, server.now, legion, player.uid);
  const npc = army && row('CITYATKNPC', army.id);
  const isWar = city.state >= CityState.DECLARED && city.attacker > 0;
  return {
    cityId: city.id,
    // Of a war that rests everybody sees when it goes on, as of one that is declared.
    cityStatus: protection ? CityState.PROTECTED : pause ? CityState.DECLARED : city.state,
    endTime: protection || (pause?.until ?? city.until),
    factionId: city.owner,
    fire: Number(city.called.includes(legion)),
    armyNum: city.troops.filter((troop) => troopLegion(server, troop) === legion).length,
    warType: isWar ? WarType.LEGION : WarType.NONE,
    atkName: isWar ? String(city.attacker) : '',
    ...(npc && {
      warType: WarType.NPC,
      atkName: npc.name,
      atkIcon: npc.heroId,
      atkNpcId: npc.id,
      atkRemain: army.at > server.now ? army.at : 0,
    }),
    myType: sideOfPlayer(city, player),
    defNum: city.garrison,
    cityLevel: city.level,
    ...(isNormal(city.id) && specialtyOf(city.id, server.now)),
    giveUpTime: city.givenUp,
    resourceNums: multiplyRewards(cityRow(city.id).maxRes, city.givenUp ? (city.stock ?? 0) / 100 : 1),
    crusadeTimeStr: Object.keys(city.crusades).length ? JSON.stringify(city.crusades) : '',
    ...((freed || city.lost !== undefined) && {
      cityReset: {
        lastFactionUid: city.lost ?? 0,
        ...(freed && {
          killFactionUid: freed.legion,
          killPlayerUid: BigInt(freed.player),
          killName: freed.name ?? '',
          icon: freed.head ?? '',
          rewardUids: freed.rewarded.map(BigInt),
        }),
      },
    }),
  };
}

const sideOfPlayer = ({ troops }: City, { uid }: Player): Side =>
  troops.find(({ player }) => player === uid)?.side ?? Side.NONE;

const troopLegion = (server: GameServer, { player }: CityTroop) => {
  const lord = server.playerByUid(player);
  return lord ? membershipOf(lord).legion : 0;
};

/** Everybody hears of it. Those of one legion who fight on the same side, or not at all, see the same. */
export function sendCity(server: GameServer, city: City): void {
  const alike = new Map<string, Connection[]>();
  for (const line of server.everyone) {
    if (!line.player) continue;
    const { player } = line;
    const key = `${membershipOf(player).legion} ${sideOfPlayer(city, player)} ${city.feints?.[player.uid] ?? 0}`;
    const lines = alike.get(key);
    if (lines) lines.push(line);
    else alike.set(key, [line]);
  }
  for (const lines of alike.values())
    server.tell(lines, 'ProtoFaction_FactionUpdateCityInfoReq', { info: cityRecord(server, lines[0].player!, city) });
}

// Ownership and wars

interface EndOfWar {
  attacker: number;
  before: number;
  /** The attackers have won the field; armies of the land go on without taking the city. */
  won: boolean;
  taken: boolean;
  /** Nobody has come to attack, or he has left before he met anybody. */
  isUnfought: boolean;
}

interface CityWatcher {
  /** A war has begun: from now on troops fight. `by`: whose troops began it by their arrival, 0 when it was declared before. */
  began?(server: GameServer, city: City, by: number): void;
  /** It is over; the city's owner is already the new one. Groups that are not called home stay there. */
  ended?(server: GameServer, city: City, war: EndOfWar): void;
  /** Whoever stands there must go home, without a battle. */
  cleared?(server: GameServer, city: City): void;
  /** However a city has changed hands. */
  changedHands?(server: GameServer, city: City, before: number): void;
}
const watchers: CityWatcher[] = [];

export function onCity(watcher: CityWatcher): void {
  watchers.push(watcher);
}

function countFame(server: GameServer, legion: number): void {
  const own = legionByUid(server, legion);
  if (own) own.fame = fameOf(table('FACTION_FAME').values(), citiesOf(server, legion).length);
}

/** Gives a city to a legion, or with 0 to nobody, and leaves everything else there as it is. */
export function changeOwner(server: GameServer, city: City, owner: number): void {
  const before = city.owner;
  city.owner = owner;
  city.givenUp = owner ? 0 : Math.floor(server.now);
  city.stock = 0;
  for (const legion of [before, owner]) countFame(server, legion);
  for (const { changedHands } of watchers) changedHands?.(server, city, before);
  sendCity(server, city);
}

function forgetWar(city: City): void {
  // Lords of the world and reserves come anew to each war.
  city.troops = city.troops.filter(({ group }) => group);
  city.called = [];
  delete city.skills;
  delete city.fought;
  delete city.veterans;
  delete city.calls;
  delete city.pause;
  delete city.open;
}

/** Adds somebody to those for whom something holds for a while, and drops those for whom it is over. */
const noted = ({ now }: GameServer, all: Record<string, number> = {}, uid: number, until: number) => ({
  ...Object.fromEntries(Object.entries(all).filter(([, end]) => end > now)),
  [uid]: until,
});

function noteLoser(server: GameServer, city: City, before: number): void {
  if (city.owner !== before) city.losers = noted(server, city.losers, before, Math.floor(server.now) + DAY);
}

/** Neither who had it before nor one who has lost it lately. */
export const hasNewHolder = ({ now }: GameServer, { owner, losers = {} }: City, before: number): boolean =>
  owner !== before && !(losers[owner] > now);

/** Changes its owner and ends what was going on there; all troops go home. */
export function handOver(server: GameServer, city: City, owner: number): void {
  const before = city.owner;
  for (const { cleared } of watchers) cleared?.(server, city);
  forgetWar(city);
  delete city.turnedAway;
  Object.assign(city, { attacker: 0, state: CityState.PEACE, until: 0 });
  changeOwner(server, city, owner);
  noteLoser(server, city, before);
}

const endOfProtection = ({ now }: GameServer, { id }: City): number =>
  Math.floor(now + Number(splitList(setting(Setting.PROTECTION_BY_GRADE), ':')[cityRow(id).cityType - 1] ?? 0));

export function protect(server: GameServer, city: City): void {
  Object.assign(city, { state: CityState.PROTECTED, until: endOfProtection(server, city), attacker: 0 });
  sendCity(server, city);
}

/** Protects it from those alone who were beaten there, 0 for nobody. */
function turnAway(server: GameServer, city: City, beaten: number): void {
  if (beaten) city.turnedAway = noted(server, city.turnedAway, beaten, endOfProtection(server, city));
  Object.assign(city, { state: CityState.PEACE, until: 0, attacker: 0 });
  sendCity(server, city);
}

/** The war itself begins when the time of the declaration is over. */
export function declareWar(server: GameServer, city: City, attacker: Legion): void {
  const until = Math.floor(server.now + numberSetting(Setting.WAR_NOTICE));
  city.state = CityState.DECLARED;
  city.until = until;
  city.attacker = attacker.uid;
  delete city.army;
  sendCity(server, city);
}

export function beginWar(server: GameServer, city: City, attacker: number, by = 0): void {
  const until = Math.floor(server.now + numberSetting(Setting.WAR_LOST_AFTER));
  city.state = CityState.FOUGHT_FOR;
  city.until = until;
  // Crusades have an hour of their own.
  if (isNormal(city.id)) city.open = Math.floor(server.now + numberSetting(Setting.WAR_OPEN));
  city.attacker = attacker;
  // An army of the land that is still on its way turns back before a legion's war.
  if (attacker) delete city.army;
  for (const { began } of watchers) began?.(server, city, by);
  sendCity(server, city);
}

/**
 * `won`: by the attackers. Whoever has just taken the city is left in peace for a while. Where it stays whose it was, or returns to who
 * has lost it lately, only the beaten are kept away, or friends could fight for it to protect it from everybody else.
 */
export function endWar(server: GameServer, city: City, won: boolean): void {
  const { attacker, owner: before } = city;
  // The attackers' legion may have ended meanwhile.
  const taken = won && !!legionByUid(server, attacker);
  if (taken) changeOwner(server, city, attacker);
  const isUnfought = !won && attacker > 0 && !city.fought;
  // Each member can begin a war for a small city: whoever leaves it without a fight shuts out himself, and not his legion.
  const quitters = Object.entries(city.veterans ?? {})
    .filter(([, own]) => Object.values(own).some(({ defended }) => !defended))
    .map(([uid]) => Number(uid));
  const isFeint = isUnfought && quitters.length > 0 && isSmall(city);
  if (isFeint)
    for (const uid of quitters)
      city.feints = noted(server, city.feints, uid, Math.floor(server.now + numberSetting(Setting.WAR_OPEN)));
  for (const { ended } of watchers) ended?.(server, city, { attacker, before, won, taken, isUnfought });
  forgetWar(city);
  noteLoser(server, city, before);
  if (hasNewHolder(server, city, before) || !attacker) protect(server, city);
  else if (isFeint) turnAway(server, city, 0);
  else turnAway(server, city, city.owner === before ? attacker : before);
}

everySecond((server) => {
  for (const city of Object.values(register(server))) {
    if (!city.until || city.until > server.now) continue;
    if (city.state === CityState.DECLARED) beginWar(server, city, city.attacker);
    else if (!isAtWar(city)) {
      city.state = CityState.PEACE;
      city.until = 0;
      sendCity(server, city);
    }
  }
});
