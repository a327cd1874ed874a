/*
 * Fills the VIP progress view from the player's level and points, with the next level's row from
 * `VipData` setting the target, and `missing` wording the hint below it.
 */
import { GameConfig } from '../core/GameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { VipData } from './VipData';

const POINTS_MISSING_TEXT = 1003038;
const COLOR_GOLD_MISSING_TEXT = 1106007;
const MONEY_MISSING_TEXT = 1003003;
/** VIP points for each unit of money. */
const POINTS = 10;

/** Shows the player's progress to the next VIP level. */
export function showVipProgress(view: UiOf<'Recharge/vip_progress'>): void {
  const { vipLv, vipExp } = CharData;
  // Without a row for the following level, the player counts as being at the top, and every `next
  // ?` below takes its second branch.
  const next = VipData.inst.getVipInfo(vipLv + 1);
  const needed = next?.needGold ?? 0;
  const bar = view.getChild('charge_bar');
  // At the top level, 1 of 1 draws a full bar.
  bar.max = next ? needed : 1;
  bar.value = next ? vipExp : 1;
  view.getChild('btn_vip').title = TemplateReader.getLanguageById2(Text.VIP_LEVEL, vipLv);
  view.getChild('title').text = next ? `${vipExp}/${needed}` : TemplateReader.getLanguageById(Text.MAX);
  view.getChild('text_tips').visible = !!next;
  view.getChild('text_tips').text = next ? missing(needed, vipExp, vipLv + 1) : '';
}

function missing(needed: number, has: number, level: number): string {
  if (GameConfig.language === GameConfig.LanguageVersion_ES_ES)
    return TemplateReader.getLanguageById2(POINTS_MISSING_TEXT, needed - has, level);
  // With 500 needed and 255 held, `money` is 24.5. The last branch shows 25, as rounding down
  // would name too small a sum; the colour gold conversion gets the unrounded 24.5.
  const money = (needed - has) / POINTS;
  return CharData.isColorGoldSwitch()
    ? TemplateReader.getLanguageById2(COLOR_GOLD_MISSING_TEXT, CharData.getRMBExchangeColorGold(money), level)
    : TemplateReader.getLanguageById2(MONEY_MISSING_TEXT, Math.ceil(money), level);
}
