import { tryStep } from './atOnce';
import type { Context } from './Context';
import { onLogin } from './handlers';
import { eachDay, renewWhenChanged } from './renewals';

/** Reward texts that a player has not received yet, by the name of their source. */
export type Owed = Record<string, string[]>;

/**
 * For `ofPeriod`, in place of `unclaimedRewards`: the rewards of the record expire without a mail. Use it only for
 * rewards that players have not paid for.
 */
export const nothingOwed = (): Owed => ({});

/** A player, his server and the time: a `Context`, or the same fields for a player who sends no request. */
export type PlayerNow = Pick<Context, 'server' | 'player' | 'now'>;

const OWED = 'owed';
/** Unclaimed rewards that the player is going to receive by mail. */
export const owedTo = ({ player }: Pick<Context, 'player'>): Owed => player.slice<Owed>(OWED, () => ({}));
export const isOwed = ({ player }: Pick<Context, 'player'>): boolean =>
  player.has(OWED) && Object.keys(player.look<Owed>(OWED, () => ({}))).length > 0;

const renewals = new Map<(someone: PlayerNow) => unknown, string>();

/**
 * Whether a period has begun since the last one. Something that happened in an earlier period may be counted shortly
 * after its end, which must not bring that period back.
 */
const isNewPeriod = (period: number, lastPeriod: number | undefined): boolean =>
  lastPeriod === undefined || lastPeriod < period;

/**
 * Stores what a player has done in a day, a week or an event, in the slice `name` (a part of his saved data). Returns
 * the function that reads his record, such as the chests that he has won today: `{ day: 20000, won: 3 }`.
 *
 * `periodField` is the field with the number of the period, here `day`. When the next period begins, `resetFields`
 * returns the fields to reset, and all others keep their values. Before that, `unclaimedRewards` returns what the
 * player could still claim: he gets it by mail.
 */
export function ofPeriod<T extends object>({
  name,
  periodField,
  currentPeriod,
  resetFields,
  unclaimedRewards,
}: {
  name: string;
  periodField: keyof T & string;
  currentPeriod(someone: PlayerNow): number;
  resetFields(someone: PlayerNow, last: Partial<T>): Partial<T>;
  unclaimedRewards(someone: PlayerNow, last: T): Owed;
}): (someone: PlayerNow) => T {
  const currentRecord = (someone: PlayerNow): T => {
    const record = someone.player.slice<Partial<T>>(name, () => ({}));
    const { [periodField]: lastPeriod } = record as Record<string, number | undefined>;
    const period = currentPeriod(someone);
    if (!isNewPeriod(period, lastPeriod)) return record as T;
    const isFirst = lastPeriod === undefined;
    const isComputerPlayer = !someone.player.record.account;
    const getsMail = !isFirst && !isComputerPlayer;
    if (getsMail) addOwed(someone, unclaimedRewards(someone, record as T));
    return Object.assign(record, resetFields(someone, record), { [periodField]: period }) as T;
  };
  // `renewWith` resets the record even if the player does not look at it, so that he gets his mail.
  renewWith(name, currentRecord);
  return currentRecord;
}

/**
 * Registers a record that is not reset by `ofPeriod` but by `look`. `look` runs at each login and each new day if the
 * player has the slice `name`, so that unclaimed rewards can be sent to him by mail.
 */
export function renewWith(name: string, look: (someone: PlayerNow) => unknown): void {
  renewals.set(look, name);
}

/** Adds rewards that the player is going to receive by mail. */
export function addOwed(someone: Pick<PlayerNow, 'player'>, rewards: Owed): void {
  for (const [source, texts] of Object.entries(rewards))
    if (texts.length) (owedTo(someone)[source] ??= []).push(...texts);
}

/** Resets all records, including those whose windows the player never opens. */
function renewAll(context: Context): void {
  for (const [renew, name] of renewals)
    if (context.player.has(name)) tryStep(context.server, () => void renew(context));
}

onLogin(renewAll);
renewWhenChanged(renewAll, eachDay);
