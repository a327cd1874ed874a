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
import { GloryState } from '../ActivityPrivilegeData';
import { ActivityPrivilegeLogic } from '../ActivityPrivilegeLogic';
import { firstRows } from '../activityRows';
import { drawGoalCard } from '../offerCard';
import { drawSaleButton } from '../stateButton';

const DAILY_REWARD = 2;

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

  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const { open, whether, stateRYTX, invalidTimeRYTX, isGetPrerogativeTime } = ActivityPrivilegeLogic.inst.m_data;
    if (!open) view.setPage('c_style', 0);
    const tabs = view.getChild('lst_tab');
    tabs.visible = !!open;
    tabs.rowAt(1)?.showRedPoint(ActivityPrivilegeLogic.isShowRedDot());

    // A player who got the privilege as a gift can still buy it.
    const holds = stateRYTX === GloryState.RUNNING && invalidTimeRYTX !== isGetPrerogativeTime;
    const glory = view.getChild('com_glory');
    glory.getChild('btn_buy2').visible = !holds;
    drawSaleButton(glory.getChild('btn_buy2'), WAITING, {
      product: GameDataConfig.RECHARGE_ID_2120030,
      ext: String(activity.activityId),
    });

    const reward = firstRows(activity)
      .filter((row, at) => !at || Number(row.sectionlv) <= CharData.lv)
      .at(-1);
    const waits = open && !whether;
    drawGoalCard(
      view.getChild('com_daily'),
      {
        title: TemplateReader.getLanguageById(Text.REWARDS),
        progress: '',
        rewards: String(reward?.rewards ?? ''),
        status: waits ? CLAIMABLE : WAITING,
      },
      { title: TemplateReader.getLanguageById(Text.CLAIMED), go: null },
      () => ActivityPrivilegeLogic.sendGetReward(DAILY_REWARD),
    );
  }

  override tick(activity: ActivityInfo): void {
    super.tick(activity);
    const data = ActivityPrivilegeLogic.inst.m_data;
    const secondsLeft = Math.ceil(data.nextTime - CharData.getCurServerTime());
    if (data.whether && secondsLeft <= 0) {
      data.whether = 0;
      this.refresh(activity);
    }
    const { view } = this;
    view.getChild('com_daily').getChild('text_pay').text = data.whether ? ComFunConfig.frameTime(secondsLeft) : '';
    view.getChild('com_glory').getChild('text_time2').text = ActivityPrivilegeLogic.getRYTXTimeText();
  }
}
