import { row } from '../../server/core/tables';
import { heroesByPower } from '../../server/heroes/heroes';
import { BattleType } from '../../src/core/BattleType';
import { rowsFrom, stageId } from '../../src/worldmap/rules';
import type { Lord } from './Lord';

/** He fights and trains nobody: the stage at which that ends. */
export function firstLoss(lord: Lord): number {
  for (let city = 1; ; city++)
    for (const { id } of rowsFrom(stageId(city, 1), (stage) => row('FBCITY', stage)))
      if (!lord.battle(BattleType.COMBAT_TYPE_ZX, id)) return id;
}

/** What he then hears first. */
export function readBooks(lord: Lord): void {
  for (const { hero } of heroesByPower(lord.player))
    lord.repeat('ProtoHero_HeroUseItemUpLvReq', { heroUid: BigInt(hero.uid), mode: 0 });
}
