import { BattleType } from '../../src/core/BattleType';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf } from './heroes';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, table } from '../core/tables';
import { teamPower } from './heroPower';
import { sampleBattle } from '../battle/battleSetup';

// Recommended line-ups. Players watch their sample battles, collect their heroes, and get rewards for both, and for the
// power of their own strongest team.

const POWER_GOAL = 2;
/** Power of the enemies in a sample battle. The recommended line-up should win it. */
const SAMPLE_ENEMY_POWER = 34_000;
const REWARD_FOR_WATCHING = 1;
const REWARD_FOR_HEROES = 2;

interface Lineups {
  /** Last claimed reward for the power of the player's strongest team, as a row of `LINEUPRECOMMEND`. */
  rewardId: number;
  /** Claimed rewards of each line-up: the sum of `REWARD_FOR_WATCHING` and `REWARD_FOR_HEROES`. */
  recommend: Record<string, number>;
  /** Whether the player has watched the line-up's battle. */
  pass: Record<string, boolean>;
}

/** Rewards that a player has claimed for recommended line-ups, and the line-ups whose battle he has watched. */
export const lineupsOf = ({ player }: Pick<Context, 'player'>): Lineups =>
  player.slice('lineups', () => ({ rewardId: 0, recommend: {}, pass: {} }));

/** Claims the next reward for the power of the player's strongest team. */
on('ProtoMission_MissionGetTopFivePowerRewardReq', (_request, context) => {
  const lineups = lineupsOf(context);
  const goals = [...table('LINEUPRECOMMEND').values()].filter(({ type }) => type === POWER_GOAL);
  const next = lineups.rewardId ? goals.find(({ id }) => id === lineups.rewardId + 1) : goals[0];
  need(next && teamPower(context.player) >= next.power, Text.NOT_REACHED);
  lineups.rewardId = next.id;
  give(context, next.rewards);
  return { commendId: next.id };
});

/** Claims a reward of a recommended line-up: for watching its battle, or for owning all its heroes. */
on('ProtoMission_MissionGetRecommendRewardReq', ({ commendId, type }, context) => {
  const lineups = lineupsOf(context);
  const lineup = row('LINEUPRECOMMEND', commendId);
  const claimed = lineups.recommend[commendId] ?? 0;
  const isClaimed = !!(claimed & type);
  need(lineup && (type === REWARD_FOR_WATCHING || type === REWARD_FOR_HEROES) && !isClaimed, Text.CLAIMED);
  const ownedIds = Object.values(heroesOf(context.player)).map(({ id }) => id);
  const lineupIds = splitList(lineup.heroid).map(Number);
  const ownsLineup = lineupIds.length > 0 && lineupIds.every((id) => ownedIds.includes(id));
  need(type === REWARD_FOR_WATCHING ? lineups.pass[commendId] : ownsLineup, Text.NOT_REACHED);
  lineups.recommend[commendId] = claimed | type;
  give(context, type === REWARD_FOR_WATCHING ? lineup.rewards2 : lineup.rewards);
  return { commendId, type };
});

/** Returns a sample battle to watch. The player wins and loses nothing in it. */
on('ProtoCampaign_CampaignViewCommendReq', ({ instId }, context) => {
  const lineup = row('LINEUPRECOMMEND', instId);
  need(lineup);
  lineupsOf(context).pass[instId] = true;
  const heroes = splitList(lineup.heroid).map(Number);
  return sampleBattle(
    { stage: `lineup${instId}`, heroes },
    { stage: `against${instId}`, power: SAMPLE_ENEMY_POWER },
    BattleType.COMBAT_TYPE_LINEUP,
    instId,
  );
});
