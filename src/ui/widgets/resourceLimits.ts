import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';

// How much of each resource the player can have.

export const STORED_RESOURCES: readonly number[] = [
  GameDataConfig.RESOURCE_ID_SILVER,
  GameDataConfig.RESOURCE_ID_FOOD,
  GameDataConfig.RESOURCE_ID_MU,
  GameDataConfig.RESOURCE_ID_SHI,
  GameDataConfig.RESOURCE_ID_TIE,
  GameDataConfig.RESOURCE_ID_MI_YIN,
  GameDataConfig.RESOURCE_ID_SI_JIN,
];

const STAMINA_PRIVILEGE = 'mxPt';

/** The most that the player can have of the resource; 0 if there is no limit. */
export function capacityOf(resource: number): number {
  if (resource === GameDataConfig.RESOURCE_ID_TI_LI) {
    // `getVipAnyTimes` returns 0 while payment is hidden. The limit still applies, so read it from the table.
    return (
      ManageBasis.classes.VipData.getVipAnyTimes(STAMINA_PRIVILEGE) ||
      (TemplateReader.getTemplateById(TemplateReader.VIP, ManageBasis.CharData.vipLv)?.mxPt ?? 0)
    );
  }
  if (!STORED_RESOURCES.includes(resource)) return 0;
  return ManageBasis.PropertySLogic.getTotalAttr(
    GameDataConfig.PROPENTY_S_TYPE_S + GameDataConfig.changeItemIDToObject(resource),
  );
}
