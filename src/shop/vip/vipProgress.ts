import { GameConfig } from '../../core/GameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { VipData } from './VipData';

const POINTS_MISSING_TEXT = 1003038;
const COLOR_GOLD_MISSING_TEXT = 1106007;
const MONEY_MISSING_TEXT = 1003003;
/** VIP points for each unit of money. */
const POINTS = 10;

/** Shows the player's progress to the next VIP level. */
export function showVipProgress(view: UiOf<'Recharge/vip_progress'>): void {
  const { vipLv: level, vipExp: points } = CharData;
  const nextLevel = VipData.inst.getVipInfo(level + 1);
  const needed = nextLevel?.needGold ?? 0;
  const bar = view.getChild('charge_bar');
  // The bar is full at the highest level.
  bar.max = nextLevel ? needed : 1;
  bar.value = nextLevel ? points : 1;
  view.getChild('btn_vip').title = TemplateReader.getLanguageById2(Text.VIP_LEVEL, level);
  view.getChild('title').text = nextLevel ? `${points}/${needed}` : TemplateReader.getLanguageById(Text.MAX);
  view.getChild('text_tips').visible = !!nextLevel;
  view.getChild('text_tips').text = nextLevel ? missingText(needed - points, level + 1) : '';
}

/** How much the player must pay to reach a VIP level, or in the Spanish version, how many points he lacks. */
function missingText(points: number, level: number): string {
  if (GameConfig.language === GameConfig.LanguageVersion_ES_ES)
    return TemplateReader.getLanguageById2(POINTS_MISSING_TEXT, points, level);
  const money = points / POINTS;
  return CharData.isColorGoldSwitch()
    ? TemplateReader.getLanguageById2(COLOR_GOLD_MISSING_TEXT, CharData.getRMBExchangeColorGold(money), level)
    : TemplateReader.getLanguageById2(MONEY_MISSING_TEXT, Math.ceil(money), level);
}
