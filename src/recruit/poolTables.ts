import { isBoss } from '../battle/isBoss';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { PoolTables } from './poolEntries';

/** Heroes by the troop type that comes with them; null until it is needed. */
let m_mapArmyHero: Map<number, number> | null = null;

/** Hero who comes with a troop type; 0 for none. */
function findHeroOfTroop(troop: number): number {
  m_mapArmyHero ??= new Map(
    TemplateReader.getTemplateArray(TemplateReader.HERO)
      .filter((row) => row.army2 && !isBoss(row))
      .map(({ id, army2 }) => [army2, id]),
  );
  return m_mapArmyHero.get(troop) ?? 0;
}

/** Collects the client's tables that the rules of the pools need. */
export function poolTables(): PoolTables {
  return {
    shown: TemplateReader.getTemplateArray(TemplateReader.RateShow),
    wishes: TemplateReader.getTemplateArray(TemplateReader.WISH_BOX),
    godWishes: TemplateReader.getTemplateArray(TemplateReader.RATE_GOD),
    candidates: splitList(TemplateReader.getGameConfig(Setting.RECRUIT_CANDIDATES)).map(Number),
    item: (id) => TemplateReader.getTemplateById(TemplateReader.ITEM, id),
    heroOfTroop: findHeroOfTroop,
  };
}
