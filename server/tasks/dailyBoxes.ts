import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { dailyCountsOf } from '../core/daily';
import { on } from '../core/handlers';
import { table } from '../core/tables';
import { LEVEL, attributesOf } from '../player/attributes';
import { give, multiplyRewards } from '../player/rewards';

// The reward boxes of the day, which open with the points that the player has earned by daily tasks.

/** Rewards of the daily boxes grow with the player's level: [from level, multiplier]. */
export const BOX_GROWTH = [
  [1, 1],
  [20, 2],
  [40, 3],
];

/** Claims the box of the day that needs `activeNum` points. */
on('ProtoMission_MissionGetActiveNumRewardReq', ({ activeNum }, context) => {
  const { player, now } = context;
  const box = [...table('MISSION_BOX').values()].find(({ condition }) => condition === activeNum);
  const today = dailyCountsOf(player, now);
  need(box && activePointsOf(context) >= activeNum && !today[`box_${activeNum}`], Text.NOT_OPEN);
  today[`box_${activeNum}`] = 1;
  const [, factor] = BOX_GROWTH.findLast(([level]) => level <= attributesOf(player)[LEVEL])!;
  give(context, multiplyRewards(box.rewards, factor));
  return { activeReward: takenBoxes(context) };
});

/** Reward boxes that the player has claimed today, as the points that they need: "20,40,…". */
export const takenBoxes = ({ player, now }: Context) =>
  [...table('MISSION_BOX').values()]
    .map(({ condition: neededPoints }) => neededPoints)
    .filter((neededPoints) => dailyCountsOf(player, now)[`box_${neededPoints}`])
    .join(',');

/** The points that the player has earned today. */
export const activePointsOf = ({ player, now }: Context) => dailyCountsOf(player, now).activePoints ?? 0;
