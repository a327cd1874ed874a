import { expect, it } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { decode, encode } from '../proto/Proto';
import { CharData } from '../player/CharData';
import { PLACES_TOLD } from './boss/bossRules';
import { WorldBossData } from './WorldBossData';

const OWN = 7;

it('names the own place also far below those that are told, and above them as soon as he is there', () => {
  CharData.m_playerUid = OWN;
  Object.assign(ManageBasis.classes, { HeroData: { getSkillAttributes: () => [] } });
  const data = new WorldBossData();
  const best = Array.from({ length: PLACES_TOLD }, (_, i) => ({
    playerUid: 1000 + i,
    damage: 5000 - 10 * i,
    rank: i + 1,
  }));
  const rankReward = [...best, { playerUid: OWN, damage: 10, rank: 250 }];
  data.setRankAward(
    decode(
      'ProtoWorldBoss.WorldBossRankAwardResp',
      encode('ProtoWorldBoss.WorldBossRankAwardResp', { rankReward } as never),
    ),
  );
  const strike = (playerUid: number, totalDamage: number) => {
    data.setBossBattle(
      decode(
        'ProtoWorldBoss.WorldBossAttackResp',
        encode('ProtoWorldBoss.WorldBossAttackResp', { playerUid, totalDamage } as never),
      ),
    );
    return data.MyRankAwardData?.rank;
  };
  expect([strike(2000, 50), strike(OWN, 4995)]).toEqual([250, 2]);
});
