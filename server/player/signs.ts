import type { Context } from '../core/Context';
import { give } from './rewards';

type Claim = (value: string, context: Context, signs: Record<string, string>) => string | Record<string, string>;
const claimHandlers = new Map<string, Claim>();

/**
 * Defines what happens when a player makes a claim that is saved under the sign `key`. `claim` changes his signs and
 * returns the reward to give. Instead, it may return texts that only his client receives, by name.
 */
export function onSign(key: string, claim: Claim): void {
  claimHandlers.set(key, claim);
}

/** The player's signs: texts, by name, that record what he has already claimed. */
export function signsOf({ player }: Pick<Context, 'player'>): Record<string, string> {
  return player.slice('signs', () => ({}));
}

/**
 * Gives the reward that a player claims under the sign `key`. Returns the signs that have changed, for his client, and
 * under the key "playRwd" the reward to show.
 */
export function claimSign(key: string, value: string, context: Context): Record<string, string> {
  const claim = claimHandlers.get(key);
  if (!claim) return {};
  // `claim` may change other signs than `key`, so all of them are compared.
  const signs = signsOf(context);
  const before = { ...signs };
  const reward = claim(value, context, signs);
  // Some claims give no reward: they return texts that only the client needs.
  if (typeof reward === 'object') return reward;
  if (reward) give(context, reward);
  const changedSigns = Object.fromEntries(Object.entries(signs).filter(([name, sign]) => before[name] !== sign));
  return reward ? { ...changedSigns, playRwd: reward } : changedSigns;
}
