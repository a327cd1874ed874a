import { Setting } from '../../src/core/settings';
import type { Point } from '../../src/fieldmap/grid';
import type { Victories } from '../contests/victories';
import type { GameServer } from '../core/GameServer';
import { Contest, FINAL } from '../core/season';
import { setting } from '../core/tables';
import { KING_WAR, SECOND_WAR } from './land';

export const SCORES = ['holyGrailScore', 'battleScore', 'collectScore', 'hunterScore'] as const;
export type Kind = (typeof SCORES)[number];

export interface Score extends Record<Kind, number> {
  uid: number;
  name: string;
  icon: number;
  legion: number;
  boxes: number;
  /** When it last grew. */
  time: number;
  awarded: number[];
}

export interface Thing {
  id: number;
  /** When it appears, in server seconds. */
  from: number;
}

export interface Round {
  scores: Score[];
  /** When its map opened, and who met there. */
  start?: number;
  contest?: Contest;
  stage?: number;
  /** The best legion first. */
  ranks: number[];
  /** The same by group, where there was more than one. */
  groups?: number[][];
}

/** What happens on one of its maps. */
export interface War {
  contest?: Contest;
  /** Legions fight on two evenings; everybody else decides in one. */
  stage?: number;
  /** When its map opens; 0 before the first one. */
  start: number;
  sides: { area: number; legion: number }[];
  scores: Record<string, Score>;
  victories?: Victories;
  teams: Record<string, { name: string; key: string; created: number; figures: string }[]>;
  things: Record<string, Thing>;
  /** So many have appeared. */
  chests: number;
  /** What each side has seen: rows of cells of cloud. */
  fog: Record<string, Record<string, number[]>>;
  /** Known on the first map only. */
  rounds: Round[];
  /** Where marches were beaten. */
  fallen: Point[];
  notices: { noticeId: number; textParams: string[]; noticeTime: number }[];
}

export const none = (): War => ({
  start: 0,
  sides: [],
  scores: {},
  victories: {},
  teams: {},
  things: {},
  chests: 0,
  fog: {},
  rounds: [],
  fallen: [],
  notices: [],
});
const sliceOf = (map: number) => (map === SECOND_WAR ? 'secondWar' : 'kingWar');
/** To look at it; `changeWar` is for whoever changes it. */
export const warOf = (server: GameServer, map = KING_WAR): Readonly<War> =>
  server.world.look(sliceOf(map), none) as War;
export const changeWar = (server: GameServer, map = KING_WAR): War => server.world.slice(sliceOf(map), none);

/** When preparation, fight and closing end. */
export function phases({ start }: Pick<War, 'start'>): [fight: number, closing: number, end: number] {
  const [preparation, fight, closing] = setting(Setting.KING_WAR_PHASES).split(',').map(Number);
  return [start + preparation, start + preparation + fight, start + preparation + fight + closing];
}

export const contestOf = (server: GameServer): Contest => warOf(server).contest ?? Contest.LEGIONS;

const OF_FOUR = 3;
/** The number by which clients know a map. */
export const mapIndex = (server: GameServer, map: number): number =>
  contestOf(server) === Contest.FOUR_SERVERS ? OF_FOUR : map;

/** The throne is won in wars of legions alone, on their second evening. */
export const wonTheThrone = ({ contest = Contest.LEGIONS, stage = FINAL }: Round): boolean =>
  contest === Contest.LEGIONS && stage === FINAL;

export const lastOfLegions = (server: GameServer): Round | undefined => warOf(server).rounds.findLast(wonTheThrone);
