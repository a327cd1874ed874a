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
import type { Condition } from './lines';
import { specialtyOf } from './specialties';
import { numberSetting, row, type Row, setting, table } from '../core/tables';

// Cities, their owners, and the wars for them. `cityBattles.ts` decides the battles.

/**
 * A troop in a city: a player's group, a computer player, a group of an NPC army, or a reserve called by a war skill.
 */
export interface CityTroop {
  /** Uid of the player; 0 for an NPC army. */
  player: number;
  /** Uid of the player's troop group; 0 for computer players, NPC armies and reserves. */
  group: number;
  side: Side;
  power: number;
  /** Full strength of a player's group, without wounds, when it was sent or its strength was last restored. */
  whole?: number;
  /** The troop's number on the battlefield; undefined until it has one. */
  uid?: number;
  /** Remaining strength, kills and fatigue after the troop's fights in this war. */
  worn?: Condition;
  /** Name and leading hero of an NPC army's group. */
  name?: string;
  hero?: number;
}

export interface WarSkills {
  /** How often the legion has used each of its skills. */
  uses: Record<string, number>;
  /** Ids of the skills that each member has used himself, separated by commas, by player uid. */
  own: Record<string, string>;
  /** Attribute bonuses of the skills used so far, such as "atk_500_20": 5 percent and 20 points more attack. */
  props: string[];
  /** "skill:count": the skill that reduces fatigue, and how often it was used. */
  rest: string;
}

/** State of a hero who was called back from a war, in case he returns to it. */
export interface Veteran {
  /** How often the hero's group was revived in this war. */
  revived: number;
  /** Remaining share of the group's strength; 0 if it was defeated. */
  left: number;
  /** The group's victories and fatigue. */
  worn?: Omit<Condition, 'left'>;
  /** The group fought on the defenders' side. */
  defended?: true;
}

export interface City {
  id: number;
  /** Uid of a legion, `NPC_LEGION`, or 0 for no owner. */
  owner: number;
  state: CityState;
  /**
   * When the current `state` ends, in server seconds: the protection, the time between declaration and war, or the war.
   * A war lasts longer while attackers are present.
   */
  until: number;
  /** Set while a truce interrupts the war: when the pause began, and when the war resumes. */
  pause?: { since: number; until: number };
  /**
   * Until this time attackers may leave the war and return. Later, the war ends soon after the last attacker has left.
   */
  open?: number;
  /** Uid of the legion that has declared war or attacks; 0 for none. */
  attacker: number;
  level: number;
  /** Number of the city's own guard groups. */
  garrison: number;
  troops: CityTroop[];
  /** Skills used in this war, by legion uid. */
  skills?: Record<string, WarSkills>;
  /** Groups that each player has defeated and lost in this war, by player uid. Undefined until the first fight. */
  fought?: Record<string, [beaten: number, lost: number]>;
  /** Heroes that were called back from this war, by player uid and hero uid. */
  veterans?: Record<string, Record<string, Veteran>>;
  /** When each legion last called its members to this war in the chat, by legion uid. */
  calls?: Record<string, number>;
  /** Uids of the legions that were called to this city. */
  called: number[];
  /**
   * When the city's stock began to refill, in server seconds; 0 if nothing was taken since the city got its owner.
   * Named after `giveUpTime` in the messages.
   */
  givenUp: number;
  /** The city's stock at the time `givenUp`, in percent. */
  stock?: number;
  /**
   * Uids of the legions that have planned a crusade (an attack at a fixed hour) on this city, by its start in server
   * seconds.
   */
  crusades: Record<string, number>;
  /**
   * The legion and the player that freed the city, in a crusade or from the NPC legion. `rewarded`: players who have
   * claimed their reward.
   */
  freed: { legion: number; player: number; rewarded: number[]; name?: string; head?: string } | null;
  /** Legions whose attack has failed, and until when they may not attack this city again. */
  turnedAway?: Record<string, number>;
  /** Players who have left a war without a fight, and until when they may not attack this city again. */
  feints?: Record<string, number>;
  /** Former owners (0 for none). Until the given time, a former owner who retakes the city gets no protection. */
  losers?: Record<string, number>;
  /** Owner before the city last fell to the NPC legion; 0 for none. */
  lost?: number;
  /** The NPC army that attacks the city. `at`: its arrival. `defenders`: groups that each player has defeated. */
  army?: {
    id: number;
    at: number;
    defenders: Record<string, number>;
    /** When each defender last defeated a group. Of two defenders with equal numbers, the earlier one ranks higher. */
    since?: Record<string, number>;
    /**
     * The army belongs to the counterattack (NPC attacks on many cities every eight weeks); `more` armies still follow
     * it.
     */
    strikesBack?: true;
    more?: number;
  };
}

