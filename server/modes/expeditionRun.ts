import { FULL_HEALTH, STAGES } from '../../src/pve/expedition/expeditionRules';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { type Hero, heroesOf } from '../heroes/heroes';
import { nameOf } from '../lords/names';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { type Wounds, type Health } from '../battle/wounds';
import { enemyTeam } from '../battle/battleSetup';

// A run of the expedition: how far the player has come, the enemies whom he meets in it, and what clients receive of
// it. `expedition` has its course.

/** Name of today's number of resets among the daily counts. */
export const RESETS_COUNTER = 'valourResets';
/**
 * Power of the first and the last enemy, as a share of `fairPower`. Heroes keep their wounds between battles, so even
 * the last enemy is weaker than the player.
 */
const FIRST_POWER_SHARE = 0.35;
const LAST_POWER_SHARE = 0.85;

/** Status of a stage for the client. */
enum StageStatus {
  PASSED = 1,
  AHEAD = 2,
}

export interface Run {
  /**
   * Number from which the enemies of a run are chosen. Each run has a new one, so that the player meets other enemies.
   */
  seed: number;
  /** The player's level at the start of the run, which is also that of the enemies. */
  level: number;
  /** Stages passed in this run. */
  passed: number;
  /** Index of the last stage ever passed, -1 for none. */
  best: number;
  wounds: Wounds;
  /** Indexes of the stages whose chests the player has opened. */
  boxes: number[];
  swept: boolean;
}

export const newRun = (player: Player) => ({
  level: attributesOf(player)[LEVEL],
  passed: 0,
  wounds: {},
  boxes: [],
  swept: false,
});
export const expeditionOf = (player: Player): Run =>
  player.slice('expedition', () => ({ ...newRun(player), seed: player.uid, best: -1 }));

/** The enemy team of a stage. Its power rises evenly from the first stage to the last. */
export function enemyOf({ seed, level }: Run, stage: number) {
  const powerShare = FIRST_POWER_SHARE + ((LAST_POWER_SHARE - FIRST_POWER_SHARE) * stage) / (STAGES - 1);
  return { stage: `valour${seed}-${stage}`, level, power: Math.round(fairPower(level) * powerShare) };
}

/** A player's hero with his remaining health, for the client. */
const heroState = (uid: string, hero: Hero, { hp, soldierHp }: Health) => ({
  heroUid: BigInt(uid),
  heroId: hero.id,
  hp,
  soldierHp,
  star: hero.star,
  level: hero.level,
  soldierUid: hero.troop,
  soldierId: hero.troop,
  heroQuality: hero.quality ?? 0,
});

/** A stage with its enemy team, for the client. */
function stageRecord(run: Run, stage: number) {
  const enemy = enemyOf(run, stage);
  return {
    level: run.level,
    name: enemyName(run, stage),
    status: stage < run.passed ? StageStatus.PASSED : StageStatus.AHEAD,
    passId: stage,
    power: enemy.power,
    defense: enemyTeam(enemy).map(({ heroInfo, armyInfo: soldiers }) => ({
      heroId: heroInfo.defId,
      hp: FULL_HEALTH,
      soldierHp: FULL_HEALTH,
      star: heroInfo.star,
      level: run.level,
      soldierUid: soldiers?.defId ?? 0,
      soldierId: soldiers?.defId ?? 0,
      heroQuality: heroInfo.qua,
    })),
  };
}

/** Gives the enemy of each stage the name of a player, another one in each run. */
const enemyName = ({ seed }: Run, stage: number): string => nameOf((seed * 31 + stage * 7) % 2000);

/** The player's run for the client: its stages, his wounded heroes and the opened chests. */
export function expeditionInfo({ player, now }: Context) {
  const run = expeditionOf(player);
  const heroes = heroesOf(player);
  return {
    heroExpeditionIn: Array.from({ length: STAGES }, (_, stage) => stageRecord(run, stage)),
    costTimes: dailyCountsOf(player, now)[RESETS_COUNTER] ?? 0,
    highPass: run.best,
    isSweep: Number(run.swept),
    attack: Object.entries(run.wounds).flatMap(([uid, health]) =>
      heroes[uid] ? [heroState(uid, heroes[uid], health)] : [],
    ),
    passReward: run.boxes.join(','),
  };
}
