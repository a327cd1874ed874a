import { Text } from '../core/texts';
import { CharData } from './CharData';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';

// Parts of the profile: the player's experience, his legion and his VIP level.

const NO_VIP_TEXT = 1011003;

type View = UiOf<'PlayerHead/PlayerHead'>;

/** Pages of the controller `c_active`: what the blocks of the legion and the VIP level show. */
enum Block {
  DETAILS,
  /** A text that says what the player does not have yet. */
  HINT,
}

/** Shows how much experience the next level needs. At the highest level, the bar is full. */
export function showExperience(view: View): void {
  const bar = view.getChild('bar_exp');
  const highestLevel = SysGameConfig.HERO_LV_MAX;
  const next = TemplateReader.getTemplateById('UserLv', Math.min(CharData.lv + 1, highestLevel));
  if (next) bar.max = next.exp;
  const isHighest = CharData.lv >= highestLevel;
  bar.value = isHighest ? bar.max : CharData.exp;
  bar.getChild('text_barNum').text = isHighest
    ? TemplateReader.getLanguageById(Text.MAX)
    : `${CharData.exp}/${bar.max}`;
}

/** Shows the flag and name of the player's legion, or that he has none. */
export function showLegion(view: View): void {
  const block = view.getChild('com_legion');
  const isMember = LegionData.isHaveLegion() && FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION);
  block.setPage('c_active', isMember ? Block.DETAILS : Block.HINT);
  block.getChild('text_warn').text = TemplateReader.getLanguageById(Text.NO_LEGION);
  if (!isMember) return;
  const legion = LegionData.getLegionSimpleInfo(LegionData.inst.legionID);
  if (!legion) return;
  LegionLogic.updateLeginFlag(block.getChild('com_flag'), legion.strFlagInfo);
  block.getChild('text_name').text = LegionLogic.formatLegionFlagName(legion.strName, legion.strIconName);
}

/** Shows the VIP level, or that it is not unlocked yet. Clients without payments (`NOSHOWPAYFLAG`) hide it. */
export function showVip(view: View): void {
  const block = view.getChild('com_VIP');
  const hasPayments = !SysGameConfig.NOSHOWPAYFLAG;
  const isOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.RECHARGE_AND_VIP) && hasPayments;
  block.visible = hasPayments;
  block.touchable = isOpen;
  block.setPage('c_active', isOpen ? Block.DETAILS : Block.HINT);
  block.getChild('text_name').text = TemplateReader.getLanguageById2(Text.VIP_LEVEL, CharData.vipLv);
  block.getChild('text_warn').text = TemplateReader.getLanguageById(NO_VIP_TEXT);
}
