import { BattleType } from '../../src/core/BattleType';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { sampleBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf, teamPower } from './heroes';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, table } from '../core/tables';

const STEPS = 2;
/** Power of the enemies in a sample battle. The recommended line-up should win it. */
const BEATEN = 34_000;
const WATCHED = 1;
const COMPLETE = 2;

interface Lineups {
  rewardId: number;
  recommend: Record<string, number>;
  pass: Record<string, boolean>;
}

/** Rewards that a player has claimed for recommended line-ups, and the line-ups whose battle he has watched. */
export const lineupsOf = ({ player }: Pick<Context, 'player'>): Lineups =>
  player.slice('lineups', () => ({ rewardId: 0, recommend: {}, pass: {} }));

on('ProtoMission_MissionGetTopFivePowerRewardReq', (_request, context) => {
  const own = lineupsOf(context);
  const steps = [...table('LINEUPRECOMMEND').values()].filter(({ type }) => type === STEPS);
  const next = own.rewardId ? steps.find(({ id }) => id === own.rewardId + 1) : steps[0];
  need(next && teamPower(context.player) >= next.power, Text.NOT_REACHED);
  own.rewardId = next.id;
  give(context, next.rewards);
  return { commendId: next.id };
});

on('ProtoMission_MissionGetRecommendRewardReq', ({ commendId, type }, context) => {
  const own = lineupsOf(context);
  const lineup = row('LINEUPRECOMMEND', commendId);
  const taken = own.recommend[commendId] ?? 0;
  need(lineup && (type === WATCHED || type === COMPLETE) && !(taken & type), Text.CLAIMED);
  const ids = Object.values(heroesOf(context.player)).map(({ id }) => id);
  const wanted = splitList(lineup.heroid).map(Number);
  const isReached =
    type === WATCHED ? own.pass[commendId] : wanted.length > 0 && wanted.every((id) => ids.includes(id));
  need(isReached, Text.NOT_REACHED);
  own.recommend[commendId] = taken | type;
  give(context, type === WATCHED ? lineup.rewards2 : lineup.rewards);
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
    { stage: `against${instId}`, power: BEATEN },
    BattleType.COMBAT_TYPE_LINEUP,
    instId,
  );
});
