import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/HeroData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice } from '../../ui/widgets/costLine';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityWindow } from '../ActivityWindow';
import { getData } from '../heldActivities';
import { type RowState, rowStates } from '../rowStates';
import { timeLeft } from '../timeLeft';

const [DAY, DAYS_SIGNED] = [108126, 1106001] as const;
const MILESTONE = 2;
const { COST_TYPE_HERO, COST_TYPE_ARMY, COST_TYPE_ITEM, RESOURCE_ID_GOLD } = GameDataConfig;

/** Pages of a day. */
export enum DayState {
  COMING,
  /** Free today. */
  SIGN,
  SIGNED,
  /** To be made up for gold. */
  MISSED,
}

/** Pages of the window. */
enum SignState {
  TODAY = 1,
  MISSED,
  DONE,
}

const daysPassed = ({ startTime }: ActivityInfo) => TimeUtil.getTimeDiffDay(CharData.getCurServerTime(), startTime);

export function dayState({ status, id }: Pick<RowState, 'status' | 'id'>, today: number): DayState {
  if (status === CLAIMED) return DayState.SIGNED;
  if (status === CLAIMABLE || id === today) return DayState.SIGN;
  return id > today ? DayState.COMING : DayState.MISSED;
}

/** One reward a day for seven days; missed days can be made up for gold. */
export class ActivitySignLimitedTime extends ActivityWindow<'Welfare/SignTime'> {
  private isFirstDay = false;

  constructor() {
    super('Welfare/SignTime');
    this.view.getChild('btn_sign').onClick(this, this.signToday);
  }

  override onHide(): void {
    super.onHide();
    if (this.isFirstDay) openPanel(PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN_TIP, { tab: this.binding.activityId });
    this.isFirstDay = false;
  }

  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const today = daysPassed(activity) + 1;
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
    view.getChild('btn_sign').showRedPoint(page === SignState.TODAY);
    showPrice(view.getChild('com_cost'), `${COST_TYPE_ITEM}:${RESOURCE_ID_GOLD}:${price * missed}`);
    view.getChild('text_time').text = TemplateReader.getLanguageById2(DAYS_SIGNED, signed);
    const milestones = days.filter(({ row }) => Number(row.type) === MILESTONE);
    const bar = view.getChild('bar');
    bar.max = Math.max(...milestones.map(({ row }) => Number(row.line)));
    bar.value = Number(days[signed - 1]?.row.line ?? 0);
    milestones.forEach(({ row }, at) => {
      const box = view.findChild(`com_rewards${at + 1}`) as UiComponent | null;
      if (!box) return;
      box.findChild('text_day')!.text = TemplateReader.getLanguageById2(DAY, Number(row.day));
      ComSlot.setComSlot(box.findChild('com_icon') as UiComponent, String(row.rewards)).setReceive(
        signed >= Number(row.day),
      );
    });
    days.forEach((day, at) => this.drawDay(day, states[at], price));
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('text_time2').text = timeLeft(activity);
  }

  private drawDay(day: RowState, state: DayState, price: number): void {
    const label = this.view.getChild(`lab_${day.id}` as 'lab_1');
    const [type, id] = String(day.row.rewards).split(':').map(Number);
    label.setPage('cState', state);
    label.setPage('c_type', type === COST_TYPE_ITEM ? 0 : 1);
    label.text = TemplateReader.getLanguageById2(DAY, day.id);
    label.getChild('text_name').text = String(day.row.desc);
    showPrice(label.getChild('com_cost'), `${COST_TYPE_ITEM}:${RESOURCE_ID_GOLD}:${price}`);
    const figure = label.getChild('com_hero');
    figure.setPage('c_type', type === COST_TYPE_ARMY ? 1 : 0);
    if (type === COST_TYPE_ITEM) ComSlot.setComSlot(label.getChild('btn_item'), String(day.row.rewards));
    else if (type === COST_TYPE_ARMY) figure.getChild('lod_hero').url = ResConfig.getArmyPicUrl(id, 'b');
    else figure.getChild('lod_hero').url = ResConfig.getHeroPicUrl(id, 'a');
    label.offAll(this);
    label.onClick(this, () => this.pressDay(day, state, price));
  }

  private pressDay({ id, row }: RowState, state: DayState, price: number): void {
    const short = price - CharData.gold;
    if (state === DayState.MISSED && short > 0) CharData.ShowGoldInsufficientPopup(short);
    else if (state === DayState.SIGN || state === DayState.MISSED) {
      const { ComWellComment } = ManageBasis.classes;
      if (id === 2 && ComWellComment) ComWellComment.SHOW_COMMON_WELL_COMMENT = 0;
      ActivityLogic.sendGetReward(this.binding.activityId, id);
    } else showPrize(String(row.rewards));
  }

  private signToday(): void {
    const { activity } = this.binding;
    if (!activity) return;
    const today = daysPassed(activity) + 1;
    const day = rowStates(activity).find((one) => dayState(one, today) === DayState.SIGN);
    if (day) ActivityLogic.sendGetReward(activity.activityId, day.id);
  }
}

/** Tells of a thing, a hero or a troop type. */
export function showPrize(reward: string): void {
  const [type, id, count] = reward.split(':').map(Number);
  if (type === COST_TYPE_HERO) openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true });
  else if (type === COST_TYPE_ARMY) openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true });
  else ComSlot.ShowItemInfo(type, id, count);
}

/** Presents the hero among the days' rewards. */
export class ActivitySignLimitedTimeTip extends QF_Window<'Welfare/SignTime_Today'> {
  constructor() {
    super('Welfare/SignTime_Today');
    this.view.getChild('btn_yes').onClick(this, this.closeInterfaceAndRestore);
  }

  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    const activity = getData(record.tab);
    const rewards = activity ? rowStates(activity).map(({ row }) => String(row.rewards).split(':').map(Number)) : [];
    const heroId = rewards.find(([type]) => type === COST_TYPE_HERO)?.[1];
    const hero = heroId && TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!hero) return false;
    const { view } = this;
    ComFunConfig.createHeroSpineAni(view.getChild('com_figure').getChild('lod_hero'), null, heroId);
    ComFunConfig.getzZICON(view.getChild('lod_lv'), hero.potential);
    view.getChild('text_name').text = hero.name;
    const [[skill] = []] = HeroData.getHeroAllSkill(heroId, hero.potential);
    const level = SysGameConfig.PLAYER_MAX_LV;
    if (skill) ComSlot.setComSlot(view.getChild('com_skill'), `${ComSlot.SKILL}:${skill}:${level}`);
    view.getChild('text_skill_tips').text = skill ? HeroData.getSkillDesc(skill, level, heroId) : '';
    return true;
  }
}
