import { row } from '../../server/core/tables';
import { heroesByPower } from '../../server/heroes/heroPower';
import { BattleType } from '../../src/core/BattleType';
import { rowsFrom, stageId } from '../../src/worldmap/rules';
import type { Bot } from './Bot';

/** Fights through the campaign without training any hero. Returns the first stage that is lost. */
export function fightUntilLoss(bot: Bot): number {
  for (let city = 1; ; city++)
    for (const { id } of rowsFrom(stageId(city, 1), (stage) => row('FBCITY', stage)))
      if (!bot.battle(BattleType.COMBAT_TYPE_ZX, id)) return id;
}

/** Uses the experience books on all heroes, which is the first advice after a defeat. */
export function useAllBooks(bot: Bot): void {
  for (const { hero } of heroesByPower(bot.player))
    bot.repeat('ProtoHero_HeroUseItemUpLvReq', { heroUid: BigInt(hero.uid), mode: 0 });
}
