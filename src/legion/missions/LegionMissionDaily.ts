import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { text } from '../../core/languageText';
import { timer } from '../../engine/Timers';
import { Page } from '../../ui/framework/Page';
import { LegionData } from '../LegionData';
import { type LegionMission_DailyItem, MissionKind } from '../LegionMission_Daily';
import { type MissionRow, drawDailyMission } from './dailyMissionRow';

const PRESTIGE_OF_ROUND_TEXT = 601635;
/** Kinds of missions by tab. */
const KINDS = [MissionKind.PUBLIC, MissionKind.PRIVATE];

/**
 * Today's missions: cities that the legion should conquer or hold. One tab has the missions for all legions, the other
 * one those of the player's legion. The members get the normal reward of a mission when the legion has done its task in
 * one city, and the perfect reward when it has done so in all.
 *
 * `dailyMissionRow.ts` draws a mission with its cities. From there, the player calls the legion to a city (a rally) or goes
 * there himself.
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
    list.setRenderer(this, (index: number, item: MissionRow) =>
      drawDailyMission(this.missions[index], item, index === 0),
    );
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

  override onHide(): void {
    super.onHide();
    LegionData.hideMissionDailyShowRedDot(KINDS[this.shownTab]);
  }
}
