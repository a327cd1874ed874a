import { sendGetReward } from '../claims';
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
/** Kind of packs for all players, and page of the controller `c_tab` that shows them. The other kind is `GREAT`. */
const NORMAL = 0;
const NO_PACK = -1;

/** After each payment of a fixed amount, the player can choose one of four packs. */
export class ActivityFeedback extends ActivityPage<'Activity/DailyChoose'> {
  protected override readonly background = 'treasury';
  protected override readonly hero = 1018;
  private readonly logic = ActivityFeedbackLogic.inst;

  constructor() {
    super('Activity/DailyChoose', [GameEventType.PLAYER_LV_UPDATE, GameEventType.ACTIVITY_FEEDBACK_UPDATE]);
    this.view.getChild('lst_tab').on('clickitem', this, () => this.binding.refreshView());
  }

  override onDisplay(record: ActivityParam): boolean {
    this.view.setPage('c_tab', NORMAL);
    this.view.getChild('lst_rewards').selectedIndex = NO_PACK;
    return super.onDisplay(record);
  }

  /**
   * Shows the packs of the selected kind, and how many of them the player can claim. Only players with a high VIP level
   * can choose the great packs.
   */
  refresh(activity: ActivityInfo): void {
    const { view, logic } = this;
    const hasGreatPacks = logic.isShowDCHK && definesGreatPacks(activity);
    if (!hasGreatPacks) view.setPage('c_tab', NORMAL);
    view.getChild('lst_tab').visible = hasGreatPacks;
    // There is a tab for normal packs and one for great packs.
    const kind = view.getController('c_tab')!.selectedIndex;
    const { desc } = activity.temActivityDefine;
    view.getChild('com_head').getChild('text_tips').text = ComFunConfig.formate(desc, logic.amountOf(kind));
    this.drawPacks(logic.packsOf(activity, kind));
    this.drawClaims(activity, kind);
  }

  /** Lists the packs. The player taps the pack that he wants to claim. */
  private drawPacks(packs: readonly string[]): void {
    const list = this.view.getChild('lst_rewards');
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
  }

  /**
   * Draws what the player has paid, how many normal or great packs he can claim for it now, and how many he can still
   * claim in the whole event if he pays more.
   */
  private drawClaims(activity: ActivityInfo, kind: number): void {
    const { view, logic } = this;
    const limit = logic.GetMaxNum(kind);
    const leftInEvent = limit - logic.GetNum(kind);
    const claimableNow = logic.getCurCanGetTimes(kind);
    const { RGB_C_ZiSeManZuLvColor: GREEN, RGB_C_JINGSHIHONGColor: RED } = GameDataConfig;
    const leftText = `[color=${leftInEvent ? GREEN : RED}]${leftInEvent}[/color]`;
    view.getChild('text_pay').text = TemplateReader.getLanguageById2(PAID_TEXT, logic.PayNum);
    view.getChild('text_claims').text = TemplateReader.getLanguageById(CLAIMS_LEFT_TEXT, [leftText, limit]);
    view.getChild('text_cost').text = TemplateReader.getLanguageById2(OPEN_NOW_TEXT, Math.max(claimableNow, 0));
    drawStateButton(
      view.getChild('btn_add'),
      claimStatus(leftInEvent, claimableNow),
      { title: rechargeTitle(activity), go: isStart(activity.activityId) ? offerRecharge : null },
      () => this.claimSelected(activity.activityId, kind),
    );
  }

  private claimSelected(activityId: number, kind: number): void {
    const pack = this.view.getChild('lst_rewards').selectedIndex;
    // The server numbers the packs from 1: first the normal packs, then the great ones.
    const firstPack = kind === GREAT ? 1 + PACKS : 1;
    if (pack === NO_PACK) prompt(CHOOSE_FIRST_TEXT);
    else sendGetReward(activityId, firstPack + pack);
  }
}

/** Packs that the operators define may be normal packs only. */
const definesGreatPacks = ({ isGM, aryGMReward }: ActivityInfo): boolean => !isGM || aryGMReward.length >= 2 * PACKS;

function claimStatus(claimsLeft: number, claimsNow: number): number {
  if (!claimsLeft) return CLAIMED;
  return claimsNow > 0 ? CLAIMABLE : WAITING;
}
