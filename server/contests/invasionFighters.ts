import { prizesFor } from '../../src/events/demons/demonRules';
import { gameDay } from '../core/daily';
import { ofPeriod } from '../core/records';
import { table } from '../core/tables';
import { worldLevel } from '../lords/worldLevel';
import { armyRow } from './invasion';

// What a player has done against the demon army of today, and the prizes for it.

interface Fighter {
  day: number;
  /** World level of the army that the player has fought. */
  level: number;
  /** Largest damage in one of today's battles. */
  best: number;
  /** Ids of the prizes that the player has claimed. */
  taken: number[];
  /** When the player may fight again, in server seconds. */
  nextAt: number;
}

/** The player's best damage, claimed prizes and next battle time of today. He gets unclaimed prizes by mail. */
export const fighterOf = ofPeriod<Fighter>(
  'demonArmy',
  'day',
  ({ now }) => gameDay(now),
  () => ({ level: 1, best: 0, taken: [], nextAt: 0 }),
  ({ server }, last) => {
    if (!last.best) return {};
    // Worlds saved by older versions have no `level`.
    const { day, level = worldLevel(server) } = last;
    return { [armyRow({ day, level }).name]: unclaimedPrizes(last, level).map(({ reward }) => reward) };
  },
);

export const unclaimedPrizes = ({ best, taken }: Fighter, level: number) =>
  prizesAt(level).filter(({ id, damage }) => damage <= best && !taken.includes(id));

export const prizesAt = (level: number) => prizesFor([...table('DRAGON_ATK_RAWARD').values()], level);
