import { GameConfig } from '../../core/GameConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { DRUM_PACKS, STAR_PACK } from '../drumPackKinds';

// Packs for the war drum that players can buy with money: one activates the drum, the other one has items for its levels.

export const packRow = (fun: number) =>
  TemplateReader.getTemplateArray(TemplateReader.RECHARGE, { type: DRUM_PACKS, fun })[0];

/** Whether the player can buy the pack that activates the drum, or later the one with items for the drum. */
export function isPackOffered(): boolean {
  const isPayingHidden = GameConfig.iosVerify || SysGameConfig.NOSHOWPAYFLAG;
  if (isPayingHidden) return false;
  const isActivated = CharData.DrumLv > 0;
  return isActivated ? isStarPackOffered() : isActivationPackOffered();
}

/** From a certain level of the player on, the drum is activated for free. */
const isActivationPackOffered = () => CharData.lv < numberSetting(Setting.DRUM_FREE_FROM);

/** The pack with items for the drum can be bought once, until the drum has reached a certain level. */
function isStarPackOffered(): boolean {
  const pack = packRow(STAR_PACK);
  if (!pack || CharData.DrumLv > numberSetting(Setting.DRUM_STAR_PACK_UNTIL)) return false;
  const wasBought = RechargeLogic.getRechargeTimes(pack.id) > 0;
  return !wasBought;
}
