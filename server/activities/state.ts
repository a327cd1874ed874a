import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { Context } from '../core/Context';
import type { Purchase } from '../shop/payments';
import type { Player } from '../core/Player';
import type { Row } from '../core/tables';
import { CLAIMABLE, OPEN, rewardStatus, TAKEN } from '../tasks/rewardStatus';
import { ofRun, type RunRecords } from './runRecords';
import { isRunning, type Run, runOf } from './schedule';

// What all activities have in common. An activity takes place in runs, such as every four weeks for three days (see
// `schedule`). `onActivity` defines the rules of each kind of activity: what it shows, and what players can claim and
// buy. `runProgressOf` returns what a player has done in one run.
//
// `activityChanges` sends the state to clients, and `activityMessages` has the messages for all players.

export { CLAIMABLE, OPEN, rewardStatus, TAKEN };

/** A player's progress in one run of an activity: what he has done, claimed and bought. */
export interface RunProgress {
  start: number;
  /** How often the player has claimed or bought each row. */
  taken: Record<string, number>;
  counters: Record<string, number>;
  /** Ids of claimed rewards or won prizes, newest last. */
  records: number[];
  /** Rewards that the player has chosen from the boxes of packs, by row. */
  chosen?: Record<string, string>;
}

/** State of an activity as the player's client shows it. */
export interface Shown {
  rows?: Record<string, Partial<Messages['ProtoActivity.ActivityProcInfo']>>;
  counters?: Record<string, number>;
  /** Values for the placeholders in the activity's texts. */
  fillings?: string[];
  /** Values that are not numbers, or are too large for a counter. */
  texts?: Record<string, string>;
}

/** A reward that the player has just received for a row of the activity. The client shows it. */
export interface Granted {
  row: number;
  reward: string;
}

/** Seconds after the end of an activity in which a game can still be finished. */
const SECONDS_TO_FINISH_GAME = 300;

/** The rules of one kind of activity. */
export interface Kind {
  /** A player who is in a game when the activity ends may finish it and claim what he wins. */
  isGame?: boolean;
  /** Whether the activity is for this player. Other players do not receive it. */
  isFor?(context: Context, run: Run): boolean;
  /** Rows whose rewards the player already got in an earlier run. This run does not pay them again. */
  takenBefore?(player: Player, run: Run): RunProgress['taken'];
  show(context: Context, run: Run, progress: RunProgress): Shown;
  /** Claims the reward or buys the offer of a row, and returns what the player receives. May refuse. */
  claim?(context: Context, run: Run, progress: RunProgress, awardId: number): Granted;
  /** Results that do not belong to the player alone, such as those of his legion. */
  result?(context: Context, run: Run): Init<Messages['ProtoActivity.ActivityResultInfo']>;
  /** Products that only this activity sells. Orders for them need not name the activity. */
  products?: number[];
  /**
   * Sells a product for money. Refuses, or returns the purchase. `wanted` holds the parts of the order's `ext` after
   * the activity's id, such as the row.
   */
  sell?(context: Context, run: Run, progress: RunProgress, product: Row<'RECHARGE'>, wanted: string[]): Purchase;
  /** Rewards that the player could still get when the activity ended, besides rows that he can claim. */
  owed?(context: Context, run: Run, progress: RunProgress): string[];
}

const kinds = new Map<number, Kind>();

/** Defines the rules of the activities that a page or window shows. */
export function onActivity(panel: number, kind: Kind): void {
  kinds.set(panel, kind);
}

export function kindOf(run: Run): Kind | undefined {
  return kinds.get(run.define.panelid);
}

/** The run of a game that is running, or has ended so recently that players may still be playing. */
export function gameOf({ server, now }: Pick<Context, 'server' | 'now'>, plan: Row<'ACTIVITY_PLAN'>): Run | null {
  const earlier = now - SECONDS_TO_FINISH_GAME;
  const run = runOf({ server, now: earlier }, plan);
  return run && kindOf(run)?.isGame && isRunning(run, earlier) ? run : null;
}

/** A player's progress in all runs. Earlier runs are kept until their unclaimed rewards have been mailed. */
export const progressOfAllRuns = (player: Player) => player.slice<RunRecords<RunProgress>>('activities', () => ({}));

export const runProgressOf = (player: Player, run: Run): RunProgress =>
  ofRun(progressOfAllRuns(player), run, () => ({
    start: run.start,
    taken: { ...kindOf(run)?.takenBefore?.(player, run) },
    counters: {},
    records: [],
  }));

/** Replaces {s1}, {s2} … in a text by values. */
export function fillText(text: string, ...values: (string | number)[]): string {
  return text.replace(/\{s(\d)\}/g, (_mark, place) => String(values[Number(place) - 1] ?? ''));
}
