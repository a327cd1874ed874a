import { tryStep } from './atOnce';
import type { Context } from './Context';
import { onLogin } from './handlers';
import { eachDay, renewWhenChanged } from './renewals';

/** What a player had still to get, by what it is from. */
export type Owed = Record<string, string[]>;

/** For records that may lapse, since nothing in them was paid for and everybody knows it. */
export const nothingOwed = (): Owed => ({});

/** A player, also one who asks for nothing himself. */
export type Someone = Pick<Context, 'server' | 'player' | 'now'>;

const OWED = 'owed';
/** It waits here until a letter brings it. */
export const owedTo = ({ player }: Pick<Context, 'player'>): Owed => player.slice<Owed>(OWED, () => ({}));
export const isOwed = ({ player }: Pick<Context, 'player'>): boolean =>
  player.has(OWED) && Object.keys(player.look<Owed>(OWED, () => ({}))).length > 0;

const renewals = new Map<(someone: Someone) => unknown, string>();

/**
 * What a player has done in a day, a week or an event, in a slice whose field `by` tells which one. With the next one `fresh` begins
 * anew; fields that it does not name stay. Before that `owed` says what the last one still holds for him: that comes to him by mail.
 */
export function ofPeriod<T extends object>(
  name: string,
  by: keyof T & string,
  period: (someone: Someone) => number,
  fresh: (someone: Someone, last: Partial<T>) => Partial<T>,
  owed: (someone: Someone, last: T) => Owed,
): (someone: Someone) => T {
  const current = (someone: Someone): T => {
    const own = someone.player.slice<Partial<T>>(name, () => ({}));
    const last = own[by] as number | undefined;
    const now = period(someone);
    // Something may be booked a moment late: it does not bring the last period back.
    if (last === undefined || last < now) {
      // Nobody plays the world's own lords.
      if (last !== undefined && someone.player.record.account) addOwed(someone, owed(someone, own as T));
      Object.assign(own, fresh(someone, own), { [by]: now });
    }
    return own as T;
  };
  renewWith(name, current);
  return current;
}

/** For records that begin anew in another way: `look` is called for everybody who has that slice, in time for a letter. */
export function renewWith(name: string, look: (someone: Someone) => unknown): void {
  renewals.set(look, name);
}

export function addOwed(someone: Pick<Someone, 'player'>, rewards: Owed): void {
  for (const [from, list] of Object.entries(rewards)) if (list.length) (owedTo(someone)[from] ??= []).push(...list);
}

/** Also those of windows that he does not open. */
function renewAll(context: Context): void {
  for (const [current, name] of renewals)
    if (context.player.has(name)) tryStep(context.server, () => void current(context));
}

onLogin(renewAll);
renewWhenChanged(renewAll, eachDay);
