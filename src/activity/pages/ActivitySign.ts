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
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { ActivitySignLogic } from '../ActivitySignLogic';
import { getDataByPanelID } from '../heldActivities';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const DAYS_SIGNED_TEXT = 108051;
const VIP_TEXT = 108053;
const ASK_RECHARGE_TEXT = 108295;
const NOT_NOW_TEXT = 1106034;

enum Day {
  SIGNED,
  NOW,
  LATER,
  AGAIN,
  AFTER_RECHARGE,
}

enum Box {
  CLAIMABLE,
  LATER,
  TAKEN,
}

/** The days of a sign-in cycle with their rewards, and a reward box for the total number of days. */
export class ActivitySign extends ActivityPage<'Welfare/Sign'> {
  protected override readonly background = 'throne';
  protected override readonly hero = 1003;
  private readonly logic = ActivitySignLogic.inst;

  constructor() {
    super('Welfare/Sign', [GameEventType.ACTIVITY_SIGN_UPDATE]);
    this.view.getChild('com_box').getChild('Sign_Reward').onClick(this, this.pressBox);
  }

  override onDisplay(record: ActivityParam): boolean {
    this.logic.m_isPopPanel = false;
    return super.onDisplay(record);
  }

  private stateOf(day: number, reward: string): Day {
    const { m_signValue: signed, m_isSign, m_rechargeState } = this.logic;
    if (day > signed) return day === signed + 1 && !m_isSign ? Day.NOW : Day.LATER;
    if (day < signed || !m_isSign || !ActivitySignLogic.checkItemCanAgain(reward)) return Day.SIGNED;
    return [Day.AFTER_RECHARGE, Day.AGAIN][m_rechargeState] ?? Day.SIGNED;
  }

  refresh(): void {
    const { view, logic } = this;
    const rows = TemplateReader.getTemplateArray(TemplateReader.SIGN_DAY);
    const firstRow = logic.getTemInitID();
    view.getChild('text_value').text = TemplateReader.getLanguageById2(DAYS_SIGNED_TEXT, logic.m_signValue);
    const list = view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Welfare/Sign.lst_item_item'>) => {
      const day = logic.firstDay + index;
      const { rewards, viplv } = rows[firstRow - 1 + index];
      const state = this.stateOf(day, rewards);
      item.name = `day_${index + 1}`;
      item.setPage('cState', state);
      item.getChild('title').text = TemplateReader.getLanguageById2(Text.DAY, day);
      ComSlot.setComSlot(item.getChild('com_slot'), rewards)
        .setReceive(state === Day.SIGNED)
        .setOnClick(false);
      item.getChild('text_vip').text = viplv ? TemplateReader.getLanguageById2(VIP_TEXT, viplv) : '';
      item.showRedPoint(state === Day.NOW || state === Day.AGAIN);
      item.offAll(this);
      item.onClick(this, () => this.pressDay(state, rewards));
    });
    list.numItems = Math.min(ActivitySignLogic.MAX_SIGN_CYCLE, rows.length);
    this.drawBox();
  }

  private pressDay(state: Day, reward: string): void {
    const [type, id] = reward.split(':').map(Number);
    if (state === Day.AGAIN) ActivitySignLogic.sendSign();
    else if (state === Day.AFTER_RECHARGE) this.askRecharge();
    else if (state !== Day.NOW) ComSlot.ShowItemInfo(type, id);
    else if (ActivityLogic.checkCanSDKSign(this.binding.m_activityId)) ActivitySignLogic.sendSign();
    else prompt(NOT_NOW_TEXT);
  }

  private askRecharge(): void {
    const rebate = getDataByPanelID(ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE);
    const go = () => {
      const host = ActivityLogic.inst.getPanelIDByPanelID(ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE);
      if (rebate?.isShow) openPanel(host, { panelID: ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE });
      else openPanel(PanelManageIdx.RECHARGE_DLG, { tab: 0 });
    };
    const content = TemplateReader.getLanguageById(ASK_RECHARGE_TEXT);
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content,
      okHandler: Callback.of(this, go),
    });
  }

  private get boxState(): Box {
    const { box, m_signBoxID, m_signValue } = this.logic;
    if (!box || m_signBoxID >= box.times) return Box.TAKEN;
    return m_signValue >= box.times ? Box.CLAIMABLE : Box.LATER;
  }

  private drawBox(): void {
    const { box, m_signValue } = this.logic;
    const part = this.view.getChild('com_box');
    part.visible = !!box;
    if (!box) return;
    part.getChild('text_value_reward').text = ComFunConfig.frameColorCurrAndNeed(m_signValue, box.times);
    fillRewards(part.getChild('lst_box'), box.rewards);
    const chest = part.getChild('Sign_Reward');
    const state = this.boxState;
    chest.setPage('cState', state);
    chest.showRedPoint(state === Box.CLAIMABLE, 0, -14, 14);
    for (const name of ['box', 'bg'] as const) {
      const movement = chest.getTransition(name);
      if (state !== Box.CLAIMABLE) movement.stop(true, false);
      else if (!movement.playing) movement.play(undefined, -1);
    }
  }

  private pressBox(): void {
    if (this.boxState === Box.CLAIMABLE) ActivitySignLogic.sendGetSignBox();
    else openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { rewardsInfo: this.logic.box?.rewards });
  }
}
