import { Setting } from '../../src/core/settings';
import { FULL_HEALTH } from '../../src/pve/expedition/expeditionRules';
import { TEAMS, type HuntUnit, unitsText } from '../../src/pve/treasureHunt/huntRules';
import type { Context } from '../core/Context';
import { numberSetting } from '../core/tables';
import { heroesOf } from '../heroes/heroes';
import { treasureHuntOf, isPowerFull, type Hunt, type Run } from './treasureHuntRun';

// What clients receive of a player's treasure hunt.

/** The player's progress and power in the treasure hunt, for the client. */
export function huntInfo(context: Context) {
  const hunt = treasureHuntOf(context);
  const { cleared: lastExploredStage, explored: pointsInNextStage, power } = hunt;
  const isOnRun = !!hunt.run;
  const hasBegunNextStage = isOnRun || pointsInNextStage > 0;
  // When the last point of power has returned, in server seconds; 0 if the power is full. Clients add the time for a
  // point, to show when the next one returns.
  const lastPowerAt = isPowerFull(hunt) ? 0 : Math.floor(hunt.next - numberSetting(Setting.SECONDS_PER_HUNT_POWER));
  return {
    sweep: lastExploredStage,
    power,
    val: pointsInNextStage,
    resetTime: BigInt(lastPowerAt),
    isInFb: Number(isOnRun),
    maxFid: hasBegunNextStage ? lastExploredStage + 1 : lastExploredStage,
  };
}

export const sendInfo = (context: Context) =>
  context.push('ProtoCampaign_CampaignExplorationInfoReq', huntInfo(context));

/** The map of a run for the client. */
export const mapData = ({ explored }: Hunt, { floor, column, cells, buffs, beaten, opened }: Run) => ({
  floor,
  index: column,
  exinfos: cells,
  val: explored,
  buffs: buffs.join(),
  curinfos: [beaten, opened],
});

const UNHURT = { hp: FULL_HEALTH, soldierHp: FULL_HEALTH };

/** The player's teams with the remaining health of their heroes, for the client. */
export const teamInfo = ({ player, now }: Pick<Context, 'player' | 'now'>) => {
  const { teams, wounds } = treasureHuntOf({ player, now });
  const unitOf = (heroUid: number): HuntUnit => {
    const troop = heroesOf(player)[heroUid]?.troop ?? 0;
    const { hp, soldierHp } = wounds[heroUid] ?? UNHURT;
    const isPlaceTaken = heroUid > 0;
    return { id: heroUid, hp: isPlaceTaken ? hp : 0, troop, troopHp: troop ? soldierHp : 0 };
  };
  return { teamArr: Array.from({ length: TEAMS }, (_, team) => unitsText((teams[team] ?? []).map(unitOf))) };
};
