import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { RechargeTab } from '../../core/RechargeTab';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import type { UiText } from '../../engine/ui/UiText';
import { VipData } from '../../shop/vip/VipData';
import { VipLogic } from '../../shop/vip/VipLogic';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { InstanceXBLogic } from './InstanceXBLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { COMBAT_TYPE_XUNBAO: REVIVALS } = BattleType;
const NEXT_IN_TEXT = 915007;
const BUY_REVIVALS_TEXT = 915017;
/** Column of the VIP table with the limit. */
const REVIVAL_ALLOWANCE = 'buyXunBaoTimes2';
/** An allowance in the VIP table that no higher level raises. */
const FIXED_ALLOWANCE = -1;
/** Returned by `VipData.getNextVipLv` if no level allows more. */
const NO_LEVEL = -1;

const childOf = (view: UiComponent, name: string) => view.findChild(name) as UiObject;

/** Shows the points of power with the time until the next one, and a button to buy more. Keeps them up to date. */
export function showPower(panel: ComponentBasis): void {
  const { view } = panel;
  const draw = () => {
    const { m_data } = InstanceXBLogic.inst;
    const { untilPower: secondsUntilNext } = InstanceXBLogic;
    (childOf(view, 'txt_times') as UiText).text = powerText(m_data?.curPower ?? 0);
    (childOf(view, 'text_time1') as UiText).text = secondsUntilNext
      ? TemplateReader.getLanguageById2(NEXT_IN_TEXT, ComFunConfig.frameTimeFM(secondsUntilNext))
      : '';
  };
  draw();
  GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, panel, draw);
  GameEventManager.on(GameEventType.INSTANCE_XB_UPDATE, panel, draw);
  const buyButton = childOf(view, 'btn_add') as UiButton;
  buyButton.offAll(panel);
  buyButton.onClick(panel, () => InstanceXBLogic.inst.onClickAdd());
}

/** Points of power such as "64/100". They are green if power is full, and red if there are none. */
function powerText(power: number): string {
  const mostPower = numberSetting(Setting.MOST_HUNT_POWER);
  if (power >= mostPower) return `${ComFunConfig.frameColor(power, GameDataConfig.RGB_C_GREEN)}/${mostPower}`;
  if (!power) return `${ComFunConfig.frameColor(power, GameDataConfig.RGB_C_RED)}/${mostPower}`;
  return `${power}/${mostPower}`;
}

/** Shows the revivals left today, and a button to buy more when there are none. Keeps them up to date. */
export function showRevivals(panel: ComponentBasis): void {
  const { view } = panel;
  const buyButton = childOf(view, 'btn_add2') as UiButton;
  const draw = () => {
    const revivalsLeft = VipData.getSurplusValue(REVIVALS);
    (childOf(view, 'txt_times2') as UiText).text = ComFunConfig.frameColorCurrAndNeed3(
      revivalsLeft,
      VipData.getFreeValue(REVIVALS),
    );
    buyButton.visible = childOf(view, 'img_add').visible = !revivalsLeft;
  };
  draw();
  GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, panel, draw);
  buyButton.offAll(panel);
  buyButton.onClick(panel, buyRevivals);
}

export const hasRevival = (): boolean => VipData.getSurplusValue(REVIVALS) > 0;

/**
 * Offers to buy a revival. When the player has bought all that his VIP level allows today, tells him whether a higher
 * level allows more.
 */
export function buyRevivals(): void {
  const purchasesAllowed = VipData.getVipAnyTimes(REVIVAL_ALLOWANCE);
  const purchasesToday = VipData.getBuyCount(REVIVALS);
  if (purchasesAllowed > purchasesToday) offerRevival(purchasesToday);
  else if (canVipRaise(purchasesAllowed))
    showQuestion(TemplateReader.getLanguageById(Text.MORE_WITH_HIGHER_VIP), () =>
      openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP }),
    );
  else showQuestion(TemplateReader.getLanguageById(Text.NONE_TO_BUY_TODAY));
}

function offerRevival(purchasesToday: number): void {
  const price = TemplateReader.getPurchaseCost(REVIVALS, purchasesToday);
  const revivalsPerPurchase = TemplateReader.getTemplateById(TemplateReader.PURCHASE, REVIVALS)?.time ?? 1;
  showQuestion(TemplateReader.getLanguageById2(BUY_REVIVALS_TEXT, price, revivalsPerPurchase), () =>
    VipLogic.sendCampaignTogetherBuyPurchase(REVIVALS),
  );
}

/** Whether a higher VIP level allows more purchases of revivals than this number. */
const canVipRaise = (allowance: number): boolean =>
  allowance !== FIXED_ALLOWANCE && VipData.getNextVipLv(REVIVAL_ALLOWANCE, allowance) !== NO_LEVEL;

/** Asks the player something about revivals. Without `onConfirm` it is only a message. */
function showQuestion(content: string, onConfirm: (() => void) | null = null): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: onConfirm ? MessageBoxKind.QUESTION : MessageBoxKind.NOTICE,
    title: TemplateReader.getLanguageById(Text.NOTICE),
    // The box closes when this number changes, because the price depends on it.
    about: () => VipData.getBuyCount(REVIVALS),
    content,
    okHandler: onConfirm && Callback.of(null, onConfirm),
  });
}
