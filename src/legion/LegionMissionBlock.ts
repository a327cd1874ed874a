import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { LegionData } from './LegionData';
import { type LegionMission_DailyItem } from './LegionMission_Daily';
import type { LegionMission_PersonItem } from './LegionMission_Person';
import { type DailyRow, type PersonRow, drawDaily, drawPersonal } from './missionBlockRows';
import { missionsPerDay } from './personMissions';

enum MissionTab {
  LEGION,
  PERSONAL,
}

const MISSION_TITLES = [601603, 601604] as const;
const PRESTIGE_TEXT = 601650;
const LEFT_TODAY_TEXT = 601723;
/** Page of the task window with the personal missions. */
const PERSONAL_TASKS_TYPE = 4;

/**
 * The missions in the legion's overview. One tab has the missions of the legion: cities that it should conquer or hold.
 * The other one has those of the player, for which he sends heroes away. A button leads to the window with the missions
 * of the tab.
 */
export class LegionMissionBlock {
  private legionMissions: LegionMission_DailyItem[] = [];
  private personalMissions: LegionMission_PersonItem[] = [];

  constructor(private readonly missionBlock: UiOf<'Legion/mission_block'>) {
    // The two tabs share one list, but have different rows.
    const tabs = missionBlock.getChild('lst_tab');
    const missions = missionBlock.getChild('lis_task');

    tabs.setRenderer(this, (tab: number, item: UiOf<'Legion/mission_block.lst_tab_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById(MISSION_TITLES[tab]);
    });
    tabs.numItems = MISSION_TITLES.length;
    tabs.selectedIndex = MissionTab.LEGION;
    tabs.on('clickitem', this, () => {
      this.updateMissionList();
      if (missions.numItems) missions.scrollToView(0);
    });

    missions.setVirtual();
    missions.itemProvider = () => `ui://Legion/${this.isPersonal ? 'com_task_infor2' : 'com_task_infor'}`;
    missions.setRenderer(this, this.drawMission);
    missionBlock
      .getChild('btn_next2')
      .onClick(this, () =>
        this.isPersonal
          ? openPanel(P.TASK_DLG, { taskType: PERSONAL_TASKS_TYPE })
          : openPanel(P.LEGION_MISSION, { tab: 0 }),
      );
  }

  /** Lists the missions of the chosen tab: those of the whole legion, or the player's own ones. */
  updateMissionList(): void {
    const { missionBlock, isPersonal } = this;
    const { m_pLegionMission_Daily: daily, m_pLegionMission_Prestige: prestige } = LegionData.inst;
    this.legionMissions = daily.getSortTask();

    // The player's missions for which he has sent heroes come before those that he can still begin.
    const { aryItem: missions } = LegionData.inst.m_pLegionMission_Person;
    const openMissions = missions.filter(({ aryHeroID }) => !aryHeroID.length);
    // The missions are sorted by the return of their heroes. The last one comes first here.
    const begunMissions = missions.filter(({ aryHeroID }) => aryHeroID.length).reverse();
    this.personalMissions = [...begunMissions, ...openMissions];

    this.drawPersonalTab();
    missionBlock.getChild('text_stage').text = TemplateReader.getLanguageById(
      MISSION_TITLES[isPersonal ? MissionTab.PERSONAL : MissionTab.LEGION],
    );
    missionBlock.getChild('text_num').text = TemplateReader.getLanguageById2(PRESTIGE_TEXT, prestige.prestige);
    const missionCount = isPersonal ? this.personalMissions.length : this.legionMissions.length;
    missionBlock.getChild('lis_task').numItems = missionCount;
    // If the player has done all of today's missions, the page `c_over` already says that.
    missionBlock.getChild('text_none').visible = !missionCount && !(isPersonal && this.isAllDoneToday);
  }

  /** Shows how many missions the player can still begin today, and on their tab whether heroes have returned. */
  private drawPersonalTab(): void {
    const { missionBlock, isPersonal, missionsLeft } = this;
    missionBlock.getChild('text_time').text = TemplateReader.getLanguageById2(
      LEFT_TODAY_TEXT,
      missionsLeft,
      missionsPerDay(),
    );
    const haveHeroesReturned = this.personalMissions.some(
      ({ aryHeroID, finishTime }) => aryHeroID.length && finishTime <= CharData.time,
    );
    missionBlock.getChild('btn_next2').showRedPoint(isPersonal && haveHeroesReturned);
    missionBlock.setPage('c_over', isPersonal && this.isAllDoneToday);
  }

  private drawMission(index: number, item: DailyRow | PersonRow): void {
    if (this.isPersonal) drawPersonal(this.personalMissions[index], item as PersonRow);
    else drawDaily(this.legionMissions[index], item as DailyRow);
  }

  /** Called every second: the rows show times. */
  updateTimes(): void {
    const list = this.missionBlock.getChild('lis_task');
    if (list.numItems) list.refreshVirtualList();
  }

  private get isPersonal(): boolean {
    return this.missionBlock.getController('c_tab').selectedIndex === MissionTab.PERSONAL;
  }

  private get missionsLeft(): number {
    return Math.max(0, missionsPerDay() - LegionData.inst.m_pLegionMission_Person.completeValue);
  }

  /** Whether the player has begun all of today's missions, and has ended them. */
  private get isAllDoneToday(): boolean {
    return !this.missionsLeft && !this.personalMissions.some(({ aryHeroID }) => aryHeroID.length);
  }
}
