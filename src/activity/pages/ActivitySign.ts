import { firstDay, nextBox, rowsOfCycle } from '../signCycle';
import { getPanelIDByPanelID } from '../runningActivities';
import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { nameItem } from '../../items/names';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { drawPrize } from '../../ui/widgets/drawPrize';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { ActivitySignLogic } from '../ActivitySignLogic';
import { SecondClaim } from '../signRules';
import { getDataByPanelID } from '../heldActivities';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const DAYS_SIGNED_TEXT = 108051;
const VIP_TEXT = 108053;
const ASK_RECHARGE_TEXT = 108295;
const NOT_NOW_TEXT = 1106034;

/** Pages of the controller `cState` of a day. */
enum Day {
  SIGNED,
  NOW,
  LATER,
  /** Today's reward can be claimed a second time, because the player has recharged. */
  AGAIN,
  /** Today's reward can be claimed a second time if the player recharges. */
  AFTER_RECHARGE,
}

/** Pages of the controller `cState` of the reward box. */
enum Box {
  CLAIMABLE,
  LATER,
  TAKEN,
}

const DAY_ROW = 'ui://Welfare/sign_day';
const PRIZE_ROW = 'ui://Welfare/sign_prize';

type DayItem = UiOf<'Welfare/sign_day'>;

/**
 * The seven days of a sign-in cycle with their rewards, and a reward box for the total number of days. The player signs
 * in by a tap on the day. After a recharge, he can claim the reward of the day a second time.
 */
export class ActivitySign extends ActivityPage<'Welfare/Sign'> {
  protected override readonly background = 'throne';
  private readonly logic = ActivitySignLogic.inst;

  constructor() {
    super('Welfare/Sign', [GameEventType.ACTIVITY_SIGN_UPDATE]);
    this.view.getChild('com_box').getChild('Sign_Reward').onClick(this, this.pressBox);
  }

  override onDisplay(record: ActivityParam): boolean {
    this.logic.m_isPopPanel = false;
    return super.onDisplay(record);
  }

  /** Called when the page opens and after each change: draws the seven days of the current sign-in cycle. */
  refresh(): void {
    const { view, logic } = this;
    const rows = rowsOfCycle(logic);
    view.getChild('text_value').text = TemplateReader.getLanguageById2(DAYS_SIGNED_TEXT, logic.m_signValue);

    const list = view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: DayItem) => {
      item.name = `day_${index + 1}`;
      this.drawDay(item, firstDay(logic) + index, rows[index]);
    });
    // The reward of the last day is the best one, so its row also has a large picture of it.
    const lastIndex = rows.length - 1;
    list.itemProvider = (index) => (index === lastIndex ? PRIZE_ROW : DAY_ROW);
    list.numItems = rows.length;
    const prizeDay = list.children[lastIndex] as UiOf<'Welfare/sign_prize'>;
    drawPrize(prizeDay.getChild('com_prize'), rows[lastIndex].rewards);
    this.drawBox();
  }

  /** Draws a day with its reward, and the VIP level that the table names for this day. */
  private drawDay(item: DayItem, day: number, { rewards, viplv: vipLevel }: { rewards: string; viplv: number }): void {
    const state = this.stateOf(day, rewards);
    const isClaimed = state === Day.SIGNED || state === Day.AFTER_RECHARGE;
    item.setPage('cState', state);
    item.getChild('title').text = TemplateReader.getLanguageById2(Text.DAY, day);
    ComSlot.setComSlot(item.getChild('com_slot'), rewards).setReceive(isClaimed).setOnClick(false);
    nameItem(item.getChild('text_name'), itemRow(rewards.split(':')[1]));
    item.getChild('text_vip').text = vipLevel ? TemplateReader.getLanguageById2(VIP_TEXT, vipLevel) : '';
    item.showRedPoint(state === Day.NOW || state === Day.AGAIN);
    item.offAll(this);
    item.onClick(this, () => this.pressDay(state, rewards));
  }

  /** State of a day. Today's reward can be claimed a second time if the player recharges. */
  private stateOf(day: number, reward: string): Day {
    const { m_signValue: signedDays, m_isSign: hasSignedToday, m_rechargeState: secondClaim } = this.logic;
    const currentDay = hasSignedToday ? signedDays : signedDays + 1;
    if (day > currentDay) return Day.LATER;
    if (day < currentDay) return Day.SIGNED;
    if (!hasSignedToday) return Day.NOW;
    const canBeClaimedTwice = ActivitySignLogic.checkItemCanAgain(reward);
    if (!canBeClaimedTwice) return Day.SIGNED;
    if (secondClaim === SecondClaim.AFTER_RECHARGE) return Day.AFTER_RECHARGE;
    return secondClaim === SecondClaim.NOW ? Day.AGAIN : Day.SIGNED;
  }

  /** Draws the reward box for the total number of signed days. It moves while it can be claimed. */
  private drawBox(): void {
    const { box } = this;
    const { m_signValue: signedDays } = this.logic;
    const area = this.view.getChild('com_box');
    area.visible = !!box;
    if (!box) return;
    area.getChild('text_value_reward').text = ComFunConfig.frameColorCurrAndNeed(signedDays, box.times);
    fillRewards(area.getChild('lst_box'), box.rewards);

    const chest = area.getChild('Sign_Reward');
    const isClaimable = this.boxState === Box.CLAIMABLE;
    chest.setPage('cState', this.boxState);
    // Moves the red dot to the corner of the picture, which is smaller than its area.
    chest.showRedPoint(isClaimable, 0, -14, 14);
    for (const name of ['box', 'bg'] as const) {
      const movement = chest.getTransition(name);
      if (!isClaimable) movement.stop(true, false);
      else if (!movement.playing) movement.repeat();
    }
  }

  private get box() {
    return nextBox(this.logic.m_signBoxID);
  }

  private get boxState(): Box {
    const { box } = this;
    const { m_signBoxID: daysOfLastBox, m_signValue: signedDays } = this.logic;
    if (!box || daysOfLastBox >= box.times) return Box.TAKEN;
    return signedDays >= box.times ? Box.CLAIMABLE : Box.LATER;
  }

  /** Signs in, or claims today's reward once more after a recharge. Other days only describe their reward. */
  private pressDay(state: Day, reward: string): void {
    const [type, id] = reward.split(':').map(Number);
    if (state === Day.AGAIN) ActivitySignLogic.sendSign();
    else if (state === Day.AFTER_RECHARGE) this.askRecharge();
    else if (state !== Day.NOW) ComSlot.ShowItemInfo(type, id);
    else if (ActivityLogic.checkCanSDKSign(this.binding.m_activityId)) ActivitySignLogic.sendSign();
    else prompt(NOT_NOW_TEXT);
  }

  /** Offers a recharge, which lets the player claim today's reward once more. Leads to the rebate while it runs. */
  private askRecharge(): void {
    const rebate = getDataByPanelID(ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE);
    const openRecharge = () => {
      const dialog = getPanelIDByPanelID(ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE);
      if (rebate?.isShow) openPanel(dialog, { panelID: ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE });
      else openPanel(PanelManageIdx.RECHARGE_DLG);
    };
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(ASK_RECHARGE_TEXT),
      okHandler: Callback.of(this, openRecharge),
    });
  }

  private pressBox(): void {
    if (this.boxState === Box.CLAIMABLE) ActivitySignLogic.sendGetSignBox();
    else openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { rewardsInfo: this.box?.rewards });
  }
}
