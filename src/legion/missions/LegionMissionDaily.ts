import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { text } from '../../core/languageText';
import { cityName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { Text, type TextId } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { CityData } from '../../worldmap/CityData';
import { goToCity } from '../../worldmap/goToCity';
import { LegionData } from '../LegionData';
import { type LegionMission_DailyItem, MissionKind } from '../LegionMission_Daily';
import { fillMarkedRewards, PERFECT_MARK } from '../markedRewards';
import { callLegionTo, rallyButtonOf } from './missionRally';

const PRESTIGE_OF_ROUND_TEXT = 601635;
/** In both lists, the text for public missions is first and the text for private missions second. */
const NEXT_MISSION_TEXTS: readonly TextId[] = [601626, 601625];
const CITY_TASK_TEXTS: readonly TextId[] = [601613, 601655];
const CHEST_TEXT = 601610;
const NOTHING_TEXT = 105674;
const PART_TEXT = 601627;
const ALL_TEXT = 601628;
const HELP_TEXT = 9900183;
/** Kinds of missions by tab. */
const KINDS = [MissionKind.PUBLIC, MissionKind.PRIVATE];
const PRIVATE_TAB = 1;
/** Whether the legion has done its task in a city of a mission. */
const CITY_DONE = 1;
const WAR_FUNCTION = FunctionManageIdx.MAP_CITY_FIGHTING;

type Row = UiOf<'Legion/com_TaskSow.lst_item_item'>;
type CityRow = UiOf<'Legion/com_TaskSow.lst_item_item.lis_task_item_item'>;

/**
 * Today's missions: cities that the legion should conquer or hold. One tab has the missions for all legions, the other
 * one those of the player's legion. The members get the normal reward of a mission when the legion has done its task in
 * one city, and the perfect reward when it has done so in all.
 *
 * `draw` shows a mission, with a row for each of its cities (`drawCity`): from there, the player calls the legion to
 * the city (a rally) or goes there himself.
 */
export class LegionMissionDaily extends Page<'Legion/com_TaskSow'> {
  private missions: LegionMission_DailyItem[] = [];
  /** Index of the shown tab: 0 public, 1 private. */
  private shownTab = 0;

  constructor() {
    super('Legion/com_TaskSow');
    const { view } = this;
    const list = view.getChild('lst_item');
    list.setVirtual();
    list.setRenderer(this, this.draw);
    view.getChild('btn_a').onClick(this, this.update);
    view.getChild('btn_b').onClick(this, this.update);
  }

  /** Shows the missions for all legions, or with `record.tab` 1 those of the player's legion. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (record?.tab) this.view.setPage('c_tab', record.tab);
    this.shownTab = this.selectedTab;
    this.missions = [];
    this.update();

    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.redraw);
    for (const event of [E.CITY_UPDATE, E.LEGION_MISSION_DAILY_UPDATE])
      GameEventManager.on(event, this, this.updateSoon);
    return true;
  }

  private get selectedTab(): number {
    return this.view.getController('c_tab').selectedIndex;
  }

  /** Lists the missions of the selected tab. */
  private update(): void {
    const { view, selectedTab } = this;
    const { m_pLegionMission_Daily: daily } = LegionData.inst;
    const previousTab = this.shownTab;
    if (selectedTab !== previousTab) {
      this.shownTab = selectedTab;
      view.getChild('lst_item').scrollToView(0);
      // The player has seen the new missions of the tab that he leaves.
      LegionData.hideMissionDailyShowRedDot(KINDS[previousTab]);
    }
    view.getChild('btn_a').showRedPoint(LegionData.isMissionDailyShowRedDot(MissionKind.PUBLIC));
    view.getChild('btn_b').showRedPoint(LegionData.isMissionDailyShowRedDot(MissionKind.PRIVATE));

    // Rows keep their places while the missions are the same. On a new day or another tab all missions are different,
    // so they are shown in sorted order.
    const sorted = daily.getSortTask(KINDS[selectedTab]);
    const shownUids = new Set(this.missions.map(({ uid }) => uid));
    const areSame = sorted.length === shownUids.size && sorted.every(({ uid }) => shownUids.has(uid));
    this.missions = areSame ? keepRows(this.missions, sorted, ({ uid }) => uid) : sorted;

    view.getChild('text_num').text = text(PRESTIGE_OF_ROUND_TEXT, daily.prestige);
    view.getChild('lst_item').numItems = this.missions.length;
  }

  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  private redraw(): void {
    this.view.getChild('lst_item').refreshVirtualList();
  }

  /**
   * Shows a mission with its cities, its rewards and the time left. The next mission is listed too, but its cities are
   * unknown until it opens.
   */
  private draw(index: number, item: Row): void {
    const mission = this.missions[index];
    const { aryCity: cities, settlementTime, refreshTime, prestige, ratio2: rewardFactor } = mission;
    const isOpen = settlementTime > 0;
    const timeUntil = (until: number) => ComFunConfig.frameTime(Math.max(0, until - CharData.time));
    item.name = `mission_${mission.id}`;
    item.setPage('c_state', !isOpen);
    item.setPage('c_double', isOpen && rewardFactor > 1);
    item.setPage('c_new', LegionData.isMissionDailyShowRedDot(KINDS[this.selectedTab]));
    item.getChild('text_name').text = this.titleOf(mission);
    item.getChild('text_prestige').text = text(Text.PRESTIGE_GAINED, prestige);
    item.getChild('text_need').text = text(Text.TIMES_SO_MANY, rewardFactor);
    item.getChild('text_time').text = text(Text.MISSIONS_END_IN, timeUntil(settlementTime));
    item.getChild('text_open').text = text(Text.MISSION_OPENS_IN, timeUntil(refreshTime));

    const cityList = item.getChild('lis_task_item');
    cityList.itemRenderer = (at, row: CityRow) => this.drawCity(row, ...cities[at]);
    cityList.numItems = cities.length;

    this.drawRewards(mission, item);
    const help = item.getChild('btn_help');
    help.offAll(this);
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  /** A private mission is about one city, so its title names that city. */
  private titleOf({ settlementTime, aryCity, name }: LegionMission_DailyItem): string {
    const isOpen = settlementTime > 0;
    if (!isOpen) return text(NEXT_MISSION_TEXTS[this.selectedTab], '');
    return this.selectedTab === PRIVATE_TAB ? text(Text.HOLD, cityName(aryCity[0]?.[0] ?? 0)) : name;
  }

  /**
   * Shows the rewards of a mission, and which of them the legion has reached: the normal ones with the first city, the
   * perfect ones with all cities.
   */
  private drawRewards(mission: LegionMission_DailyItem, item: Row): void {
    const { aryCity: cities, normalReward, perfectReward } = mission;
    const doneCount = cities.filter(([, state]) => state === CITY_DONE).length;
    const hasNormal = doneCount > 0;
    const hasPerfect = hasNormal && doneCount === cities.length;
    item.getChild('text_desc').text =
      cities.length > 1 ? `(${ComFunConfig.frameColorCurrAndNeed(doneCount, cities.length)})` : '';
    item.getChild('text_box').text = text(CHEST_TEXT, text(reachedText(hasNormal, hasPerfect)));
    fillMarkedRewards(item.getChild('list_rewards'), mission.getReward(), {
      perfect: perfectReward,
      mark: PERFECT_MARK,
    });

    const box = item.getChild('btn_box');
    box.offAll(this);
    box.onClick(this, () =>
      openPanel(P.LEGION_MISSION_SEE_REWARD, {
        normalReward,
        perfectReward,
        normalState: Number(hasNormal),
        perfectState: Number(hasPerfect),
      }),
    );
  }

  /** Shows a city of a mission, whether the legion has done its task there, and buttons for a rally and the way there. */
  private drawCity(row: CityRow, id: number, state: number): void {
    const city = CityData.inst.getCityInfo(id);
    row.name = `city_${id}`;
    row.setPage('c_state', state);
    row.setPage('c_type', this.selectedTab);
    row.setPage('c_jihuo', rallyButtonOf(city));
    row.getChild('text_desc').text = text(CITY_TASK_TEXTS[this.selectedTab], cityName(id));
    row.getChild('text_num').text = String(id);

    const rallyButton = row.getChild('btn_jihuo');
    rallyButton.title = text(city?.isFire() ? Text.CANCEL_RALLY : Text.RALLY);
    rallyButton.offAll(this);
    rallyButton.onClick(this, () => city && callLegionTo(city));

    const goButton = row.getChild('btn_jump');
    goButton.title = FunctionManage.inst.IsOpen(WAR_FUNCTION)
      ? text(Text.GO)
      : text(Text.FROM_LEVEL, FunctionManage.inst.getOpenLV(WAR_FUNCTION));
    goButton.offAll(this);
    goButton.onClick(this, () => FunctionManage.inst.IsOpenAndPrompt(WAR_FUNCTION) && goToCity(id));
  }

  override onHide(): void {
    super.onHide();
    LegionData.hideMissionDailyShowRedDot(KINDS[this.shownTab]);
  }
}

/** Which of a mission's rewards the legion has reached: none, the normal ones, or also the perfect ones. */
function reachedText(hasNormal: boolean, hasPerfect: boolean): TextId {
  if (hasPerfect) return ALL_TEXT;
  return hasNormal ? PART_TEXT : NOTHING_TEXT;
}
