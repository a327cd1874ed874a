import { hasGold } from '../hasGold';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { itemName } from '../../core/names';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { GOLD_FOR_MISSING_TOKEN, WHEEL_TOKEN } from './wheelRules';

// Draws at the wheel cost tokens or, if the player has too few, gold.

const { RESOURCE_ID_GOLD } = GameDataConfig;
export const DRAWS_OF_TEN = 10;
const PAY_FOR_MISSING_TEXT = 1106008;

const ownedTokens = () => CharData.getResValue(WHEEL_TOKEN);

/** Shows the prices of one draw and of ten: in tokens if the player has any, otherwise in gold. */
export function showPrices(view: UiOf<'RecruitLimitedTime/RecruitLimitedTime'>): void {
  const hasTokens = ownedTokens() > 0;
  const currencyIcon = ComFunConfig.getIconUrl(hasTokens ? WHEEL_TOKEN : RESOURCE_ID_GOLD);
  view.getChild('lod_cost').url = currencyIcon;
  view.getChild('lod_cost1').url = currencyIcon;
  view.getChild('text_num1').text = String(hasTokens ? 1 : numberSetting(Setting.WHEEL_PRICE));
  view.getChild('text_num2').text = String(hasTokens ? DRAWS_OF_TEN : numberSetting(Setting.WHEEL_PRICE_OF_TEN));
}

/** Calls `draw` if the player can pay for one draw. */
export function payForOne(draw: () => void): void {
  if (ownedTokens() || hasGold(numberSetting(Setting.WHEEL_PRICE))) draw();
}

/** Calls `draw` if the player can pay for ten draws. If he has some tokens, asks before gold replaces the others. */
export function payForTen(draw: () => void): void {
  const missingTokens = Math.max(DRAWS_OF_TEN - ownedTokens(), 0);
  const payGold = (gold: number) => {
    if (hasGold(gold)) draw();
  };
  const hasNoTokens = missingTokens === DRAWS_OF_TEN;
  if (!missingTokens) draw();
  else if (hasNoTokens) payGold(numberSetting(Setting.WHEEL_PRICE_OF_TEN));
  else {
    const gold = GOLD_FOR_MISSING_TOKEN * missingTokens;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      // The question closes if the number of tokens changes, because the price depends on it.
      about: ownedTokens,
      content: TemplateReader.getLanguageById2(PAY_FOR_MISSING_TEXT, gold, missingTokens, itemName(WHEEL_TOKEN)),
      okHandler: Callback.of(null, () => payGold(gold)),
    });
  }
}
