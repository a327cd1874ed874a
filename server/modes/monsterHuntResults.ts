import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import {
  MASTER,
  EXPERIENCE,
  FIRST_LEVEL,
  addExperience,
  HUNTED,
  stageAndLevel,
  WAITING,
} from '../../src/pve/monsterHunt/hunterRules';
import { onBasicBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { goalsOn } from '../field/marches';
import { sendSite } from '../field/marchUpdates';
import { onQuarry, type Quarry } from '../field/quarries';
import { removeSite, sitesOf } from '../field/sites';
import { FIGHT_SECONDS } from '../field/marchFights';
import type { GameServer } from '../core/GameServer';
import { sendHeroProps } from '../heroes/heroUpdates';
import { heroesOf } from '../heroes/heroes';
import { changePlayer } from '../core/reach';
import { parseRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row, table } from '../core/tables';
import { LEVELS_PER_STAGE, newMaster } from './hunterMonsters';
import { hunterOf, hunterToday, slotRecord, liveSlotRecord, sendHunter } from './monsterHunter';

// What a hunt changes for the player who has summoned the monster. A monster that nobody hunts leaves the field map
// after a while.

/**
 * After every fight, the player who has summoned the monster gets its new state. He gains experience when it is beaten,
 * also if another player has beaten it.
 */
onQuarry((server, { finder, slot: index }, isBeaten) => {
  const player = server.playerByUid(finder);
  if (!player) return;
  changePlayer(server, player, (context) => {
    const slot = hunterToday(context).slots[index];
    if (isBeaten) {
      slot.status = HUNTED;
      const experience = experienceOf(slot.drop);
      gainExperience(context, { experience, stars: slot.quality, isMaster: index === MASTER });
    }
    context.push('ProtoPlayerMonsterHunter_PlayerMonsterHunterReturnMonsterReq', {
      monsterHunter: liveSlotRecord(context, slot, index),
    });
    if (isBeaten) sendHunter(context, FIGHT_SECONDS);
  });
});

/** What a hunter gets for a monster, besides the reward. */
interface Gain {
  experience: number;
  stars: number;
  /** The monster was the master of the stage. */
  isMaster?: boolean;
}

/** Raises the hunter's level after a hunt. Beating a master opens the next stage. */
export function gainExperience(context: Context, { experience, stars, isMaster }: Gain): void {
  const hunter = hunterToday(context);
  const levelBefore = hunter.level;
  const [stage] = stageAndLevel(hunter.level);
  const experienceNeeded = (level: number) => row('FBHUNTER', level)?.exp;
  if (isMaster) Object.assign(hunter, { level: firstLevelOf(stage + 1), exp: 0 });
  else Object.assign(hunter, addExperience(hunter.level, hunter.exp, experience, experienceNeeded));
  hunter.stars += stars;
  // Each level strengthens all heroes.
  if (hunter.level !== levelBefore) sendHeroProps(context, Object.values(heroesOf(context.player)));
}

/** Splits a reward text: experience for the hunter's badge is not an item that can be given. */
export const experienceOf = (drop: string): number =>
  parseRewards(drop).find(({ id }) => id === EXPERIENCE)?.count ?? 0;

export const withoutExperience = (drop: string): string =>
  splitList(drop)
    .filter((piece) => parseRewards(piece)[0].id !== EXPERIENCE)
    .join();

// Badges

export const stageCount = () => table('FBHUNTER').size / LEVELS_PER_STAGE;

export const firstLevelOf = (stage: number) => 100 * stage + 1;

/** Every badge earned so far strengthens all heroes: the last one of each earlier stage, and the present one. */
onBasicBonus((player) => {
  const { level } = hunterOf(player);
  const [stage] = stageAndLevel(level);
  if (level === FIRST_LEVEL) return '';
  const earlierBadges = Array.from({ length: stage - 1 }, (_, i) => 100 * (i + 1) + LEVELS_PER_STAGE);
  return [...earlierBadges, level].map((badge) => row('FBHUNTER', badge)?.prop_show ?? '').join();
});

// Monsters that nobody hunts

/** When each server looks for expired monsters again. */
const nextCheck = new WeakMap<GameServer, number>();

const SECONDS_BETWEEN_CHECKS = 10;
/** Monsters removed at one check. After a stop of the server there may be hundreds. */
const MOST_REMOVED_AT_ONCE = 20;

/** Removes monsters that were not hunted in time. */
everySecond((server) => {
  if (server.now < (nextCheck.get(server) ?? 0)) return;
  nextCheck.set(server, server.now + SECONDS_BETWEEN_CHECKS);
  const expired = Object.entries(sitesOf(server)).flatMap(([cell, { quarry }]) =>
    quarry && server.now >= quarry.since + secondsUntilLeaving(quarry) ? [{ cell: Number(cell), ...quarry }] : [],
  );
  const marchGoals = expired.length ? goalsOn(server) : new Set();
  // Do not remove a monster while a march is on its way to it. Masters leave nevertheless.
  const leaving = expired.filter(({ cell, slot }) => slot === MASTER || !marchGoals.has(cell));
  for (const { cell, slot, finder } of leaving.slice(0, MOST_REMOVED_AT_ONCE)) {
    removeSite(server, cell);
    sendSite(server, cell);
    const player = server.playerByUid(finder);
    if (player) changePlayer(server, player, (context) => returnToSlot(context, slot));
  }
});

const secondsUntilLeaving = ({ slot }: Quarry): number => (slot === MASTER ? numberSetting(Setting.HUNT_LASTS) : DAY);

/**
 * Puts a monster that has left the map back into its slot of the hunter's window, where the player can summon it again.
 * The slot of a master gets a new one.
 */
function returnToSlot(context: Context, slot: number): void {
  const hunter = hunterToday(context);
  const isMaster = slot === MASTER;
  if (isMaster) hunter.slots[MASTER] = newMaster(hunter.level);
  else {
    Object.assign(hunter.slots[slot], { status: WAITING, since: 0, cell: 0 });
    // Returns the summon: `summons` counts those that are used up.
    hunter.summons--;
  }
  context.push('ProtoPlayerMonsterHunter_PlayerMonsterHunterReturnMonsterReq', {
    monsterHunter: slotRecord(hunter.slots[slot], slot),
  });
  if (!isMaster) sendHunter(context);
}
