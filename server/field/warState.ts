import { Setting } from '../../src/core/settings';
import type { Point } from '../../src/fieldmap/grid';
import type { Victories } from '../contests/victories';
import type { GameServer } from '../core/GameServer';
import { Contest, FINAL_STAGE } from '../core/warCalendar';
import { setting } from '../core/tables';
import type { DeepReadonly } from '../core/Slices';
import { KING_WAR, SECOND_WAR } from './land';

// The state of the king war on each of its maps: its rounds, the points of the players, and what lies on the map

export const SCORES = ['holyGrailScore', 'battleScore', 'collectScore', 'hunterScore'] as const;
export type ScoreKind = (typeof SCORES)[number];

/** Points and claimed rewards of a player in one war. */
export interface Score extends Record<ScoreKind, number> {
  uid: number;
  name: string;
  icon: number;
  /** The legion's uid or the server's id for which the player fights. */
  legion: number;
  /** Number of chests that the player has opened. */
  boxes: number;
  /** When the score last changed, in server seconds. */
  time: number;
  /** Ids of the rewards that the player has claimed. */
  awarded: number[];
}

/** A monster, a chest, the grail or a beacon on a war map. */
export interface Thing {
  /** Row in `HLMAPFACTIONKINGELEMENT`. */
  id: number;
  /** When the thing appears, in server seconds. */
  from: number;
}

/** The result of one evening of a war. */
export interface Round {
  scores: Score[];
  /** When the maps opened, in server seconds. */
  start?: number;
  contest?: Contest;
  stage?: number;
  /** Uids of the legions, or ids of the servers, the best first. */
  ranks: number[];
  /** `ranks` of each group, if there was more than one group. */
  groups?: number[][];
}

/** The king war on one of its maps. */
export interface War {
  contest?: Contest;
  /**
   * Evening of the war: legions fight on evenings 1 and 2. Wars between servers have only one evening, with the number
   * 2.
   */
  stage?: number;
  /** When the map opens, in server seconds; 0 before the first war. */
  start: number;
  sides: { area: number; legion: number }[];
  scores: Record<string, Score>;
  victories?: Victories;
  teams: Record<string, { name: string; key: string; created: number; figures: string }[]>;
  things: Record<string, Thing>;
  /** Number of chests that have appeared. */
  chests: number;
  /** Cells without fog, by side and row. */
  fog: Record<string, Record<string, number[]>>;
  /** Past wars on all maps; stored in the state of the first map only. */
  rounds: Round[];
  /** Cells where marches were beaten. */
  fallen: Point[];
  notices: { noticeId: number; textParams: string[]; noticeTime: number }[];
}

export const newWar = (): War => ({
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
/** The state of the war, for reading. Use `changeWar` to change it. */
export const warOf = (server: GameServer, map = KING_WAR): DeepReadonly<War> => server.world.look(sliceOf(map), newWar);
export const changeWar = (server: GameServer, map = KING_WAR): War => server.world.slice(sliceOf(map), newWar);

/** When the fighting begins, when it ends, and when the map closes, in server seconds. */
export function phases({ start }: Pick<War, 'start'>): { fightBegins: number; fightEnds: number; mapCloses: number } {
  const [preparation, fight, result] = setting(Setting.KING_WAR_PHASES).split(',').map(Number);
  const fightBegins = start + preparation;
  return { fightBegins, fightEnds: fightBegins + fight, mapCloses: fightBegins + fight + result };
}

/** Whether the war maps are open. */
export const isWarOn = (server: GameServer): boolean => {
  const war = warOf(server);
  return war.start > 0 && server.now >= war.start && server.now < phases(war).mapCloses;
};

export const contestOf = (server: GameServer): Contest => warOf(server).contest ?? Contest.LEGIONS;

const MAP_OF_FOUR_SERVERS = 3;
/** Number by which clients know a map. In a war of four servers it is always `MAP_OF_FOUR_SERVERS`. */
export const mapIndex = (server: GameServer, map: number): number =>
  contestOf(server) === Contest.FOUR_SERVERS ? MAP_OF_FOUR_SERVERS : map;

/** Whether a round has decided who wins the throne: only the second evening of a war of legions does. */
export const decidedThrone = ({ contest = Contest.LEGIONS, stage = FINAL_STAGE }: DeepReadonly<Round>): boolean =>
  contest === Contest.LEGIONS && stage === FINAL_STAGE;

export const lastThroneRound = (server: GameServer): DeepReadonly<Round> | undefined =>
  warOf(server).rounds.findLast(decidedThrone);
