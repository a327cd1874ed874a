import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroLogic } from '../../hero/heroes/HeroLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showSource } from '../../ui/widgets/costLine';
import { fillPrizes } from '../../ui/widgets/rewardStrip';
import { CityData } from '../../worldmap/CityData';
import { WorldMapData } from '../../worldmap/WorldMapData';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { inClaimOrder, type RowState, stateOf } from '../rowStates';
import { drawScore } from '../scoreBar';
import { drawTargetRow } from '../targetRow';
import { toCity } from '../toCity';

const TABS: readonly TextId[] = [Text.HEROES, 110346, 110347];
enum Tab {
  HEROES = 1,
  CITIES,
  WARS,
}
const PROGRESS_TEXT = 108524;
const CITY_CLOSED_TEXT = 108525;
const HELD_ALREADY_TEXT = 108528;
const MS_PER_MINUTE = 60_000;

const soulOf = (hero: number) =>
  `${ComSlot.ITEM}:${TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.needSoul}:1`;
const isHeld = (city: number) => !!CityData.inst.m_mapCity.get(city)?.isMyLegion();

/**
 * Sorts missions: claimable ones first, claimed ones last. Missions of the same state are sorted by progress, the
 * highest first.
 */
export function sortCity(states: readonly RowState[]): RowState[] {
  const rank = ({ status }: RowState) => [1, 0, 2][status];
  return [...states].sort(
    (a, b) => rank(a) - rank(b) || b.count - a.count || Number(a.row.sort) - Number(b.row.sort) || a.id - b.id,
  );
}

const ORDERS: Record<Tab, (states: readonly RowState[]) => readonly RowState[]> = {
  [Tab.HEROES]: (states) => states,
  [Tab.CITIES]: sortCity,
  [Tab.WARS]: inClaimOrder,
};

/** Missions for heroes, cities and city wars. */
export class ActivityCityGlory extends ActivityWindow<'Activity/Couple'> {
  protected override readonly ignoresEarlyTaps = true;
  protected override readonly closesAtEnd = true;
  private firstDue = -1;

  constructor() {
    super('Activity/Couple', [
      GameEventType.CITY_UPDATE,
      GameEventType.CITY_UPDATE_ALL,
      GameEventType.HERO_STATUS_UPDATE,
      GameEventType.ACTIVITY_RESULTINFO_UPDATE,
    ]);
    this.view.getController('c_type').on('change', this, this.showFirstReward);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    this.view.setPage('c_type', 0);
    if (!super.onDisplay(record)) return false;
    this.showFirstReward();
    this.onTimeUpdataActivity();
    timer.once(MS_PER_MINUTE, this, this.onTimeUpdataActivity);
    for (const event of [GameEventType.LEGION_EXIT, GameEventType.LEGION_UPDATE])
      GameEventManager.on(event, this, this.onTimeUpdataActivity);
    return true;
  }

  private get tab(): Tab {
    return this.view.getController('c_type').selectedIndex + 1;
  }

  /** Redraws the window, and scrolls to the first mission with a reward to claim. */
  private showFirstReward(): void {
    this.binding.update();
    const list = this.tab === Tab.WARS ? 'lst_answer' : 'lst_city';
    this.view.getChild(list).scrollToView(Math.max(this.firstDue, 0));
  }

  protected override onNewDay(): void {
    this.onTimeUpdataActivity();
  }

