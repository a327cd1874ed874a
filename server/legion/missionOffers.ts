import { attributesOf, LEVEL } from '../player/attributes';
import type { Player } from '../core/Player';
import { type Row, table } from '../core/tables';

// Chooses the missions that a player is offered for his legion.

const MISSIONS_OFFERED = 4;

export interface Mission {
  id: number;
  /** Uids of the heroes on this mission; '' before it has begun. */
  heroes: string;
  /** When the heroes return, in server seconds; 0 before the mission has begun. */
  finish: number;
  /** Whether the heroes met all demands when the mission began. The player then gets additional rewards. */
  isPerfect?: boolean;
}

/** Quality that neither raises nor lowers the random number of a mission. */
const ORDINARY_QUALITY = 2;
/** A mission for this level has twice the random number of one for level 0. */
const LEVEL_OF_DOUBLE_LUCK = 20;

/**
 * A random number that decides which missions are offered: those with the highest ones. Missions of a high quality are
 * rare, and those for a high level are frequent.
 */
const luckOf = ({ quality, lv }: Row<'FACTION_PERSON_MISSION'>): number =>
  Math.random() ** (quality / ORDINARY_QUALITY) * (1 + lv / LEVEL_OF_DOUBLE_LUCK);

/** Replaces the missions that the player has not begun by new ones for his level. */
export function newOffer(player: Player, missions: Mission[]): Mission[] {
  const begun = missions.filter((mission) => mission.heroes);
  const begunIds = new Set(begun.map(({ id }) => id));
  const candidates = [...table('FACTION_PERSON_MISSION').values()].filter(
    ({ id, lv }) => lv <= attributesOf(player)[LEVEL] && !begunIds.has(id),
  );
  const offered = candidates
    .map((mission) => ({ id: mission.id, luck: luckOf(mission) }))
    .sort((a, b) => b.luck - a.luck)
    .slice(0, MISSIONS_OFFERED);
  return [...begun, ...offered.map(({ id }) => ({ id, heroes: '', finish: 0 }))];
}
