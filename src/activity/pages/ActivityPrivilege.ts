import { getRYTXTimeText } from '../gloryTexts';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { RechargeTab } from '../../core/RechargeTab';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import { GloryState } from '../privilegeRules';
import { ActivityPrivilegeLogic } from '../ActivityPrivilegeLogic';
import { firstRows } from '../activityRows';
import { drawGoalCard } from '../offerCard';
import { drawSaleButton } from '../stateButton';

/** Kind of reward in a claim: the daily gift. */
const DAILY_GIFT = 2;

/** Tabs, and pages of the controller `c_style`. */
enum Tab {
  GLORY,
  DAILY_GIFT,
}

/** The glory privilege, and the daily gift for owners of the privilege card. */
export class ActivityPrivilege extends ActivityPage<'Activity/Privilege'> {
  protected override readonly background = 'throne';
  protected override readonly hero = 1205;

  constructor() {
    super('Activity/Privilege', [GameEventType.ACTIVITY_PRIVILEGE]);
    this.view
      .getChild('btn_go')
      .onClick(this, () => void openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.CARDS }));
  }

  /** Draws the offer of the glory privilege, and the daily gift. Only owners of the privilege card see the gift. */
  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const { open: ownsCard } = ActivityPrivilegeLogic.inst.m_data;
    if (!ownsCard) view.setPage('c_style', Tab.GLORY);
    const tabs = view.getChild('lst_tab');
    tabs.visible = !!ownsCard;
    tabs.rowAt(Tab.DAILY_GIFT)?.showRedPoint(ActivityPrivilegeLogic.isShowRedDot());
    this.drawGlory(activity);
    this.drawDailyGift(activity);
  }

  private drawGlory({ activityId }: ActivityInfo): void {
    const { stateRYTX, invalidTimeRYTX: endTime, isGetPrerogativeTime: endOfGift } = ActivityPrivilegeLogic.inst.m_data;
    // A player who got the privilege as a gift can still buy it.
    const hasBought = stateRYTX === GloryState.RUNNING && endTime !== endOfGift;
    const button = this.view.getChild('com_glory').getChild('btn_buy2');
    button.visible = !hasBought;
    drawSaleButton(button, WAITING, { product: GameDataConfig.RECHARGE_ID_2120030, ext: String(activityId) });
  }

  /** Draws the daily gift for the player's level. Players below the first level of the table get the first gift. */
  private drawDailyGift(activity: ActivityInfo): void {
    const { open: ownsCard, whether: isClaimedToday } = ActivityPrivilegeLogic.inst.m_data;
    const canClaim = ownsCard && !isClaimedToday;
    const gift = firstRows(activity)
      .filter((row, index) => index === 0 || Number(row.sectionlv) <= CharData.lv)
      .at(-1);
    const goal = {
      title: TemplateReader.getLanguageById(Text.REWARDS),
      progress: '',
      rewards: String(gift?.rewards ?? ''),
      status: canClaim ? CLAIMABLE : WAITING,
    };
    // Only owners of the card see the gift. If they must wait for it, they have claimed that of today.
    const buttonWhileWaiting = { title: TemplateReader.getLanguageById(Text.CLAIMED), go: null };
    const claim = () => ActivityPrivilegeLogic.sendGetReward(DAILY_GIFT);
    drawGoalCard(this.view.getChild('com_daily'), goal, buttonWhileWaiting, claim);
  }

  /** Updates the time until the next daily gift, and the time until the glory privilege ends. */
  override tick(activity: ActivityInfo): void {
    super.tick(activity);
    const data = ActivityPrivilegeLogic.inst.m_data;
    const secondsLeft = Math.ceil(data.nextTime - CharData.getCurServerTime());
    // `whether` is 1 when today's gift is claimed.
    const isNextGiftDue = data.whether && secondsLeft <= 0;
    if (isNextGiftDue) this.offerNextGift(activity);
    const { view } = this;
    // Read only now, because `offerNextGift` changes `whether`.
    const isClaimedToday = !!data.whether;
    view.getChild('com_daily').getChild('text_pay').text = isClaimedToday ? ComFunConfig.frameTime(secondsLeft) : '';
    view.getChild('com_glory').getChild('text_time2').text = getRYTXTimeText();
  }

  private offerNextGift(activity: ActivityInfo): void {
    ActivityPrivilegeLogic.inst.m_data.whether = 0;
    this.refresh(activity);
  }
}
