import { Text, type TextId } from '../core/texts';
import { CharData } from './CharData';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { LoginLogic } from '../net/LoginLogic';

// Parts of the profile: the player's experience, his legion, his VIP level, and how often he has logged in or recharged.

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

/** The text of page 1 follows this id, that of page 2 the next one, and so on. */
const COUNT_TEXTS_TEXT = 110306;
const RECHARGE_COUNT = 'PLAYER_RECHARGE_NUM';
/** Pages of the controller `c_state`. The pages without a name show the number of logins, as `LOGINS` does. */
enum CountTab {
  NONE,
  LOGINS,
  RECHARGES = 4,
}

/** Shows how often the player has logged in or recharged on this device, depending on the selected tab. */
export function showCount(view: View): void {
  const content = view.getChild('com_content');
  const tab = content.getController('c_state').selectedIndex;
  if (tab === CountTab.NONE) return;
  const count = GameLocalStorage.getItem(tab === CountTab.RECHARGES ? RECHARGE_COUNT : LoginLogic.PLAYER_LOGIN_NUM);
  // The texts of the tabs have consecutive ids.
  const text = (COUNT_TEXTS_TEXT + tab) as TextId;
  content.getChild('text_content3').text = TemplateReader.getLanguageById2(text, count ?? '0');
}
