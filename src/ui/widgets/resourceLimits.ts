import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { ComFunConfig } from '../../core/ComFunConfig';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { numberSetting } from '../../core/numberSetting';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';

// How much of each resource the player can have, and when his stamina is full.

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

const TIP_MS = 3000;
const NEXT_POINT_TEXT = 800246;
const FULL_IN_TEXT = 800247;
const FULL_TEXT = 800250;

/** The tip of the bar with the player's stamina: says when he gets the next point, and when he has all of it. */
export class StaminaTip {
  constructor(private readonly bar: UiComponent<'MainInterface/Com_ResShow'>) {}

  /** Opens the tip for a moment. */
  show(): void {
    this.bar.setPage('c_des', true);
    this.update();
    timer.once(TIP_MS, this, this.close);
  }

  close(): void {
    timer.clear(this, this.close);
    this.bar.setPage('c_des', false);
  }

  /** Updates the times, if the tip is open. */
  update(): void {
    const isOpen = this.bar.findController('c_des')?.selectedIndex === 1;
    if (!isOpen) return;
    const nextPointText = this.bar.findChild('text_time1') as UiObject;
    const fullText = this.bar.findChild('text_time2') as UiObject;
    const { RESOURCE_ID_TI_LI: stamina } = GameDataConfig;
    const missingPoints = capacityOf(stamina) - ManageBasis.CharData.getResValue(stamina);
    if (missingPoints <= 0) {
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
    const timeToFull = ComFunConfig.frameTime(secondsPerPoint * missingPoints - secondsSinceLast);
    nextPointText.text = TemplateReader.getLanguageById(NEXT_POINT_TEXT, [timeToNext]);
    fullText.text = TemplateReader.getLanguageById(FULL_IN_TEXT, [timeToFull]);
  }
}
