import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Panel } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { isCleared } from './sourcePlaces';

// Souls are items that activate and improve a certain hero or troop type. These functions find out by this unit whether
// the player can win its souls now.

/** Whether the hero to whom the soul item belongs lives in a city in which the player has won all stages. */
export function isHeroReachable(itemId: number): boolean {
  const soulRow = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
  const hero = Number(soulRow?.data.split(':')[0]);
  return TemplateReader.getTemplateArray(TemplateReader.CITY).some(
    ({ id, heroId }) => heroId === hero && isCleared(id),
  );
}

/** Whether the recruitment event of this panel offers the hero or troop type to which the soul item belongs. */
export function isOfferedByRecruitment(panel: number, itemId: number): boolean {
  const { ActivityLogic } = ManageBasis.classes;
  if (panel === Panel.ACTIVITY_HERO_RECRUIT) {
    const heroes = ActivityLogic?.getActivityGodRecruitHeroIDs() ?? [];
    const troops = ActivityLogic?.getActivityGodRecruitArmyIDs() ?? [];
    return belongsToAny(itemId, heroes, troops);
  }
  // This event offers only one, either a hero or a troop type.
  const offered = [ActivityLogic?.getActivityRecruitID() ?? 0];
  return belongsToAny(itemId, offered, offered);
}

/** Whether the soul item belongs to one of these heroes or troop types. */
function belongsToAny(
  itemId: number,
  heroIds: readonly (number | string)[],
  armyIds: readonly (number | string)[],
): boolean {
  const type = Number(TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.type);
  const needsThisSoul = (table: typeof TemplateReader.HERO | typeof TemplateReader.ARMY, id: number | string) =>
    Number(TemplateReader.getTemplateById(table, id)?.needSoul) === itemId;
  if (type === Data.ITEM_TYPE_HERO_FRAGMENT) return heroIds.some((id) => needsThisSoul(TemplateReader.HERO, id));
  return type === Data.ITEM_TYPE_ARMY_FRAGMENT && armyIds.some((id) => needsThisSoul(TemplateReader.ARMY, id));
}