  private onTimeUpdataActivity(): void {
    ActivityLogic.sendGetActivityUpdateResultInfo(this.binding.m_activityId);
  }

  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const [missions, boxes] = tablesOf(activity).map((table) => rowsOf(table).map((row) => stateOf(activity, row)));
    const shown = missions
      .filter(({ id }) => activity.mapItem.has(id))
      .map((one) => (Number(one.row.tab) === Tab.WARS ? this.withResult(activity, one) : one));
    const inTab = (tab: number) => shown.filter(({ row }) => Number(row.tab) === tab);
    const { tab } = this;
    this.m_strTitle!.text = activity.temActivityDefine.name;
    const tabs = view.getChild('lst_left');
    tabs.setRenderer(this, (index: number, item: UiOf<'Activity/Couple.lst_left_item'>) => {
      item.text = TemplateReader.getLanguageById(TABS[index]);
      item.showRedPoint(inTab(index + 1).some(({ status }) => status === CLAIMABLE));
    });
    tabs.numItems = TABS.length;
    tabs.selectedIndex = tab - 1;
    view.getChild('lst_two').visible = false;
    view.getChild('lst_city').visible = tab !== Tab.WARS;
    view.getChild('lst_answer').visible = tab === Tab.WARS;
    const ordered = ORDERS[tab](inTab(tab));
    this.firstDue = ordered.findIndex(({ status }) => status === CLAIMABLE);
    if (tab === Tab.WARS) this.drawWars(activity, ordered);
    else this.drawCards(activity, ordered);
    drawScore(
      view.getChild('com_under'),
      Math.max(0, ...boxes.map(({ count }) => count)),
      boxes.map(({ row, status }) => ({
        title: String(row.cost),
        cost: Number(row.cost),
        rewards: String(row.rewards),
        status,
      })),
      (at) => ActivityLogic.sendGetReward(activity.activityId, boxes[at].id),
    );
  }

  /** Uses the progress of the whole legion, unless the server already lets the player claim the reward. */
  private withResult({ resultInfo }: ActivityInfo, state: RowState): RowState {
    const result = resultInfo.mapActivityDatas.get(state.id);
    if (!result || state.status !== WAITING) return state;
    const count = Number(result.proc);
    const goal = Number(result.totalproc);
    return { ...state, count, goal, status: goal > 0 && count >= goal ? CLAIMABLE : WAITING };
  }

  private drawCards({ activityId }: ActivityInfo, missions: readonly RowState[]): void {
    const list = this.view.getChild('lst_city');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/glory_card'>) =>
      this.MissionCityRenderer(item, activityId, missions[index]),
    );
    list.numItems = missions.length;
  }

  private MissionCityRenderer(item: UiOf<'Activity/glory_card'>, activityId: number, mission: RowState): void {
    const { id, row, status, count, goal } = mission;
    const about = Number(String(row.aim).split(',')[1]);
    const isCity = Number(row.tab) === Tab.CITIES;
    item.name = `mission_${id}`;
    item.setPage('c_type', status);
    item.showRedPoint(status === CLAIMABLE);
    item.getChild('com_icon').url = isCity ? ResConfig.getCityIconByID(about) : ResConfig.getHeroHalfUrl(about);
    const template = isCity ? TemplateReader.CITY : TemplateReader.HERO;
    item.text = TemplateReader.getTemplateById(template, about)?.name ?? '';
    item.getChild('text_kill').text = TemplateReader.getLanguageById2(PROGRESS_TEXT, count, goal);
    fillPrizes(item.getChild('lst_win'), String(row.rewards), status === CLAIMED);
    item.offAll(this);
    item.onClick(this, () => {
      if (status === CLAIMABLE) ActivityLogic.sendGetReward(activityId, id);
      else if (isCity && !WorldMapData.getCityIsOpen(about)) prompt(CITY_CLOSED_TEXT);
      // The hero window does not show this hero yet: show where the player gets the hero's souls.
      else if (!isCity && !HeroLogic.getIsShowHero(about)) showSource(soulOf(about), false);
      else {
        ManageBasis.PanelManage.Jump(String(row.pl_id), String(row.pl_param), this);
        if (isCity && isHeld(about)) prompt(HELD_ALREADY_TEXT);
      }
    });
  }

  private drawWars({ activityId }: ActivityInfo, missions: readonly RowState[]): void {
    const list = this.view.getChild('lst_answer');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
      this.MissionCityWarRenderer(item, activityId, missions[index]),
    );
    list.numItems = missions.length;
  }

  private MissionCityWarRenderer(item: UiOf<'Activity/target_row'>, activityId: number, mission: RowState): void {
    const isDone = mission.status !== WAITING;
    const mark = (city: number) => Number(isDone || isHeld(city));
    const aim = splitList(String(mission.row.aim)).map(Number);
    // Cities that are not conquered yet come first.
    const cities = [...aim].sort((a, b) => mark(a) - mark(b) || a - b);
    drawTargetRow(item, activityId, mission, String(mission.row.title), { go: () => this.goTo(aim) });
    const taken = cities.map((city) => `${cityName(city)} (${ComFunConfig.frameColorCurrAndNeed4(mark(city), 1)})`);
    item.getChild('text_des').text = [mission.row.dec, ...taken].filter(Boolean).join(' ');
  }

  /** Opens the first city that can be reached and that the legion does not hold. */
  private goTo(cities: readonly number[]): void {
    const city = cities.find((one) => !isHeld(one) && WorldMapData.getCityIsOpen(one));
    if (!city) {
      prompt(CITY_CLOSED_TEXT);
      return;
    }
    toCity(city, this);
  }
}
