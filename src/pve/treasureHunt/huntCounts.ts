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
import { VipData } from '../../shop/VipData';
import { VipLogic } from '../../shop/VipLogic';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { InstanceXBLogic } from './InstanceXBLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { COMBAT_TYPE_XUNBAO: REVIVALS } = BattleType;
const NEXT_IN_TEXT = 915007;
const BUY_REVIVALS_TEXT = 915017;
const REVIVAL_ALLOWANCE = 23;

const childOf = (view: UiComponent, name: string) => view.findChild(name) as UiObject;

/** Shows the points of power with the time until the next one, and a button to buy more. */
export function showPower(panel: ComponentBasis): void {
  const { view } = panel;
  const draw = () => {
    const { m_data } = InstanceXBLogic.inst;
    const wait = InstanceXBLogic.untilPower;
    (childOf(view, 'txt_times') as UiText).text = powerText(m_data?.curPower ?? 0);
    (childOf(view, 'text_time1') as UiText).text = wait
      ? TemplateReader.getLanguageById2(NEXT_IN_TEXT, ComFunConfig.frameTimeFM(wait))
      : '';
  };
  draw();
  GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, panel, draw);
  GameEventManager.on(GameEventType.INSTANCE_XB_UPDATE, panel, draw);
  const more = childOf(view, 'btn_add') as UiButton;
  more.offAll(panel);
  more.onClick(panel, () => InstanceXBLogic.inst.onClickAdd());
}

/** Colours the points of power: green if they are full, red if there are none. */
function powerText(power: number): string {
  const most = numberSetting(Setting.MOST_HUNT_POWER);
  const color = power >= most ? GameDataConfig.RGB_C_GREEN : power ? '' : GameDataConfig.RGB_C_RED;
  return `${color ? ComFunConfig.frameColor(power, color) : power}/${most}`;
}

/** Shows the revivals left today, and a button to buy more when there are none. */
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

export function buyRevivals(): void {
  const allowed = VipData.getVipAnyTimes(REVIVAL_ALLOWANCE);
  const bought = VipData.getBuyCount(REVIVALS);
  const ask = (content: string, onConfirm: (() => void) | null = null) =>
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: onConfirm ? MessageBoxKind.QUESTION : MessageBoxKind.NOTICE,
      title: TemplateReader.getLanguageById(Text.NOTICE),
      about: () => VipData.getBuyCount(REVIVALS),
      content,
      okHandler: onConfirm && Callback.of(null, onConfirm),
    });
  if (allowed > bought) {
    const price = TemplateReader.getPurchaseCost(REVIVALS, bought);
    const each = TemplateReader.getTemplateById(TemplateReader.PURCHASE, REVIVALS)?.time ?? 1;
    ask(TemplateReader.getLanguageById2(BUY_REVIVALS_TEXT, price, each), () =>
      VipLogic.sendCampaignTogetherBuyPurchase(REVIVALS),
    );
  } else if (allowed !== -1 && VipData.getNextVipLv('buyXunBaoTimes2', allowed) !== -1) {
    ask(TemplateReader.getLanguageById(Text.MORE_WITH_HIGHER_VIP), () =>
      openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP }),
    );
  } else ask(TemplateReader.getLanguageById(Text.NONE_TO_BUY_TODAY));
}
