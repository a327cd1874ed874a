import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { Text } from '../../core/texts';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice } from '../../ui/widgets/costLine';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityWindow } from '../ActivityWindow';
import { getData } from '../heldActivities';
import { rowStates, type RowState } from '../rowStates';
import { DayState, dayOfActivity, dayState, drawSignDay } from '../signDays';
import { timeLeft } from '../timeLeft';

const DAYS_SIGNED_TEXT = 1106001;
/** Column `type` of the milestones. */
const MILESTONE = 2;
/** After the reward of this day, the player is asked to rate the game. */
const DAY_OF_RATING = 2;
const { COST_TYPE_HERO, COST_TYPE_ITEM, RESOURCE_ID_GOLD } = GameDataConfig;

/** Pages of the controller `cState`: what the player can still claim. */
enum SignState {
  TODAY = 1,
  MISSED,
  DONE,
}

/** Milestones are the days whose reward is also shown above the progress bar. */
const isMilestone = ({ row }: RowState): boolean => Number(row.type) === MILESTONE;

/** Value of the progress bar when the player has signed in as many times as the number of this day. */
const barValueOf = ({ row }: RowState): number => Number(row.line);

/** Today's free sign-in comes before missed days, which cost gold. */
function signStateOf(days: readonly DayState[]): SignState {
  if (days.includes(DayState.SIGN)) return SignState.TODAY;
  return days.includes(DayState.MISSED) ? SignState.MISSED : SignState.DONE;
}

/** One reward a day for seven days. Missed days can be claimed later for gold. */
export class ActivitySignLimitedTime extends ActivityWindow<'Welfare/SignTime'> {
  /** Whether closing the window opens the window that advertises the hero among the rewards: on the first day only. */
  private advertisesHero = false;

  constructor() {
    super('Welfare/SignTime');
    this.view.getChild('btn_sign').onClick(this, this.signToday);
  }

  override onHide(): void {
    super.onHide();
    const isLeavingScene = ManageBasis.SceneManage.IsChangeScene;
    if (this.advertisesHero && !isLeavingScene)
      openPanel(PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN_TIP, { tab: this.binding.m_activityId });
    this.advertisesHero = false;
  }

  /** Shows the seven days with their rewards. When all of them are claimed, the window closes. */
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
    this.drawSignButton(states);
    this.drawBar(days, signedDays);
    this.drawMilestones(days, signedDays);
    this.drawDays(days, states);
  }

  /** Draws the button that signs in for today, and the price of all missed days. */
  private drawSignButton(states: readonly DayState[]): void {
    const { view } = this;
    const signState = signStateOf(states);
    const missedDays = states.filter((state) => state === DayState.MISSED).length;
    const price = numberSetting(Setting.MISSED_DAY_PRICE) * missedDays;
    view.setPage('cState', signState);
    view.getChild('btn_sign').showRedPoint(signState === SignState.TODAY);
    showPrice(view.getChild('com_cost'), `${COST_TYPE_ITEM}:${RESOURCE_ID_GOLD}:${price}`);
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

  /** Draws the progress bar, which ends at the last milestone. */
  private drawBar(days: readonly RowState[], signedDays: number): void {
    const bar = this.view.getChild('bar');
    bar.max = Math.max(...days.filter(isMilestone).map(barValueOf));
    bar.value = signedDays ? barValueOf(days[signedDays - 1]) : 0;
  }

  /** Draws a box above the bar for each milestone, with its reward. */
  private drawMilestones(days: readonly RowState[], signedDays: number): void {
    const { view } = this;
    const bar = view.getChild('bar');
    days.filter(isMilestone).forEach((milestone, at) => {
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

  override tick(activity: ActivityInfo): void {
    this.view.getChild('text_time2').text = timeLeft(activity);
  }

  private signToday(): void {
    const { activity } = this.binding;
    if (!activity) return;
    const today = dayOfActivity(activity);
    const dayToSign = rowStates(activity).find((day) => dayState(day, today) === DayState.SIGN);
    if (dayToSign) ActivityLogic.sendGetReward(this.binding.m_activityId, dayToSign.id);
  }

  private signOnDay(day: number): void {
    const { ComWellComment } = ManageBasis.classes;
    if (day === DAY_OF_RATING && ComWellComment) ComWellComment.SHOW_COMMON_WELL_COMMENT = 0;
    ActivityLogic.sendGetReward(this.binding.m_activityId, day);
  }
}

/** Id of the hero whom the player gets on one of the days. */
function heroAmongRewards(activity: ActivityInfo): number | undefined {
  const days = rowStates(activity).filter((day) => !isMilestone(day));
  const rewards = days.map(({ row }) => String(row.rewards).split(':').map(Number));
  return rewards.find(([type]) => type === COST_TYPE_HERO)?.[1];
}

/** Presents the hero that is one of the rewards. */
export class ActivitySignLimitedTimeTip extends QF_Window<'Welfare/SignTime_Today'> {
  constructor() {
    super('Welfare/SignTime_Today');
    this.view.getChild('btn_yes').onClick(this, this.closeInterfaceAndRestore);
  }

  /** Shows the hero whom the player gets for signing in, with his first battle skill. Without a hero, does not open. */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const activity = getData(record.tab);
    const heroId = activity && heroAmongRewards(activity);
    const hero = heroId && TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!hero) return false;
    const { view } = this;
    ComFunConfig.createHeroSpineAni(view.getChild('com_figure').getChild('lod_hero'), null, heroId);
    ComFunConfig.getzZICON(view.getChild('lod_lv'), hero.potential);
    view.getChild('text_name').text = hero.name;
    const [, battleSkills = []] = HeroData.getHeroAllSkill(heroId, hero.potential);
    const [skill] = battleSkills;
    const level = SysGameConfig.PLAYER_MAX_LV;
    if (skill) ComSlot.setComSlot(view.getChild('com_skill'), `${ComSlot.SKILL}:${skill}:${level}`);
    view.getChild('text_skill_tips').text = skill ? HeroData.getSkillDesc(skill, level, heroId) : '';
    return true;
  }
}
