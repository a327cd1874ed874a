import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ActivityFeedbackLogic, GREAT, PACKS } from '../ActivityFeedbackLogic';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { isStart } from '../runningActivities';
import { drawStateButton } from '../stateButton';
import { offerRecharge, rechargeTitle } from './ActiveDailyGift';

const PACK_NAMES: TextId[] = [108426, 108427, 108428, 108429];
const PAID_TEXT = 108430;
const CLAIMS_LEFT_TEXT = 108431;
const OPEN_NOW_TEXT = 108439;
const CHOOSE_FIRST_TEXT = 1106144;

/** After each payment of a fixed amount, the player can choose one of four packs. */
export class ActivityFeedback extends ActivityPage<'Activity/DailyChoose'> {
  protected override readonly background = 'treasury';
  protected override readonly hero = 1018;
  private readonly logic = ActivityFeedbackLogic.inst;

  constructor() {
    super('Activity/DailyChoose', [GameEventType.PLAYER_LV_UPDATE, GameEventType.ACTIVITY_FEEDBACK_UPDATE]);
    this.view.getChild('lst_tab').on('clickitem', this, () => this.binding.update());
  }

  override onDisplay(record: ActivityParam): boolean {
    this.view.setPage('c_tab', 0);
    this.view.getChild('lst_rewards').selectedIndex = -1;
    return super.onDisplay(record);
  }

  refresh(activity: ActivityInfo): void {
    const { view, logic } = this;
    const hasGreat = logic.isShowDCHK && (!activity.isGM || activity.aryGMReward.length >= 2 * PACKS);
    if (!hasGreat) view.setPage('c_tab', 0);
    view.getChild('lst_tab').visible = hasGreat;
    const kind = view.getController('c_tab')!.selectedIndex;
    const { desc } = activity.temActivityDefine;
    view.getChild('com_head').getChild('text_tips').text = ComFunConfig.formate(desc, logic.amountOf(kind));
    const packs = logic.packsOf(activity, kind);
    const list = view.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/DailyChoose.lst_rewards_item'>) => {
      item.name = `pack_${index + 1}`;
      item.getChild('title').text = TemplateReader.getLanguageById(PACK_NAMES[index]);
      const rewards = splitList(packs[index]);
      const slots = item.getChild('lst_rewards');
      slots.itemRenderer = (at: number, slot: UiComponent) =>
        void ComSlot.setComSlot(slot, rewards[at]).setOnClickWithRow();
      slots.numItems = rewards.length;
    });
    list.numItems = packs.length;

    const claimsLeft = logic.GetMaxNum(kind) - logic.GetNum(kind);
    const open = logic.getCurCanGetTimes(kind);
    const color = claimsLeft ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    view.getChild('text_pay').text = TemplateReader.getLanguageById2(PAID_TEXT, logic.PayNum);
    view.getChild('text_claims').text = TemplateReader.getLanguageById(CLAIMS_LEFT_TEXT, [
      `[color=${color}]${claimsLeft}[/color]`,
      logic.GetMaxNum(kind),
    ]);
    view.getChild('text_cost').text = TemplateReader.getLanguageById2(OPEN_NOW_TEXT, Math.max(open, 0));
    drawStateButton(
      view.getChild('btn_add'),
      !claimsLeft ? CLAIMED : open > 0 ? CLAIMABLE : WAITING,
      { title: rechargeTitle(activity), go: isStart(activity.activityId) ? offerRecharge : null },
      () => {
        const chosen = list.selectedIndex;
        if (chosen < 0) prompt(CHOOSE_FIRST_TEXT);
        else ActivityLogic.sendGetReward(activity.activityId, chosen + 1 + (kind === GREAT ? PACKS : 0));
      },
    );
  }
}
