import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { LEGION_CITY_WAR_TAB } from '../citywar/LEGION_CITY_WAR_TAB';
import { LegionData } from '../LegionData';
import { type LegionMission_DailyItem, MissionKind } from '../LegionMission_Daily';
import { fillMarkedRewards, PERFECT_MARK } from '../markedRewards';

type Block = UiOf<'Legion/LegionMap.com_task_info'>;
type Row = UiOf<'Legion/LegionMap.com_task_info.lst_info_item'>;
type City = UiOf<'Legion/LegionMap.com_task_info.lst_info_item.list_city_item'>;

/** Space after the name of a city. */
const CITY_GAP = 4;

/** The panel beside the territory map with the cities of the legion's daily missions. */
export class MapMissions {
  private missions: LegionMission_DailyItem[] = [];

  constructor(private readonly block: Block) {
    block.getChild('lst_info').setRenderer(this, this.draw);
    block.getChild('btn_go').onClick(this, () => {
      if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LEGION_CITY_WAR))
        GameEventManager.event(GameEventType.LEGION_TF_SELECT_TAB, [LEGION_CITY_WAR_TAB.MISSION]);
      else openPanel(PanelManageIdx.LEGION_MISSION);
    });
  }

  /** Lists the missions whose cities have been chosen. */
  update(): void {
    const daily = LegionData.inst.m_pLegionMission_Daily;
    this.missions = daily.getSortTask(MissionKind.BOTH, false);
    this.block.getChild('lst_info').numItems = this.missions.length;
    this.block.setPage('c_over', !this.missions.length);
    this.updateTime();
  }

  /** As long as no mission is open: shows when the next one opens, or that there are none left today. */
  updateTime(): void {
    if (this.missions.length) return;
    const now = CharData.time;
    const openingTimes = LegionData.inst.m_pLegionMission_Daily
      .getSortTask()
      .map(({ refreshTime }) => refreshTime)
      .filter((time) => time > now);
    this.block.getChild('text_time1').text = openingTimes.length
      ? TemplateReader.getLanguageById2(Text.MISSION_OPENS_IN, ComFunConfig.frameTime(Math.min(...openingTimes) - now))
      : TemplateReader.getLanguageById(Text.NO_MISSION_LEFT);
  }

  /** Shows a mission with its rewards and its cities, and marks those where the legion has done its task. */
  private draw(index: number, item: Row): void {
    const mission = this.missions[index];
    const isForOwnLegion = mission.type !== MissionKind.PUBLIC;
    item.setPage('c_type', isForOwnLegion);
    const cities = item.getChild('list_city');
    cities.itemRenderer = (at, city: City) => {
      const [id, state] = mission.aryCity[at];
      // A mission has up to three cities, whose names share one line.
      city.width = cities.width / mission.aryCity.length - CITY_GAP;
      const isLast = at === mission.aryCity.length - 1;
      city.getChild('n1').text = cityName(id) + (isLast ? '' : ',');
      city.setPage('c_state', state);
    };
    cities.numItems = mission.aryCity.length;
    fillMarkedRewards(item.getChild('list_rewards'), mission.getReward(), {
      perfect: mission.perfectReward,
      mark: PERFECT_MARK,
    });
  }
}
