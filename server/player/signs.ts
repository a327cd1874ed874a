import type { Context } from '../core/Context';
import { give } from './rewards';

type Claim = (value: string, context: Context, signs: Record<string, string>) => string;
const claims = new Map<string, Claim>();

/** What a player may ask for with a sign's name: it changes his signs, and what it returns is given to him. */
export function onSign(key: string, claim: Claim): void {
  claims.set(key, claim);
}

/** Marks of what a player has taken, by name. */
export function signsOf({ player }: Pick<Context, 'player'>): Record<string, string> {
  return player.slice('signs', () => ({}));
}

/** The signs that a request has changed; a reward shows on the screen by the sign "playRwd". */
export function claimSign(key: string, value: string, context: Context): Record<string, string> {
  const claim = claims.get(key);
  if (!claim) return {};
  const signs = signsOf(context);
  const before = { ...signs };
  const reward = claim(value, context, signs);
  if (reward) give(context, reward);
  const changed = Object.fromEntries(Object.entries(signs).filter(([name, sign]) => before[name] !== sign));
  return reward ? { ...changed, playRwd: reward } : changed;
}
