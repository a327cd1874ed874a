import { type RowOf, TemplateReader } from '../../core/TemplateReader';

// Rewards that a player can claim for his points in the contest for the three berths.

export enum RewardState {
  OPEN,
  READY,
  TAKEN,
}

type PointRow = RowOf<typeof TemplateReader.DYNASTY_AWARD>;

export interface PointReward {
  row: PointRow;
  state: RewardState;
}

const POINT_REWARD_TYPE = 4;
/** Sort key by state: rewards to claim come first, claimed ones last. */
const STATE_ORDER = { [RewardState.READY]: 0, [RewardState.OPEN]: 1, [RewardState.TAKEN]: 2 };

/** All rewards for points, with their states for a player who has these points and has claimed these rewards. */
export const pointRewards = (points: number, claimedIds: readonly number[]): PointReward[] =>
  TemplateReader.getTemplateArray(TemplateReader.DYNASTY_AWARD)
    .filter(({ type }) => type === POINT_REWARD_TYPE)
    .map((row) => ({ row, state: stateOf(row, points, claimedIds) }));

function stateOf({ id, integral: neededPoints }: PointRow, points: number, claimedIds: readonly number[]): RewardState {
  if (claimedIds.includes(id)) return RewardState.TAKEN;
  return points >= neededPoints ? RewardState.READY : RewardState.OPEN;
}

export const claimableFirst = (rewards: readonly PointReward[]): PointReward[] =>
  [...rewards].sort((a, b) => STATE_ORDER[a.state] - STATE_ORDER[b.state]);
