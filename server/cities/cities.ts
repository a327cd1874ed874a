import { CAPITAL, CityState, DECLARED_FROM, HIGHEST_GRADE, NPC_LEGION, Side } from '../../src/worldmap/cityRules';
import type { GameServer } from '../core/GameServer';
import type { Condition } from './Fighter';
import { existingRow, row, type Row, table } from '../core/tables';

// The state of all cities: their owners, their stocks, and the troops in them.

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

export const citiesOfWorld = ({ world }: GameServer) =>
  world.slice('cities', () => ({ all: {} as Record<string, City> })).all;

export const cityRow = (id: number): Row<'CITY'> => existingRow('CITY', id);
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

/** Cities that the legion owns. Cities that are only goals of crusades do not count. */
export const citiesOf = (server: GameServer, legion: number): City[] =>
  everyCity(server).filter(({ id, owner }) => owner === legion && isNormal(id));

/** Sum of the points (`dominate`) of the legion's cities. The legion's level limits this sum. */
export const dominionOf = (server: GameServer, legion: number): number =>
  citiesOf(server, legion).reduce((sum, { id }) => sum + cityRow(id).dominate, 0);

export const isAtWar = ({ state }: City): boolean => state === CityState.FOUGHT_FOR || state === CityState.ENDING;
