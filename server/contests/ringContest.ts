import { FULL_HEALTH } from '../../src/pve/expedition/expeditionRules';
import { ArenaStatus, BERTHS } from '../../src/pvp/limitArena/limitArenaRules';
import { type Run, runningActivities } from '../activities/schedule';
import type { GameServer } from '../core/GameServer';
import { type Victories } from './victories';

// The state of the contest for the three rings. A ring is a place on a map that one team holds (`Holder`), while others
// are on their way to it (`Walker`). `limitArena` runs the contest.

/** The rings (places for which teams fight) by their names. Messages call a ring `target`. */
export const RINGS: readonly string[] = BERTHS;

/** The team that holds a ring, with its victories there. */
export interface Holder {
  uid: number;
  /** Number of the player's team, from 1 on. */
  team: number;
  heroes: string;
  since: number;
  wins: number;
  /** Victories over attackers who were too weak to tire the holder. */
  easyWins?: number;
  /** Victories over weaker players. Above `MAX_OVER_WEAKER_PER_RING` they bring no points. */
  overWeaker?: number;
  /** Health that earlier battles have left, by hero uid, in ten-thousandths. */
  health: Record<string, number>;
}

/** A team on its way to the ring `target`. */
export interface Walker {
  uid: number;
  team: number;
  heroes: string;
  target: string;
  from: string;
  end: number;
}

export interface Contest {
  start: number;
  status: number;
  plan: number;
  points: Record<string, number>;
  /** When each player got his last points, in server seconds. */
  since?: Record<string, number>;
  victories?: Victories;
  /** Victories over weaker players in this contest, by uid. Those beyond the limit for one ring are left out. */
  overWeaker?: Record<string, number>;
  /** Holders of the rings, by ring. */
  berths: Record<string, Holder | undefined>;
  /** Battle log of each ring, newest entry last. */
  logs: Record<string, string[]>;
  walkers: Walker[];
  /** When holders last got points, and when a computer player last set out, in server seconds. */
  countedAt: number;
  lordAt: number;
}

export const contestOf = ({ world }: GameServer) =>
  world.slice<Contest>('limitArena', () => ({
    start: 0,
    status: ArenaStatus.CLOSED,
    plan: 0,
    points: {},
    berths: {},
    logs: {},
    walkers: [],
    countedAt: 0,
    lordAt: 0,
  }));

const ACTIVITY_ID = 141;

export const contestRunOf = (server: GameServer): Run | undefined =>
  runningActivities({ server, now: server.now }).find(({ define }) => define.id === ACTIVITY_ID);

/** Health of a holder's hero in ten-thousandths. */
export const healthOf = ({ health }: Holder, heroUid: number | string) => health[heroUid] ?? FULL_HEALTH;
