import { followingStage } from '../../src/pve/west/westRules';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import type { Player } from '../core/Player';
import { row } from '../core/tables';

// A player's progress in the western campaign: his best stars, his run of today, and the guards of the chapters.

/** State that starts again every day and after every reset. */
export interface Run {
  /** Stars won, by the id of the stage. */
  stars: Record<string, number>;
  /** Stars spent on buffs. */
  spent: number;
  /** Option chosen at each stage that offers buffs, 0 for none. */
  choices: Record<string, number>;
  sweeps: number;
}

export interface West {
  /** Most stars ever won, by stage. */
  best: Record<string, number>;
  /** Numbers of stars whose reward the player has claimed. */
  claimed: number[];
  /** Hero uids by the chapter that they guard. */
  guards: Record<string, number[]>;
  day: number;
  resets: number;
  run: Run;
}

export const newRun = (): Run => ({ stars: {}, spent: 0, choices: {}, sweeps: 0 });

export const westernCampaignOf = (player: Player): West =>
  player.slice('west', () => ({ best: {}, claimed: [], guards: {}, day: 0, resets: 0, run: newRun() }));

/** The player's campaign. His run starts again on each new day. */
export function westToday({ player, now }: Context): West {
  const west = westernCampaignOf(player);
  const today = gameDay(now);
  if (west.day < today) Object.assign(west, { day: today, resets: 0, run: newRun() });
  return west;
}

export const stageExists = (stage: number) => !!row('FB_WEST', stage);
export const bonusOf = (buff: number) => row('HBUFF', buff)?.prop;
/** The last stage that was won. JavaScript sorts keys that are integers, so the highest stage is last. */
export const lastStage = (stages: object) => Number(Object.keys(stages).pop() ?? 0);
/** The stage after the last one that was won. After the last stage of the table: an id that does not exist. */
export const stageAfter = (stages: object) => followingStage(lastStage(stages), stageExists, true);
export const sumOfStars = (stars: Record<string, number>) =>
  Object.values(stars).reduce((sum, ofStage) => sum + ofStage, 0);
export const recordsById = (values: Record<string, number>) =>
  Object.entries(values).map(([id, value]) => ({ id: Number(id), str: String(value) }));
/** Writes the guards of all chapters as "chapter:uid:uid,…". */
export const guardsText = ({ guards }: West) =>
  Object.entries(guards)
    .map(([chapter, uids]) => [chapter, ...uids].join(':'))
    .join(',');

/**
 * The player's records, his run and his guards, for the client. The fields `h…` are the best stars of all runs, the
 * fields `n…` those of the present run.
 */
export function campaignInfo(context: Context) {
  const west = westToday(context);
  const { best, claimed, resets, run } = west;
  return {
    hfloor: recordsById(best),
    nfloor: recordsById(run.stars),
    hstar: sumOfStars(best),
    nstar: sumOfStars(run.stars),
    // Stars that the player has spent on buffs.
    ustar: run.spent,
    buff: recordsById(run.choices),
    teams: guardsText(west),
    btimes: run.sweeps,
    ftimes: resets,
    // Numbers of stars whose reward he has claimed.
    stars: claimed.join(','),
  };
}
