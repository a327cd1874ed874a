import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { RechargeTab } from '../../core/RechargeTab';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import { ActivityPayEveryDayLogic } from '../ActivityPayEveryDayLogic';
import { drawDayBox, drawDayBoxes, drawGoalCard } from '../offerCard';
import { payingDays } from '../payingDays';

const TODAY_OF = 108545;
const COLOUR_GOLD_TODAY_OF = 108546;
/** The page of the recharge window that sells colour gold. */
const ALL_DONE = 110161;

/** A small payment every day, with a reward each time and a prize for the whole run. */
export class ActivityPayEveryDay extends ActivityPage<'Activity/PayEveryday'> {
  protected override readonly place = 'courtyard';
  protected override readonly hero = 3005;

  constructor() {
    super('Activity/PayEveryday', [GameEventType.RECHARGE_UPDATA]);
  }

  refresh(activity: ActivityInfo): void {
    const { dayTarget, today, nowDay, phasetarget } = payingDays(activity);
    const [prize] = phasetarget;
    if (!today || !prize) return;
    const { activityId, planId, temActivityDefine: define } = activity;
    const claim = (id: number) => ActivityLogic.sendGetReward(activityId, id);
    const isOver = nowDay === dayTarget.length && today.status === CLAIMED;
    const inColourGold = CharData.isColorGoldSwitch();
    const amount = inColourGold ? CharData.getRMBExchangeColorGold : Number;
    const paid = TemplateReader.getLanguageById2(
      inColourGold ? COLOUR_GOLD_TODAY_OF : TODAY_OF,
      ComFunConfig.frameColorCurrAndNeed3(amount(today.count), amount(today.goal)),
    );
    const done = TemplateReader.getLanguageById(isOver ? ALL_DONE : Text.TODAY_REACHED);
    drawGoalCard(
      this.view.getChild('com_goal'),
      {
        title: `${TemplateReader.getLanguageById2(Text.DAY, nowDay)}: ${String(today.row.target)}`,
        progress: today.status === WAITING ? paid : done,
        rewards: String(today.row.rewards),
        status: today.status,
      },
      {
        title: (inColourGold && define.jump_name2) || define.jump_name || undefined,
        go: () => void openPanel(PanelManageIdx.RECHARGE_DLG, inColourGold ? { tab: RechargeTab.COLOUR_GOLD } : {}),
      },
      () => claim(today.id),
    );
    const part = this.view.getChild('com_days');
    drawDayBoxes(
      part.getChild('lst_box'),
      dayTarget.map(({ row }, at) => ({
        title: TemplateReader.getLanguageById2(Text.DAY, at + 1),
        rewards: String(row.rewards),
        status: at + 1 < nowDay ? CLAIMED : at + 1 === nowDay ? today.status : WAITING,
      })),
      (index) => claim(dayTarget[index].id),
    );
    const bar = part.getChild('bar_rewards');
    bar.max = Math.max(dayTarget.length - 1, 1);
    bar.value = Math.max(nowDay - (today.status === CLAIMED ? 1 : 2), 0);
    ComSlot.setComSlot(part.getChild('comslot_gift'), splitList(prize.row.rewards as string)[0]).setReceive(isOver);
    const isFreeTaken = ActivityPayEveryDayLogic.isFreeTaken(planId);
    drawDayBox(
      this.view.getChild('btn_free'),
      { title: TemplateReader.getLanguageById(Text.FREE), rewards: '', status: isFreeTaken ? CLAIMED : CLAIMABLE },
      () => PlayerLogic.sendGetFreeBox(planId),
    );
  }
}
