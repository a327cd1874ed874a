/*
 * Lists a player's troops and lets him activate them, raise their levels and stars, and refine
 * their values. Apart from the list, each handler checks the request, pays, changes the saved
 * troops and then calls `tell`, which pushes the new state because the handler itself returns
 * nothing.
 */
import { NOT_ENOUGH } from '../attributes';
import type { Context } from '../Context';
import { on } from '../handlers';
import { newTroop, troopRecord, troops, TROOP_ATTRIBUTES, type Troop } from '../heroes';
import { need } from '../Refusal';
import { ITEM, pay } from '../rewards';
import { row } from '../tables';
import { readBooks, soldiers } from './heroes';

const TOP = 209017;
const HIGHEST_STAR = 10;
const REFINING_STAR = 3;
const WHETSTONE = 20621;
/** The most that refinement reaches, in the order of a troop's refined values. */
const CAPS = ['patk', 'pdef', 'pmaxhp', 'phit', 'pcrit'] as const;

function troopOf({ player }: Context, id: number): Troop {
  const troop = troops(player)[id];
  need(troop, 3);
  return troop;
}

function tell(context: Context, troop: Troop): void {
  context.push('ProtoBarracks_BarracksUpdateSoldierReq', soldiers(context.player, [troop.id]));
}

on('ProtoBarracks_BarracksGetSoldierInfoReq', (_request, { player }) => {
  const all = Object.values(troops(player));
  return { soldierInfos: all.map((troop) => troopRecord(player, troop)), armyRefELv: 1, propkey: TROOP_ATTRIBUTES, actArmy: all.map((troop) => troop.id) };
});

on('ProtoBarracks_BarracksActivateSoldierReq', ({ soldierId }, context) => {
  const all = troops(context.player);
  const template = row('ARMY', soldierId);
  need(template && !all[soldierId], 3);
  // `active` can list several costs separated by commas; the first one paid in items counts.
  // Without such an entry the troop cannot be activated.
  const cost = String(template.active).split(',').find((entry) => entry.startsWith(`${ITEM}:`));
  need(cost, NOT_ENOUGH);
  pay(context, cost);
  tell(context, newTroop(all, soldierId));
});

on('ProtoBarracks_BarracksUpgradeSoldierReq', ({ soldierId, upgradeType }, context) => {
  const troop = troopOf(context, soldierId);
  // The books are read into this copy, so the troop itself keeps its level and experience until
  // the payment is done.
  const raised = { level: troop.level, exp: troop.exp };
  const cost = readBooks(context.player, raised, 'ARMYLV', upgradeType === 0);
  // An empty cost is accepted if the level rises all the same.
  need(cost || raised.level > troop.level, NOT_ENOUGH);
  pay(context, cost);
  Object.assign(troop, raised);
  tell(context, troop);
});

on('ProtoBarracks_BarracksUpgradeSoldierStarReq', ({ soldierId }, context) => {
  const troop = troopOf(context, soldierId);
  need(troop.star < HIGHEST_STAR, TOP);
  const template = row('ARMY', soldierId)!;
  const next = row('ARMYSTAR', troop.star + 1)!;
  // The list starts at quality 2, so a troop of quality 4 reads the third number. The same quality
  // also picks the column `cost4` below.
  const fragments = String(next.count).split(',')[template.quality - 2];
  pay(context, `${ITEM}:${template.needSoul}:${fragments},${(next as unknown as Record<string, string>)[`cost${template.quality}`]}`);
  troop.star++;
  tell(context, troop);
});

/** Values that are not locked move towards the most that they reach, now and then a little back. */
on('ProtoBarracks_BarracksRefinementSoldierReq', ({ soldierId, unlocks, skillIndex }, context) => {
  const troop = troopOf(context, soldierId);
  need(troop.star >= REFINING_STAR && unlocks.every((i) => CAPS[i]), 3);
  // Each value that stays locked costs one more: with two values to refine and no skill index, 5 -
  // 2 + 0 + 1 = 4 are due.
  pay(context, `${ITEM}:${WHETSTONE}:${CAPS.length - unlocks.length + skillIndex.length + 1}`);
  const template = row('ARMY', soldierId)!;
  for (const i of unlocks) {
    const most = Number(template[CAPS[i]]);
    const now = troop.refined[i] || Math.ceil(most / 10);
    // If the most is 1000, one refinement changes the value by -20 to +60 and keeps it between 100
    // and 1000. A value still at 0 starts from 100.
    troop.refined[i] = Math.min(most, Math.max(Math.ceil(most / 10), now + Math.round((Math.random() * 0.08 - 0.02) * most)));
  }
  tell(context, troop);
});
