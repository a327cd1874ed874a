/*
 * Raises the war god through its request handler, first with heroes that are too weak, then with
 * strong ones, and checks the stored level and a hero's attack.
 */
import { expect, it } from 'vitest';
import { WarGodRequest } from '../../src/player/WarGodRequest';
import './warGod';
import { heroesOf } from '../heroes/heroes';
import { Refusal } from '../core/Refusal';
import { testPlayer } from '../testing/testPlayer';
import { heroAttributes } from '../heroes/heroAttributes';

it('raises the war god when the heroes are strong enough, which strengthens all of them', () => {
  const { player, ask } = testPlayer();
  const upgrade = (type: WarGodRequest) => ask('ProtoPlayer_PlayerWushengUpgradeReq', { type });
  expect(upgrade(WarGodRequest.GET_STATE)).toMatchObject({ wushengLv: 1 });
  expect(() => upgrade(WarGodRequest.UPGRADE)).toThrow(Refusal);
  const all = Object.values(heroesOf(player));
  for (const hero of all) Object.assign(hero, { level: 40, star: 5 });
  // Read after the heroes were strengthened, so only the new level can explain the later increase.
  const before = heroAttributes(all[0], player).atk;
  expect(upgrade(WarGodRequest.UPGRADE)).toMatchObject({
    wushengLv: 2,
    baseInfo: '40000:120000:atk_0_40,def_0_25,maxhp_0_800:20',
  });
  expect(heroAttributes(all[0], player).atk).toBeGreaterThan(before);
  expect(upgrade(WarGodRequest.GET_STATE)).toMatchObject({ wushengLv: 2 });
});