const citiesOfWorld = ({ world }: GameServer) => world.slice('cities', () => ({ all: {} as Record<string, City> })).all;

export const cityRow = (id: number): Row<'CITY'> => row('CITY', id)!;
export const isNormal = (id: number): boolean => cityRow(id).cityType <= HIGHEST_GRADE;
/** Whether the first attack begins the war at once. Larger cities need a declaration of war first. */
export const isSmall = ({ id }: City): boolean => cityRow(id).cityType < DECLARED_FROM;

/**
 * The state of a city, which callers may change; null if there is no city with this id. Until something happens to a
 * city, no legion owns it. Capitals belong to the NPC legion from the start.
 */
export function cityById(server: GameServer, id: number): City | null {
  const template = row('CITY', id);
  if (!template) return null;
  const cities = citiesOfWorld(server);
  cities[id] ??= {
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
  return cities[id];
}

export const everyCity = (server: GameServer): City[] =>
  [...table('CITY').keys()].map((id) => cityById(server, Number(id))!);

/** Current stock of the city, in percent of its capacity. */
export const stockOf = ({ id, givenUp, stock = 0 }: City, now: number): number =>
  givenUp ? Math.min(100, stock + Math.floor(Math.max(0, now - givenUp) / cityRow(id).zsReTime)) : 100;

/** Takes goods from the city's stock. `percent`: their share of the city's capacity. */
export function takeStock(server: GameServer, city: City, percent: number): void {
  const remaining = stockOf(city, server.now) - percent;
  city.stock = remaining;
  city.givenUp = Math.floor(server.now);
  sendCity(server, city);
}

/** Cities that the legion owns. Cities that are only goals of crusades do not count. */
export const citiesOf = (server: GameServer, legion: number): City[] =>
  everyCity(server).filter(({ id, owner }) => owner === legion && isNormal(id));

/** Sum of the points (`dominate`) of the legion's cities. The legion's level limits this sum. */
export const dominionOf = (server: GameServer, legion: number): number =>
  citiesOf(server, legion).reduce((sum, { id }) => sum + cityRow(id).dominate, 0);

export const isAtWar = ({ state }: City): boolean => state === CityState.FOUGHT_FOR || state === CityState.ENDING;

// Records of cities for the clients. Some fields depend on the player who receives them.

/** The time until which the legion, or this player of it, may not attack the city; 0 if the attack is allowed. */
function protectedUntil(city: City, now: number, legion: number, player = 0): number {
  const { state, until: endOfState, turnedAway = {}, feints = {} } = city;
  const isProtectedFromAll = state === CityState.PROTECTED;
  if (isProtectedFromAll) return endOfState;
  const endOfBan = Math.max(turnedAway[legion] ?? 0, feints[player] ?? 0);
  return state === CityState.PEACE && endOfBan > now ? endOfBan : 0;
}

export const isProtectedFrom = (server: GameServer, city: City, legion: number, player?: number): boolean =>
  protectedUntil(city, server.now, legion, player) > 0;

/** A city as the client of `player` shows it. Protection, calls and troops depend on the player and his legion. */
export function cityRecord(server: GameServer, player: Player, city: City): Init<Messages['ProtoFaction.CityInfo']> {
  const { legion } = membershipOf(player);
  return {
    cityId: city.id,
    ...stateRecord(server, player, city),
    factionId: city.owner,
    fire: Number(city.called.includes(legion)),
    armyNum: city.troops.filter((troop) => troopLegion(server, troop) === legion).length,
    ...attackerRecord(city),
    ...(city.army && npcArmyRecord(server, city.army)),
    myType: sideOfPlayer(city, player),
    defNum: city.garrison,
    cityLevel: city.level,
    ...(isNormal(city.id) && specialtyOf(city.id, server.now)),
    ...stockRecord(city),
    crusadeTimeStr: Object.keys(city.crusades).length ? JSON.stringify(city.crusades) : '',
    ...liberationRecord(city),
  };
}

/** Whether the city is at peace, protected from this player or at war, and until when, as part of the city's record. */
function stateRecord({ now }: GameServer, player: Player, city: City) {
  const { state, until, pause, army } = city;
  // Every player may help against an NPC army, so its arrival is shown instead of the protection.
  const protectionEnd = army ? 0 : protectedUntil(city, now, membershipOf(player).legion, player.uid);
  if (protectionEnd) return { cityStatus: CityState.PROTECTED, endTime: protectionEnd };
  // Clients show a paused war like a declared one, with the time when it resumes.
  if (pause) return { cityStatus: CityState.DECLARED, endTime: pause.until };
  return { cityStatus: state, endTime: until };
}

/** The legion that attacks the city or has declared war on it, as part of the city's record. */
function attackerRecord({ state, attacker }: City) {
  const isLegionWar = state >= CityState.DECLARED && attacker > 0;
  return isLegionWar ? { warType: WarType.LEGION, atkName: String(attacker) } : { warType: WarType.NONE, atkName: '' };
}

/** The city's stock at `giveUpTime`, from which clients compute the present one. Full until something is taken. */
function stockRecord({ id, givenUp, stock }: City) {
  const share = givenUp ? (stock ?? 0) / 100 : 1;
  return { giveUpTime: givenUp, resourceNums: multiplyRewards(cityRow(id).maxRes, share) };
}

/** An NPC army that attacks a city or is on its way there, as part of the city's record. */
function npcArmyRecord({ now }: GameServer, army: NonNullable<City['army']>) {
  const npc = row('CITYATKNPC', army.id);
  return (
    npc && {
      warType: WarType.NPC,
      atkName: npc.name,
      atkIcon: npc.heroId,
      atkNpcId: npc.id,
      // When the army arrives; 0 once it is there.
      atkRemain: army.at > now ? army.at : 0,
    }
  );
}

/** Who lost the city to the NPC legion and who freed it, as part of the city's record. Missing if neither happened. */
function liberationRecord({ freed, lost: formerOwner }: City) {
  if (!freed && formerOwner === undefined) return undefined;
  return {
    cityReset: {
      lastFactionUid: formerOwner ?? 0,
      ...(freed && {
        killFactionUid: freed.legion,
        killPlayerUid: BigInt(freed.player),
        killName: freed.name ?? '',
        icon: freed.head ?? '',
        rewardUids: freed.rewarded.map(BigInt),
      }),
    },
  };
}

const sideOfPlayer = ({ troops }: City, { uid }: Player): Side =>
  troops.find(({ player }) => player === uid)?.side ?? Side.NONE;

const troopLegion = (server: GameServer, { player }: CityTroop) => {
  const owner = server.playerByUid(player);
  return owner ? membershipOf(owner).legion : 0;
};

/** Sends the city to all players. Players for whom the record is the same share one message. */
export function sendCity(server: GameServer, city: City): void {
  const connectionsByView = new Map<string, Connection[]>();
  for (const connection of server.everyone) {
    const { player } = connection;
    if (!player) continue;
    // Everything about a player on which `cityRecord` depends: his legion, his side, and until when he may not attack.
    const view = `${membershipOf(player).legion} ${sideOfPlayer(city, player)} ${city.feints?.[player.uid] ?? 0}`;
    const connections = connectionsByView.get(view) ?? [];
    connections.push(connection);
    connectionsByView.set(view, connections);
  }
  for (const connections of connectionsByView.values())
    server.pushTo(connections, 'ProtoFaction_FactionUpdateCityInfoReq', {
      info: cityRecord(server, connections[0].player!, city),
    });
}

// Changes of a city's owner, and the beginning and end of wars

interface EndOfWar {
  attacker: number;
  previousOwner: number;
  /** The attackers have won the battle. An NPC army wins without taking the city. */
  won: boolean;
  taken: boolean;
  /** No attacker came, or all of them left before the first fight. */
  isUnfought: boolean;
}

interface CityWatcher {
  /**
   * The war has begun: troops fight from now on. `by`: the player whose attack began it; 0 if it began in another way.
   */
  began?(server: GameServer, city: City, by: number): void;
  /** The war is over, and the city already has its new owner. Groups that no watcher sends home stay in the city. */
  ended?(server: GameServer, city: City, war: EndOfWar): void;
  /** Called before the city is given to a new owner without a battle: all groups in it must return home. */
  cleared?(server: GameServer, city: City): void;
  /** The city has a new owner, for any reason. `before`: the former owner. */
  changedHands?(server: GameServer, city: City, before: number): void;
}
const watchers: CityWatcher[] = [];

export function onCity(watcher: CityWatcher): void {
  watchers.push(watcher);
}

/** Value of `City.givenUp` while the stock is full. */
const STOCK_IS_FULL = 0;

/**
 * Changes the owner of a city; with `owner` 0 the city has none. The troops in the city and a running war are not
 * affected.
 */
export function changeOwner(server: GameServer, city: City, owner: number): void {
  const previousOwner = city.owner;
  city.owner = owner;
  // A new owner gets a full stock. Without an owner, the stock is emptied and begins to refill.
  city.givenUp = owner ? STOCK_IS_FULL : Math.floor(server.now);
  // Ignored while the stock is full.
  city.stock = 0;
  // The fame of a legion depends on the number of its cities.
  for (const uid of [previousOwner, owner]) {
    const legion = legionByUid(server, uid);
    if (legion) legion.fame = fameOf(table('FACTION_FAME').values(), citiesOf(server, uid).length);
  }
  for (const { changedHands } of watchers) changedHands?.(server, city, previousOwner);
  sendCity(server, city);
}

/** Returns `all` with an entry for `uid` that is valid until `until`, and without the entries that have expired. */
const withEntry = ({ now }: GameServer, all: Record<string, number> = {}, uid: number, until: number) => ({
  ...Object.fromEntries(Object.entries(all).filter(([, end]) => end > now)),
  [uid]: until,
});

function rememberFormerOwner(server: GameServer, city: City, previousOwner: number): void {
  if (city.owner !== previousOwner)
    city.losers = withEntry(server, city.losers, previousOwner, Math.floor(server.now) + DAY);
}

/** Whether the city's owner is no longer `before`, and the new owner has not lost this city within the last day. */
export const hasNewHolder = ({ now }: GameServer, { owner, losers = {} }: City, previousOwner: number): boolean =>
  owner !== previousOwner && !(losers[owner] > now);

/** Changes the owner of a city, ends its war and sends all troops home. */
export function handOver(server: GameServer, city: City, owner: number): void {
  const previousOwner = city.owner;
  for (const { cleared } of watchers) cleared?.(server, city);
  forgetWar(city);
  delete city.turnedAway;
  Object.assign(city, { attacker: 0, state: CityState.PEACE, until: 0 });
  changeOwner(server, city, owner);
  rememberFormerOwner(server, city, previousOwner);
}

/** Declares war. The war itself begins after the seconds in `Setting.WAR_NOTICE`. */
export function declareWar(server: GameServer, city: City, attacker: Legion): void {
  const until = Math.floor(server.now + numberSetting(Setting.WAR_NOTICE));
  city.state = CityState.DECLARED;
  city.until = until;
  city.attacker = attacker.uid;
  delete city.army;
  sendCity(server, city);
}

/**
 * Begins a war for a city at once. `attacker`: uid of the legion that attacks, 0 for an NPC army. `by`: the player whose
 * attack begins the war; 0 if it begins in another way.
 */
export function beginWar(server: GameServer, city: City, attacker: number, by = 0): void {
  city.state = CityState.FOUGHT_FOR;
  // The war ends at this time if no attackers are left.
  city.until = Math.floor(server.now + numberSetting(Setting.WAR_LOST_AFTER));
  const isCrusade = !isNormal(city.id);
  // Attackers may return until this time. A crusade has a fixed end instead.
  if (!isCrusade) city.open = Math.floor(server.now + numberSetting(Setting.WAR_OPEN));
  city.attacker = attacker;
  // A legion's war replaces an NPC army that has not arrived yet.
  if (attacker) delete city.army;
  for (const { began } of watchers) began?.(server, city, by);
  sendCity(server, city);
}

/** Ends a war, after which the city is protected for a while. `won`: the attackers have won. */
export function endWar(server: GameServer, city: City, won: boolean): void {
  const { attacker, owner: previousOwner } = city;
  // The attacking legion may have been disbanded during the war.
  const taken = won && !!legionByUid(server, attacker);
  if (taken) changeOwner(server, city, attacker);

  const isUnfought = !won && attacker > 0 && !city.fought;
  // Any member can begin a war for a small city. If he leaves it without a fight, only he is kept away from the city for a
  // while, not his legion.
  const playersToBlock = isUnfought && isSmall(city) ? attackersWhoLeft(city) : [];
  const endOfBlock = Math.floor(server.now + numberSetting(Setting.WAR_OPEN));
  for (const uid of playersToBlock) city.feints = withEntry(server, city.feints, uid, endOfBlock);
  const isLegionSpared = playersToBlock.length > 0;

  // The watchers send the result and pay prizes. For that, they need what `forgetWar` deletes.
  for (const { ended } of watchers) ended?.(server, city, { attacker, previousOwner, won, taken, isUnfought });
  forgetWar(city);
  rememberFormerOwner(server, city, previousOwner);
  protectAfterWar(server, city, { attacker, previousOwner, isLegionSpared });
}

/** Players who have called groups back from their attack on the city. */
const attackersWhoLeft = ({ veterans = {} }: City): number[] =>
  Object.entries(veterans)
    .filter(([, heroes]) => Object.values(heroes).some(({ defended }) => !defended))
    .map(([uid]) => Number(uid));

/** Deletes everything about a war that is over, except its result. */
function forgetWar(city: City): void {
  // Players' groups may stay in the city. Troops without a `group` came for this war only.
  city.troops = city.troops.filter(({ group }) => group);
  // The calls to the war, and what legions and players did in it.
  city.called = [];
  delete city.calls;
  delete city.skills;
  delete city.fought;
  delete city.veterans;
  // The war's deadlines.
  delete city.pause;
  delete city.open;
}

/**
 * Protects a city after a war. A new owner is protected from all legions. An owner who has kept the city is protected
 * only from the defeated legion; otherwise he could let friends attack to be protected from his enemies.
 * `isLegionSpared`: the defeated legion may attack again at once.
 */
function protectAfterWar(
  server: GameServer,
  city: City,
  { attacker, previousOwner, isLegionSpared }: { attacker: number; previousOwner: number; isLegionSpared: boolean },
): void {
  const wasNpcAttack = !attacker;
  if (wasNpcAttack || hasNewHolder(server, city, previousOwner)) {
    protect(server, city);
    return;
  }
  // A legion that retakes its city within a day does not count as a new owner. Then the previous owner was defeated.
  const isRetaken = city.owner !== previousOwner;
  const defeatedLegion = isRetaken ? previousOwner : attacker;
  if (defeatedLegion && !isLegionSpared)
    city.turnedAway = withEntry(server, city.turnedAway, defeatedLegion, endOfProtection(server, city));
  Object.assign(city, { state: CityState.PEACE, until: 0, attacker: 0 });
  sendCity(server, city);
}

/** When a protection that begins now ends, in server seconds. Its duration depends on the city's grade. */
const endOfProtection = ({ now }: GameServer, { id }: City): number => {
  const secondsByGrade = splitList(setting(Setting.PROTECTION_BY_GRADE), ':').map(Number);
  return Math.floor(now + (secondsByGrade[cityRow(id).cityType - 1] ?? 0));
};

/** Protects a city from attacks of all legions for a while. */
export function protect(server: GameServer, city: City): void {
  Object.assign(city, { state: CityState.PROTECTED, until: endOfProtection(server, city), attacker: 0 });
  sendCity(server, city);
}

/** Begins declared wars and ends protections when their time has come. `cityBattles.ts` ends the wars. */
everySecond((server) => {
  for (const city of Object.values(citiesOfWorld(server))) {
    const isStateOver = city.until > 0 && city.until <= server.now;
    if (!isStateOver) continue;
    if (city.state === CityState.DECLARED) beginWar(server, city, city.attacker);
    else if (!isAtWar(city)) {
      city.state = CityState.PEACE;
      city.until = 0;
      sendCity(server, city);
    }
  }
});
