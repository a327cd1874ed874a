import { sendGetReward } from '../claims';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { Text } from '../../core/texts';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice } from '../../ui/widgets/costLine';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';
import { rowStates, type RowState } from '../rowStates';
import { DayState, dayOfActivity, dayState, drawSignDay } from '../signDays';
import { timeLeft } from '../timeLeft';

const DAYS_SIGNED_TEXT = 1106001;
/** Column `type` of the milestones. */
const MILESTONE = 2;
/** After the reward of this day, the player is asked to rate the game. */
const DAY_OF_RATING = 2;
const { COST_TYPE_ITEM, RESOURCE_ID_GOLD } = GameDataConfig;

/** Pages of the controller `cState`: what the player can still claim. */
enum SignState {
  TODAY = 1,
  MISSED,
  DONE,
}

/**
 * One reward a day for seven days. Missed days can be claimed later for gold. Milestones are days with better rewards,
 * which are also shown above the progress bar.
 *
 * When the player closes the window on the first day, `ActivitySignLimitedTimeTip` advertises the hero whom he gets on
 * one of the days.
 */
export class ActivitySignLimitedTime extends ActivityWindow<'Welfare/SignTime'> {
  /** Whether closing the window opens the window that advertises the hero among the rewards: on the first day only. */
  private advertisesHero = false;

  constructor() {
    super('Welfare/SignTime');
    this.view.getChild('btn_sign').onClick(this, this.signToday);
  }

  /**
   * Called when the window opens and after each change: shows the seven days with their rewards. When all of them are
   * claimed, the window closes.
   */
  refresh(activity: ActivityInfo): void {
    const today = dayOfActivity(activity);
    const days = rowStates(activity);
    const states = days.map((day) => dayState(day, today));
    const signedDays = states.filter((state) => state === DayState.SIGNED).length;
    const isEveryDaySigned = signedDays === days.length;
    // `onHide` reads this. A player who has signed in for all days already has the hero.
    this.advertisesHero = today === 1 && !isEveryDaySigned;
    if (isEveryDaySigned) {
      this.closeInterface();
      return;
    }

    this.view.getChild('text_tomorrow').visible = today < days.length;
    this.view.getChild('text_time').text = TemplateReader.getLanguageById2(DAYS_SIGNED_TEXT, signedDays);

    const signState = signStateOf(states);
    const missedDays = states.filter((state) => state === DayState.MISSED).length;
    const priceOfMissedDays = numberSetting(Setting.MISSED_DAY_PRICE) * missedDays;
    this.view.setPage('cState', signState);
    this.view.getChild('btn_sign').showRedPoint(signState === SignState.TODAY);
    showPrice(this.view.getChild('com_cost'), `${COST_TYPE_ITEM}:${RESOURCE_ID_GOLD}:${priceOfMissedDays}`);

    this.drawMilestones(days, signedDays);
    this.drawDays(days, states);
  }

  /** Draws the progress bar, which ends at the last milestone, and above it a box with the reward of each milestone. */
  private drawMilestones(days: readonly RowState[], signedDays: number): void {
    const { view } = this;
    const milestones = days.filter(isMilestone);
    const bar = view.getChild('bar');
    bar.max = Math.max(...milestones.map(barValueOf));
    bar.value = signedDays ? barValueOf(days[signedDays - 1]) : 0;

    milestones.forEach((milestone, at) => {
      const box = view.findChild(`com_rewards${at + 1}`) as UiComponent | null;
      if (!box) return;
      const placeOnBar = (bar.width * barValueOf(milestone)) / bar.max;
      box.x = bar.x + placeOnBar - box.width / 2;
      const daysNeeded = Number(milestone.row.day);
      box.findChild('text_day')!.text = TemplateReader.getLanguageById2(Text.DAY, daysNeeded);
      const slot = ComSlot.setComSlot(box.findChild('com_icon') as UiComponent, String(milestone.row.rewards));
      slot.setReceive(signedDays >= daysNeeded);
    });
  }

  /** Draws each day with its reward. A missed day can be claimed for gold. */
  private drawDays(days: readonly RowState[], states: readonly DayState[]): void {
    const pricePerDay = numberSetting(Setting.MISSED_DAY_PRICE);
    days.forEach((day, at) => {
      // The window has labels for seven days only.
      const label = this.view.findChild(`lab_${day.id}`) as UiOf<'Activity/sign_day'> | null;
      if (label) drawSignDay(label, day, states[at], pricePerDay, () => this.signOnDay(day.id));
    });
  }

  /** Called every second. */
  override tick(activity: ActivityInfo): void {
    this.view.getChild('text_time2').text = timeLeft(activity);
  }

  private signToday(): void {
    const { activity } = this.binding;
    if (!activity) return;
    const today = dayOfActivity(activity);
    const dayToSign = rowStates(activity).find((day) => dayState(day, today) === DayState.SIGN);
    if (dayToSign) sendGetReward(this.binding.m_activityId, dayToSign.id);
  }

  private signOnDay(day: number): void {
    const { ComWellComment } = ManageBasis.classes;
    if (day === DAY_OF_RATING && ComWellComment) ComWellComment.SHOW_COMMON_WELL_COMMENT = 0;
    sendGetReward(this.binding.m_activityId, day);
  }

  override onHide(): void {
    super.onHide();
    const isLeavingScene = ManageBasis.SceneManage.IsChangeScene;
    if (this.advertisesHero && !isLeavingScene)
      openPanel(PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN_TIP, { tab: this.binding.m_activityId });
    this.advertisesHero = false;
  }
}

/** Milestones are the days whose reward is also shown above the progress bar. */
export const isMilestone = ({ row }: RowState): boolean => Number(row.type) === MILESTONE;

/** Value of the progress bar when the player has signed in as many times as the number of this day. */
const barValueOf = ({ row }: RowState): number => Number(row.line);

/** Today's free sign-in comes before missed days, which cost gold. */
function signStateOf(days: readonly DayState[]): SignState {
  if (days.includes(DayState.SIGN)) return SignState.TODAY;
  return days.includes(DayState.MISSED) ? SignState.MISSED : SignState.DONE;
}
