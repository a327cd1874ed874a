import { expect, it } from 'vitest';
import './warGod';
import { heroesOf } from '../heroes/heroes';
import { Refusal } from '../core/Refusal';
import { testPlayer } from '../testing/lord';
import { heroAttributes } from '../heroes/heroAttributes';

const QUERY = 3;

it('raises the war god when the heroes are strong enough, which strengthens all of them', () => {
  const { player, ask } = testPlayer();
  const upgrade = (type: number) => ask('ProtoPlayer_PlayerWushengUpgradeReq', { type });
  expect(upgrade(QUERY)).toMatchObject({ wushengLv: 1 });
  expect(() => upgrade(0)).toThrow(Refusal);
  const all = Object.values(heroesOf(player));
  for (const hero of all) Object.assign(hero, { level: 40, star: 5 });
  const before = heroAttributes(all[0], player).atk;
  expect(upgrade(0)).toMatchObject({ wushengLv: 2, baseInfo: '40000:120000:atk_0_40,def_0_25,maxhp_0_800:20' });
  expect(heroAttributes(all[0], player).atk).toBeGreaterThan(before);
  expect(upgrade(QUERY)).toMatchObject({ wushengLv: 2 });
});
