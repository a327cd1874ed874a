/*
 * Checks through the request handler that the war god rises only when the heroes meet its
 * condition, and that a hero's attack grows with it.
 */
import { expect, it } from 'vitest';
import { Context } from '../core/Context';
import './warGod';
import { handlerOf } from '../core/handlers';
import { heroAttributes, heroes } from '../heroes/heroes';
import { Player } from '../core/Player';
import { Refusal } from '../core/Refusal';

const QUERY = 3;

// The same request is refused before the heroes are strengthened and succeeds afterwards, so only
// their level and stars can make the difference. The final query shows that the new level was
// saved, not just returned.
it('raises the war god once the heroes are strong enough, who all gain from it', () => {
  const player = new Player({ uid: 7, account: 'a', created: 0, slices: {} }, () => {});
  const ask = (type: number) =>
    handlerOf('ProtoPlayer_PlayerWushengUpgradeReq')!({ type } as never, new Context({ now: 0 } as never, player)) as {
      wushengLv: number;
      baseInfo: string;
    };
  expect(ask(QUERY)).toMatchObject({ wushengLv: 1 });
  expect(() => ask(0)).toThrow(Refusal);
  const all = Object.values(heroes(player));
  for (const hero of all) Object.assign(hero, { level: 40, star: 5 });
  const before = heroAttributes(all[0], player).atk;
  expect(ask(0)).toMatchObject({ wushengLv: 2, baseInfo: '40000:120000:atk_0_40,def_0_25,maxhp_0_800:20' });
  expect(heroAttributes(all[0], player).atk).toBeGreaterThan(before);
  expect(ask(QUERY)).toMatchObject({ wushengLv: 2 });
});
