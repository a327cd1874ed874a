import type { GameServer } from './GameServer';
import type { Player } from './Player';

/** Some time in which this server meets three others; from and to in server seconds. */
export interface Season {
  issue: number;
  start: number;
  end: number;
}

interface Rival {
  /** "flag:sign:colour" */
  flag: string;
  /** Beside this server's strength. */
  strength: number;
}

const CROSS_SERVER = 1;
/** This server comes first; the others are only talked of. */
export const RIVALS: Record<number, Rival> = {
  1: { flag: '1:1:#b8422e', strength: 1 },
  2: { flag: '2:2:#4677b0', strength: 1.2 },
  3: { flag: '3:3:#4f9f7c', strength: 0.9 },
  4: { flag: '4:4:#c98f3a', strength: 0.7 },
};

/** The season whose result a player has looked at last. */
export const seenResult = (player: Player) => player.slice('season', () => ({ seen: 0 }));

export const runs = ({ season, now }: GameServer): boolean => !!season && now >= season.start && now < season.end;

/** What a login tells of the season that runs, or of the result of the one that is over. */
export function seasonAtLogin({ season, now }: GameServer, player: Player) {
  if (!season || now < season.start) return {};
  if (now >= season.end) return { crossShowState: seenResult(player).seen < season.issue };
  return {
    scope: CROSS_SERVER,
    fourwartime: season.start,
    fourwarInfo: Object.fromEntries(Object.entries(RIVALS).map(([id, { flag }]) => [id, `${season.issue}||${flag}`])),
  };
}
