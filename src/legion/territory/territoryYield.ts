import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { hourlyYield } from '../rules';

// What the legion's territory levels yield: resources for each hour, and items with some luck. The post of a member
// increases his resources.

/** Resources "type:id:count,…" that a territory level yields per hour. */
const yieldOf = (row: TableRows['FACTION_COLLECTION']): string =>
  hourlyYield(row.in_reward, levyBonus(), numberSetting(Setting.BASE_HOUR), 1);

/** Items that a territory level yields with some luck. */
export const findsOf = (row: TableRows['FACTION_COLLECTION']): readonly string[] | undefined =>
  TemplateReader.getRateBoxItemArray(row.pro_reward);

/** Lists the resources that a territory level yields per hour, with their names below the slots. */
export function showYield(list: UiList, row: TableRows['FACTION_COLLECTION']): void {
  const resources = splitList(yieldOf(row));
  list.itemRenderer = (index: number, slot: UiComponent) =>
    void ComSlot.setComSlot(slot, resources[index]).setShowName(true);
  list.numItems = resources.length;
}

/** All rewards of a territory level, the highest quality first. */
export function bestFirst(level: TableRows['FACTION_COLLECTION']): string {
  // A reward is "type:id:count".
  const idOf = (reward: string) => reward.split(':')[1];
  const qualityOf = (reward: string) => TemplateReader.getTemplateById(TemplateReader.ITEM, idOf(reward))?.quality ?? 0;
  return [...(findsOf(level) ?? []), ...splitList(yieldOf(level))]
    .sort((a, b) => qualityOf(b) - qualityOf(a) || idOf(a).localeCompare(idOf(b)))
    .join(',');
}

/** Updates the button for claiming the specialties of the cities. */
export function showSpecialties(button: UiButton): void {
  const canClaim = LegionData.canTakeSpecialties();
  button.enabled = canClaim;
  button.showRedPoint(canClaim);
}

/** Bonus of the player's post on the levy, in ten-thousandths. Depends on the fame that the legion has by its cities. */
function levyBonus(): number {
  const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, CityData.getFameID());
  return fame?.[`LegionLevyPeace${LegionData.inst.ownJob as 1}`] ?? 0;
}
