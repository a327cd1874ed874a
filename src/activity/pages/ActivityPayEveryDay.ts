import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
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
import { drawDayBox, drawDayBoxes } from '../offerCard';
import { byPrize, payingDays } from '../payingDays';
import { isStart } from '../runningActivities';
import { toRecharge } from '../targetRow';
import { drawToday } from '../todayCard';

const TODAY_OF_TEXT = 108545;
const COLOUR_GOLD_TODAY_OF_TEXT = 108546;
const COLOUR_GOLD_MORE_TEXT = 108547;
const COLOUR_GOLD_REACHED_TEXT = 110160;

/** A reward for a small payment every day, and a prize for paying on all days. */
export class ActivityPayEveryDay extends ActivityPage<'Activity/PayEveryday'> {
  protected override readonly background = 'courtyard';
  protected override readonly hero = 3005;

  constructor() {
    super('Activity/PayEveryday', [GameEventType.RECHARGE_UPDATA]);
  }

  refresh(activity: ActivityInfo): void {
    const days = payingDays(activity, byPrize);
    const { dayTarget, today, nowDay, isOver, phasetarget } = days;
    const [prize] = phasetarget;
    if (!today || !prize) return;
    const { activityId, temActivityDefine: define } = activity;
    const claim = (id: number) => ActivityLogic.sendGetReward(activityId, id);
    const inColourGold = CharData.isColorGoldSwitch();
    const amount = inColourGold ? CharData.getRMBExchangeColorGold : Number;
    const [paid, goal] = [amount(today.count), amount(today.goal)];
    const missing = [
      TemplateReader.getLanguageById2(
        inColourGold ? COLOUR_GOLD_TODAY_OF_TEXT : TODAY_OF_TEXT,
        ComFunConfig.frameColorCurrAndNeed3(paid, goal),
      ),
      TemplateReader.getLanguageById2(inColourGold ? COLOUR_GOLD_MORE_TEXT : Text.RECHARGE_MORE, goal - paid),
    ];
    drawToday(
      this.view.getChild('com_goal'),
      activity,
      days,
      missing.join(' · '),
      {
        title: (inColourGold && define.jump_name2) || define.jump_name || TemplateReader.getLanguageById(Text.RECHARGE),
        go: toRecharge,
      },
      inColourGold ? COLOUR_GOLD_REACHED_TEXT : Text.TODAY_REACHED,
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
    const freeStatus = ActivityPayEveryDayLogic.isFreeTaken(activity) ? CLAIMED : CLAIMABLE;
    drawDayBox(
      this.view.getChild('btn_free'),
      {
        title: TemplateReader.getLanguageById(Text.FREE),
        rewards: '',
        status: isStart(activityId) ? freeStatus : WAITING,
      },
      () => PlayerLogic.sendGetFreeBox(ActivityPayEveryDayLogic.boxOf(activity)),
    );
  }
}
