import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { numberSetting } from '../../core/numberSetting';

// How much of each resource the player can have, and when he has all stamina again.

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
const NEXT_POINT_TEXT = 800246;
const FULL_IN_TEXT = 800247;
const FULL_TEXT = 800250;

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

/**
 * Shows in the tip when the player gets the next point of stamina, and when he has all of it. `missing`: points left.
 */
export function showStaminaTimes(tip: UiComponent<'MainInterface/Com_ResShow'>, missing: number): void {
  const nextPointText = tip.findChild('text_time1') as UiObject;
  const fullText = tip.findChild('text_time2') as UiObject;
  if (missing <= 0) {
    const fullWord = TemplateReader.getLanguageById(FULL_TEXT);
    nextPointText.text = TemplateReader.getLanguageById(NEXT_POINT_TEXT, [fullWord]);
    fullText.text = TemplateReader.getLanguageById(FULL_IN_TEXT, [fullWord]);
    return;
  }
  const secondsPerPoint = numberSetting(Setting.SECONDS_PER_STAMINA);
  const secondsSinceLast =
    ManageBasis.CharData.getCurServerTime() -
    ManageBasis.CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_LAST_REFRESH_TILI_TIME);
  const timeToNext = ComFunConfig.frameTime(secondsPerPoint - secondsSinceLast);
  const timeToFull = ComFunConfig.frameTime(secondsPerPoint * missing - secondsSinceLast);
  nextPointText.text = TemplateReader.getLanguageById(NEXT_POINT_TEXT, [timeToNext]);
  fullText.text = TemplateReader.getLanguageById(FULL_IN_TEXT, [timeToFull]);
}
