import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showRewards } from '../../ui/widgets/showRewards';
import { packRow } from './drumPacks';
import { STAR_PACK, UNLOCK_PACK } from '../drumPackKinds';

// The two packs on the page of the war drum: their contents, and the buttons that buy them. `drumPacks` says when
// players can buy them.

type DrumView = UiOf<'Temple/TempleDrumPart'>;

const PACKS = [
  { button: 'btn_buy1', list: 'lis_item1', fun: UNLOCK_PACK, contents: Setting.DRUM_PACK },
  { button: 'btn_buy2', list: 'lis_item2', fun: STAR_PACK, contents: Setting.DRUM_STAR_PACK },
] as const;

/** Connects the buttons once, when the page is created. */
export function bindPackButtons(view: DrumView): void {
  for (const { button: name, fun } of PACKS) {
    const button = view.getChild(name);
    const pack = packRow(fun);
    button.title = pack ? `${pack.symbol}${pack.num}` : '';
    button.onClick(view, () => pack && RechargeLogic.sendPlayerRechargeReq({ id: pack.id }));
  }
}

export function drawPackContents(view: DrumView): void {
  for (const { list, contents } of PACKS) fillRewards(view.getChild(list), TemplateReader.getGameConfig(contents));
}

/** Shows prices in colour gold, a currency that replaces money for some packs. */
export function updatePackPrices(view: DrumView): void {
  for (const { button, fun } of PACKS) {
    const pack = packRow(fun);
    if (!pack) continue;
    const { ColorGoldSwitchType_DEFAULT: anyPack } = ColorGoldSwitchType;
    CharData.updateColorGoldButton(anyPack, pack.id, view.getChild(button), pack.num);
  }
}

/** Shows the contents of a purchase if it was one of these packs. */
export function showBoughtPack(boughtId: number): void {
  for (const { fun, contents } of PACKS)
    if (boughtId && boughtId === packRow(fun)?.id) showRewards(TemplateReader.getGameConfig(contents));
}
