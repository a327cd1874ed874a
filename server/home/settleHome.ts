import { changeAttributes, PROSPERITY_POINTS } from '../player/attributes';
import type { Context } from '../core/Context';
import { sendHeroProps } from '../heroes/heroUpdates';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { citySums } from './citySums';
import { type Land, landsOf, prosperityGained, researchOf, techLevel } from './city';

// Completes construction and research whose time is over. No timer does it: `settleHome` runs before the home city is
// read or changed. So what happened while the player was away comes about when he returns.

type Built = (context: Context, at: number, land: Land) => void;
const builtHooks: Built[] = [];

/** Runs when a building is completed. `at` is the time of completion, which may be long ago. */
export const onBuilt = (then: Built): void => void builtHooks.push(then);

/** The building that was completed first, among those that `settleHome` must still complete. */
const nextDue = (lands: Record<string, Land>, now: number) =>
  Object.entries(lands)
    .filter(([, { end }]) => end && end <= now)
    .sort(([, a], [, b]) => a.end - b.end)[0];

/** Completes research that is due. Returns the prosperity gained by each technology. */
function endResearch(player: Player, now: number): number[] {
  const due = Object.entries(researchOf(player)).filter(([, { end }]) => end && end <= now);
  return due.map(([id, tech]) => {
    Object.assign(tech, { level: tech.level + 1, end: 0, queue: 0 });
    return techLevel(id, tech.level)?.boom ?? 0;
  });
}

/**
 * Completes all buildings and research that are due, and sends what has changed. Runs before the home city is read or
 * changed. Nothing else completes them, and the player may have been away for days.
 */
export function settleHome(context: Context): void {
  const { player } = context;
  const now = Math.floor(context.now);
  /** Prosperity gained by each building and technology that is completed now. */
  const gains: number[] = [];
  const lands = landsOf(player);

  // One of `builtHooks` is automatic building, which begins the next construction. The next one may be due as well.
  for (let due = nextDue(lands, now); due; due = nextDue(lands, now)) {
    const [id, land] = due;
    const completedAt = land.end;
    // Research that was completed earlier shortens the construction that follows.
    gains.push(...endResearch(player, completedAt));
    // A new building, which was never harvested, begins to produce now.
    const harvested = land.harvested || completedAt;
    Object.assign(land, { level: land.level + 1, end: 0, queue: 0, harvested });
    gains.push(prosperityGained(player, id));
    for (const runHook of builtHooks) runHook(context, completedAt, land);
  }

  gains.push(...endResearch(player, now));
  const isNothingCompleted = !gains.length;
  if (isNothingCompleted) return;

  const prosperity = gains.reduce((total, gain) => total + gain, 0);
  if (prosperity) changeAttributes(context, { [PROSPERITY_POINTS]: prosperity });
  sendEffects(context);
}

/**
 * Sends the city's totals and the attributes of all heroes, after the level of a building or technology has changed.
 */
export function sendEffects(context: Context): void {
  context.push('ProtoPropertyS_PropertySUpdateReq', { propertySInfo: citySums(context.player) });
  const heroes = Object.values(heroesOf(context.player));
  if (heroes.length) sendHeroProps(context, heroes);
}
