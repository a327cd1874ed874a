import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { RewardsReply } from '../CampaginLogic';

const EXP_BAR_MS = 500;

/**
 * Shows how the battle has changed the player's level and experience. `CharData` still has the values before the
 * battle, and the reply those after it.
 */
export function showExp(view: UiOf<'Battle/CampaignOver'>, reply: RewardsReply, isAnimated: boolean): void {
  const { lv: oldLevel, exp: oldExp } = CharData;
  const bar = view.getChild('bar_exp');
  view.getChild('gp_exp').visible = true;
  view.getChild('text_lv').text = `lv.${oldLevel}`;
  const isHighestLevel = !expForLevel(oldLevel + 1);
  if (isHighestLevel) {
    bar.value = 100;
    return;
  }

  const newLevel = Math.max(oldLevel, reply.level);
  const newPercent = expPercent(reply.exp, newLevel);
  const hasNewLevel = newLevel > oldLevel;
  const beginNewLevel = () => {
    view.getChild('text_lv').text = `lv.${newLevel}`;
    bar.value = 0;
  };
  if (!isAnimated) {
    if (hasNewLevel) beginNewLevel();
    bar.value = newPercent;
    return;
  }

  // The bar grows from the old value to the new one.
  bar.value = expPercent(oldExp, oldLevel);
  Tween.clearAll(bar);
  const growToNewValue = () => void Tween.to(bar, { value: newPercent }, EXP_BAR_MS);
  if (!hasNewLevel) {
    growToNewValue();
    return;
  }
  // The bar fills up, and then begins again with the new level.
  const beginAgain = () => {
    beginNewLevel();
    growToNewValue();
  };
  Tween.to(bar, { value: 100 }, EXP_BAR_MS, undefined, Callback.of(null, beginAgain));
}

/** Experience that a player needs to reach a level; 0 if there is no such level. */
const expForLevel = (level: number): number =>
  Number(TemplateReader.getTemplateById(TemplateReader.USERLV, level)?.exp) || 0;

/** Experience of a player on a level, in percent of what he needs for the next one. */
function expPercent(exp: number, level: number): number {
  const needed = expForLevel(level + 1);
  return needed ? Math.floor((exp / needed) * 100) : 100;
}
