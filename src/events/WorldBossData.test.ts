/*
 * Checks how the player's own rank combines the server's number with the local sorting, and that
 * the reward lookup follows that rank.
 */
import { expect, it, vi } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { decode, encode } from '../proto/Proto';
import { CharData } from '../player/CharData';
import { PLACES_SENT } from './boss/bossRules';
import { WorldBossData } from './WorldBossData';

const OWN = 7;
const EXTRA = '4:9:1';

it('shows the rank and reward of a player below the listed places, and his new rank as soon as he rises among them', () => {
  CharData.m_playerUid = OWN;
  // Has to come before the first use of `inst`, because a field of `WorldBossData` calls
  // `getSkillAttributes` when the object is created.
  Object.assign(ManageBasis.classes, { HeroData: { getSkillAttributes: () => [] } });
  const data = WorldBossData.inst;
  const best = Array.from({ length: PLACES_SENT }, (_, i) => ({
    playerUid: 1000 + i,
    damage: 5000 - 10 * i,
    rank: i + 1,
  }));
  const rankReward = [...best, { playerUid: OWN, damage: 10, rank: 250, actRewardStr: EXTRA }];
  data.setRankAward(
    decode('ProtoWorldBoss.WorldBossRankAwardResp', encode('ProtoWorldBoss.WorldBossRankAwardResp', { rankReward })),
  );
  vi.spyOn(CharData, 'worldLv', 'get').mockReturnValue(1);
  const prize = { type: 3, rankMin: 51, rankMax: 999, param: 1, reward: '3:1:1' };
  vi.spyOn(TemplateReader, 'getTemplateArray').mockReturnValue([prize] as never);
  // The extra reward is found by rank 250, so this also needs the corrected rank in the list.
  expect(WorldBossData.getRankAward(250, true)).toBe(`3:1:1,${EXTRA}`);
  const strike = (playerUid: number, totalDamage: number) => {
    data.setBossBattle(
      decode(
        'ProtoWorldBoss.WorldBossAttackResp',
        encode('ProtoWorldBoss.WorldBossAttackResp', { playerUid, totalDamage }),
      ),
    );
    return data.MyRankAwardData?.rank;
  };
  // Another player's 50 damage leaves the own rank at 250. With 4995, the player stands between
  // 5000 and 4990, so he is second and the server's older rank no longer counts.
  expect([strike(2000, 50), strike(OWN, 4995)]).toEqual([250, 2]);
});
