import { isOutranked, sameGroup } from '../../src/player/buffRules';
import { onBasicBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { afterEachReply, on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { type Row, row } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';

// Buffs from items, which strengthen the player's heroes for some time. Of the buffs of a group, only the strongest
// works.

/** End of a buff that never ends, in the list of running buffs. */
const NEVER = -1;

/** Group and grade of a buff in one number. Of the buffs of a group, only the one with the highest grade works. */
const gradeOf = (id: string) => row('HBUFF', id)?.gp ?? 0;

/** Running buffs and their end in milliseconds; -1 never ends. */
function buffsOf({ player, now }: Context): Record<string, number> {
  const buffs = player.slice<Record<string, number>>('itemBuffs', () => ({}));
  for (const [id, end] of Object.entries(buffs)) if (end >= 0 && end <= now * 1000) delete buffs[id];
  return buffs;
}

function toBigInts(buffs: Record<string, number>): Record<string, bigint> {
  return Object.fromEntries(Object.entries(buffs).map(([id, end]) => [id, BigInt.asUintN(64, BigInt(end))]));
}

/** Whether a stronger buff of the same group is running, so that this one would not work. */
export const hasStrongerBuff = (context: Context, buff: Row<'HBUFF'>): boolean =>
  isOutranked(buff.gp, Object.keys(buffsOf(context)).map(gradeOf));

/** Starts a buff and sends the change. If the same buff is already running, the new time follows the remaining one. */
export function addBuff(context: Context, buff: Row<'HBUFF'>, count: number): void {
  const buffs = buffsOf(context);
  const seconds = buff.time * count;
  const isEndless = buff.time < 0;
  const start = Math.max(context.now, (buffs[buff.id] ?? 0) / 1000);
  const end = isEndless ? NEVER : Math.floor((start + seconds) * 1000);
  // Weaker buffs of the same group do not work while this one does, so they last longer by its time.
  for (const id of Object.keys(buffs)) {
    const isOfGroup = sameGroup(gradeOf(id), buff.gp);
    if (isOfGroup && buffs[id] !== NEVER) buffs[id] += seconds * 1000;
  }
  buffs[buff.id] = end;
  context.push('ProtoBuff_BuffGetItemBuffsReq', { itemBuffs: toBigInts({ [buff.id]: end }) });
  sendHeroProps(context, Object.values(heroesOf(context.player)));
}

/** Running buffs strengthen the player's heroes. Only the strongest buff of each group works. */
onBasicBonus((player) => {
  const running = Object.keys(player.slice<Record<string, number>>('itemBuffs', () => ({})));
  const grades = running.map(gradeOf);
  return running
    .filter((id) => !isOutranked(gradeOf(id), grades))
    .map((id) => row('HBUFF', id)?.prop)
    .filter(Boolean)
    .join(',');
});

/** When a buff has ended, heroes lose its attributes. A weaker buff of the same group may take effect. */
afterEachReply((context) => {
  const { player } = context;
  const running = Object.keys(player.slice('itemBuffs', () => ({})));
  const remaining = running.length ? buffsOf(context) : {};
  const ended = running.filter((id) => !(id in remaining));
  if (!ended.length) return;
  // The client removes buffs that end at 0.
  const itemBuffs = toBigInts({ ...remaining, ...Object.fromEntries(ended.map((id) => [id, 0])) });
  context.pushAfter('ProtoBuff_BuffGetItemBuffsReq', { itemBuffs });
  sendHeroProps(context, Object.values(heroesOf(player)));
});

on('ProtoBuff_BuffGetItemBuffsReq', (_request, context) => ({ itemBuffs: toBigInts(buffsOf(context)) }));
