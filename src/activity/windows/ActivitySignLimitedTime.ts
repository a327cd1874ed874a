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
import { rowStates } from '../rowStates';
import { DayState, dayOfActivity, dayState, drawSignDay } from '../signDays';
import { timeLeft } from '../timeLeft';

const DAYS_SIGNED_TEXT = 1106001;
const MILESTONE = 2;
/** Number of the day after whose sign-in the player is asked to rate the game. */
const ASKS_FOR_RATING = 2;
const { COST_TYPE_HERO, COST_TYPE_ITEM, RESOURCE_ID_GOLD } = GameDataConfig;

/** States of the UI controller `cState` of the window. */
enum SignState {
  TODAY = 1,
  MISSED,
  DONE,
}

/** One reward a day for seven days. Missed days can be claimed later for gold. */
export class ActivitySignLimitedTime extends ActivityWindow<'Welfare/SignTime'> {
  private isFirstDay = false;

  constructor() {
    super('Welfare/SignTime');
    this.view.getChild('btn_sign').onClick(this, this.signToday);
  }

  override onHide(): void {
    super.onHide();
    if (this.isFirstDay && !ManageBasis.SceneManage.IsChangeScene)
      openPanel(PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN_TIP, { tab: this.binding.m_activityId });
    this.isFirstDay = false;
  }

  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const today = dayOfActivity(activity);
    this.isFirstDay = today === 1;
    const days = rowStates(activity);
    const states = days.map((day) => dayState(day, today));
    const signed = states.filter((state) => state === DayState.SIGNED).length;
    if (signed === days.length) {
      this.isFirstDay = false;
      this.closeInterface();
      return;
    }
    const missed = states.filter((state) => state === DayState.MISSED).length;
    const page = states.includes(DayState.SIGN) ? SignState.TODAY : missed ? SignState.MISSED : SignState.DONE;
    const price = numberSetting(Setting.MISSED_DAY_PRICE);
    view.setPage('cState', page);
    view.getChild('text_tomorrow').visible = today < days.length;
    view.getChild('btn_sign').showRedPoint(page === SignState.TODAY);
    showPrice(view.getChild('com_cost'), `${COST_TYPE_ITEM}:${RESOURCE_ID_GOLD}:${price * missed}`);
    view.getChild('text_time').text = TemplateReader.getLanguageById2(DAYS_SIGNED_TEXT, signed);
    const milestones = days.filter(({ row }) => Number(row.type) === MILESTONE);
    const bar = view.getChild('bar');
    bar.max = Math.max(...milestones.map(({ row }) => Number(row.line)));
    bar.value = Number(days[signed - 1]?.row.line ?? 0);
    milestones.forEach(({ row }, at) => {
      const box = view.findChild(`com_rewards${at + 1}`) as UiComponent | null;
      if (!box) return;
      // Places the box above the point of the bar at which the box can be claimed.
      box.x = bar.x + (bar.width * Number(row.line)) / bar.max - box.width / 2;
      box.findChild('text_day')!.text = TemplateReader.getLanguageById2(Text.DAY, Number(row.day));
      ComSlot.setComSlot(box.findChild('com_icon') as UiComponent, String(row.rewards)).setReceive(
        signed >= Number(row.day),
      );
    });
    days.forEach((day, at) => {
      // The window has labels for seven days only.
      const label = view.findChild(`lab_${day.id}`) as UiOf<'Activity/sign_day'> | null;
      if (label) drawSignDay(label, day, states[at], price, () => this.signOnDay(day.id));
    });
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('text_time2').text = timeLeft(activity);
  }

  private signToday(): void {
    const { activity } = this.binding;
    if (!activity) return;
    const today = dayOfActivity(activity);
    const day = rowStates(activity).find((one) => dayState(one, today) === DayState.SIGN);
    if (day) ActivityLogic.sendGetReward(this.binding.m_activityId, day.id);
  }

  private signOnDay(day: number): void {
    const { ComWellComment } = ManageBasis.classes;
    if (day === ASKS_FOR_RATING && ComWellComment) ComWellComment.SHOW_COMMON_WELL_COMMENT = 0;
    ActivityLogic.sendGetReward(this.binding.m_activityId, day);
  }
}

/** Presents the hero that is one of the rewards. */
export class ActivitySignLimitedTimeTip extends QF_Window<'Welfare/SignTime_Today'> {
  constructor() {
    super('Welfare/SignTime_Today');
    this.view.getChild('btn_yes').onClick(this, this.closeInterfaceAndRestore);
  }

  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const activity = getData(record.tab);
    const days = activity ? rowStates(activity).filter(({ row }) => Number(row.type) !== MILESTONE) : [];
    const rewards = days.map(({ row }) => String(row.rewards).split(':').map(Number));
    const heroId = rewards.find(([type]) => type === COST_TYPE_HERO)?.[1];
    const hero = heroId && TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!hero) return false;
    const { view } = this;
    ComFunConfig.createHeroSpineAni(view.getChild('com_figure').getChild('lod_hero'), null, heroId);
    ComFunConfig.getzZICON(view.getChild('lod_lv'), hero.potential);
    view.getChild('text_name').text = hero.name;
    const [, [skill] = []] = HeroData.getHeroAllSkill(heroId, hero.potential);
    const level = SysGameConfig.PLAYER_MAX_LV;
    if (skill) ComSlot.setComSlot(view.getChild('com_skill'), `${ComSlot.SKILL}:${skill}:${level}`);
    view.getChild('text_skill_tips').text = skill ? HeroData.getSkillDesc(skill, level, heroId) : '';
    return true;
  }
}
