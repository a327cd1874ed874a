import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { DAY } from '../../core/day';
import { GameEventType } from '../../core/GameEventType';
import { HeadFrame } from '../../core/HeadFrame';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityBackMVLogic, RebateStatus } from '../ActivityBackMVLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { drawStateButton } from '../stateButton';

const { RESOURCE_ID_GOLD } = GameDataConfig;
// Kinds of requests
const STATUS_REQUEST = 1;
const CLAIM_OF_FIRST = 2;
const DAYS_COME_TEXT = 110324;
const PAID_TEXT = 110325;
const PAID_BACK_TEXT: TextId = 110326;
const NONE_TEXT: TextId = 110330;
const PAY_MORE_TEXT: TextId = 110331;
const REWARD_TITLES: readonly TextId[] = [110341, 110342];
/** Index of the reward for what the player had paid before his absence. The other reward is a gift for his return. */
const REBATE = 0;

/** Rebate and reward for players who have come back to the game. */
export class ActivityBackMV extends ActivityPage<'Welfare/Back_MV'> {
  protected override readonly background = 'courtyard';
  protected override readonly hero = 1001;

  constructor() {
    super('Welfare/Back_MV', [GameEventType.EVENT_GET_BACKMV_INFO]);
  }

  override onDisplay(record: ActivityParam): boolean {
    const isShown = super.onDisplay(record);
    if (isShown) this.onNewDay();
    return isShown;
  }

  protected override onNewDay(): void {
    ActivityBackMVLogic.sendGetyBackMVInfo(STATUS_REQUEST);
  }

  /** Shows the time until the rewards can no longer be claimed, which may be earlier than the end of the activity. */
  override tick({ endTime }: ActivityInfo): void {
    const end = endTime > 0 ? Math.min(ActivityBackMVLogic.end, endTime) : ActivityBackMVLogic.end;
    const secondsLeft = Math.max(end - CharData.time, 0);
    this.view.getChild('com_head').getChild('text_time').text =
      secondsLeft > DAY
        ? TemplateReader.getLanguageById2(Text.DAYS_LEFT, Math.ceil(secondsLeft / DAY))
        : TemplateReader.getLanguageById2(Text.ENDS_IN, ComFunConfig.frameTime(secondsLeft));
  }

  /**
   * Draws the rebate in gold and the gift. The rebate is for players who have paid enough since their return, the gift
   * also for those who have come on enough days. The player's days and payments are shown above them.
   */
  refresh(): void {
    const { inst: rebate, secondReward: gift } = ActivityBackMVLogic;
    const progress = this.view.getChild('com_state');
    progress.getChild('text_signNum').text = TemplateReader.getLanguageById2(DAYS_COME_TEXT, rebate.m_days);
    progress.getChild('img_rechargeNum').text = TemplateReader.getLanguageById2(PAID_TEXT, rebate.m_money);
    const rewards = [
      { reward: `${ComSlot.ITEM}:${RESOURCE_ID_GOLD}:${rebate.m_backMoney}`, status: rebate.m_status1 },
      { reward: gift, status: rebate.m_status2 },
    ];
    const list = this.view.getChild('lst_tab');
    list.setRenderer(this, (index: number, item: UiOf<'Welfare/Back_MV.lst_tab_item'>) => {
      const { reward, status } = rewards[index];
      item.getChild('title').text = TemplateReader.getLanguageById(REWARD_TITLES[index]);
      ComSlot.setComSlot(item.getChild('com_diamond'), reward);
      // The gift includes a frame for the player's portrait.
      const frame = item.getChild('com_frame');
      frame.visible = index !== REBATE;
      PlayerHeadFrameLogic.updateHead(frame, `${CharData.getHeadId}:${HeadFrame.HOMECOMER}`);
      // The button always says "claim". If the reward cannot be claimed yet, `claim` shows the reason.
      const claim = () => this.claim(index);
      const buttonWhileWaiting = { title: TemplateReader.getLanguageById(Text.CLAIM), go: claim };
      drawStateButton(item.getChild('btn_receive'), status, buttonWhileWaiting, claim);
    });
    list.numItems = rewards.length;
  }

  /** Claims a reward, or shows why the player cannot have it. */
  private claim(index: number): void {
    const { m_status, m_money } = ActivityBackMVLogic.inst;
    const hasPaidEnough = m_money > ActivityBackMVLogic.leastMoney;
    if (!ActivityBackMVLogic.showBackMV()) prompt(Text.IS_OVER);
    else if (m_status === RebateStatus.PAID_BACK) prompt(PAID_BACK_TEXT);
    else if (m_status === RebateStatus.NONE) prompt(NONE_TEXT);
    else if (index === REBATE && !hasPaidEnough) prompt(PAY_MORE_TEXT);
    else ActivityBackMVLogic.sendGetyBackMVInfo(CLAIM_OF_FIRST + index);
  }
}
