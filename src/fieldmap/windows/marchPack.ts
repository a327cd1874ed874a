import { GameDataConfig } from '../../core/GameDataConfig';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { MarchingClass } from '../marches/MarchingClass';
import { SysGameConfig } from '../../core/SysGameConfig';
import { splitList } from '../../core/splitList';

// The resources that a march carries

const SEASON_RESOURCES = [GameDataConfig.RESOURCE_ID_MI_YIN, GameDataConfig.RESOURCE_ID_SI_JIN];
/** Resources that marches carry, in the order of their rows. */
export const carriedIds = (): number[] => [
  SysGameConfig.PLAYER_ATTR_SILVER,
  SysGameConfig.PLAYER_ATTR_FOOD,
  SysGameConfig.PLAYER_ATTR_WOOD,
  SysGameConfig.PLAYER_ATTR_STONE,
  SysGameConfig.PLAYER_ATTR_IRON,
  ...(CrossServerLogic.inst.isCrossService() ? SEASON_RESOURCES : []),
  SysGameConfig.PLAYER_ATTR_GOLD,
];

/** Amounts that the march has gathered so far, by item, including what it is gathering now. */
export function carriedBy(march: MarchingClass | null): Map<number, number> {
  const amounts = new Map<number, number>();
  const add = (item: number, amount: number) => amounts.set(item, (amounts.get(item) ?? 0) + amount);
  // "type:item:amount,…"
  for (const entry of splitList(march?.receivedResource)) {
    const [, item, amount] = entry.split(':').map(Number);
    add(item, amount);
  }
  const gathers = march?.gathers;
  if (gathers) add(gathers.item, gathers.amount);
  return amounts;
}
