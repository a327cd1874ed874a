import { text } from '../../core/languageText';
import { ComFunConfig } from '../../core/ComFunConfig';
import { costCount } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TaskStatus } from '../../core/TaskStatus';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import type { LegionMission_PersonItem } from '../LegionMission_Person';
import { missionsPerDay } from '../personMissions';
import { askForReset, resetPrice } from './replaceMissions';
import { bindWeeklyBoxes, showWeeklyPrestige } from './weeklyBoxes';
import { MissionTeam } from './MissionTeam';

const CHEAP_RESETS_SETTING = 915045;
const NEEDS_LEGION_TEXT = 601733;
const JOIN_TEXT = 601734;
const LEFT_TODAY_TEXT = 601617;
const HOURS_TEXT = 601637;
const NEXT_QUALITY_TEXT = 601691;
const BEST_QUALITY_TEXT = 601693;
const QUALITY_TEXTS: readonly TextId[] = [105272, 105273, 105274, 105275, 105276, 105675, 105676];

/**
 * Missions for which the player sends heroes, with rewards for him and prestige for the legion. On the left are the
 * missions without heroes. A tap selects one, and `MissionTeam` shows its wishes and the heroes for it. The missions under
 * way are listed beside them; when the heroes have returned, a tap claims the reward.
 */
export class LegionMissionPerson extends Page<'Common/com_OwnTask'> {
  private freeMissions: LegionMission_PersonItem[] = [];
  private underWay: LegionMission_PersonItem[] = [];
  /** The selected one of `freeMissions`, for which `missionTeam` selects heroes. */
  private chosen: LegionMission_PersonItem | null = null;
  private readonly missionTeam = new MissionTeam(this.view.getChild('com_task'));
  /** Ids of missions whose heroes had not returned at the last update. */
  private readonly missionsAway = new Set<number>();

  constructor() {
    super('Common/com_OwnTask');
    const { view } = this;
    view.getChild('text_none').text = text(NEEDS_LEGION_TEXT);
    view.getChild('btn_jion').title = text(JOIN_TEXT);
    view.getChild('btn_jion').onClick(this, () => openPanel(P.LEGION_LIST_WND));
    view.getChild('btn_ok').onClick(this, () => {
      const hasNoMissionLeft = this.missions.completeValue >= missionsPerDay();
      if (hasNoMissionLeft) prompt(Text.NO_MISSION_LEFT);
      else askForReset(this.freeMissions);
    });
    view.getChild('lis_item').setRenderer(this, this.drawFree);
    view.getChild('lis_own').setRenderer(this, this.drawUnderWay);
    bindWeeklyBoxes(view);
  }

  /** Shows the missions. Their red dot is gone until tomorrow, since the player has looked at them today. */
  override onDisplay(): boolean {
    super.onDisplay();
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_VIEW_MISSION_PERSON_TIME, Math.floor(CharData.time));
    this.update();

    for (const event of [E.LEGION_UPDATE, E.LEGION_MISSION_PERSON_UPDATE, E.LEGION_EXIT])
      GameEventManager.on(event, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTimes);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Shows all missions, those without heroes on the left. A player without a legion only sees that he needs one. */
  private update(): void {
    const { view, missions } = this;
    const hasNoLegion = !LegionData.isHaveLegion();
    view.setPage('c_jion', hasNoLegion);
    if (hasNoLegion) return;
    this.freeMissions = missions.aryItem.filter(({ aryHeroID }) => !aryHeroID.length);
    this.underWay = missions.aryItem.filter(({ aryHeroID }) => aryHeroID.length);
    // The mission that the player has chosen stays. If its heroes have left, the first free one is chosen.
    const previousId = this.chosen?.id;
    this.chosen = this.freeMissions.find(({ id }) => id === previousId) ?? this.freeMissions[0] ?? null;

    const missionsLeft = Math.max(0, missionsPerDay() - missions.completeValue);
    view.getChild('text_task_num').text = text(LEFT_TODAY_TEXT, missionsLeft, missionsPerDay());
    const isResetExpensive = missions.refreshTimes >= numberSetting(CHEAP_RESETS_SETTING);
    view.setPage('c_refresh', isResetExpensive);
    view.getChild('text_cost').text = String(resetPrice());
    view.getChild('text_task_up').text = this.qualityTip();

    showWeeklyPrestige(view);
    this.updateTimes();
    this.missionTeam.show(this.chosen);
  }

  /** Called every second: updates the times, and reports missions whose heroes have returned. */
  private updateTimes(): void {
    if (!LegionData.isHaveLegion()) return;
    const { view } = this;
    const timeUntil = (until: number) => ComFunConfig.frameTime(Math.max(0, until - CharData.time));
    const [, tomorrow] = LegionData.today();
    view.getChild('text_time1').text = text(Text.RESETS_IN, timeUntil(this.missions.prestigeRefreshTime));
    view.getChild('text_itme').text = text(Text.RESETS_IN, timeUntil(tomorrow));
    view.getChild('lis_item').numItems = this.freeMissions.length;
    view.getChild('lis_item').selectedIndex = this.chosen ? this.freeMissions.indexOf(this.chosen) : -1;
    view.getChild('lis_own').numItems = this.underWay.length;

    // Reports a mission to the analytics service when its heroes return while this page is open.
    for (const { id, finishTime } of this.underWay) {
      const isAway = finishTime > CharData.time;
      if (isAway) this.missionsAway.add(id);
      else if (this.missionsAway.delete(id)) LegionLogic.reportMission(id, TaskStatus.COMPLETED);
    }
  }

  /** Text for the level at which missions of a higher quality appear, for example "Epic missions from Lv. 60". */
  private qualityTip(): string {
    const bestQualities = new Map<number, number>();
    for (const { lv, quality } of TemplateReader.getTemplateArray(TemplateReader.FACTION_PERSON_MISSION))
      bestQualities.set(lv, Math.max(bestQualities.get(lv) ?? 0, quality));
    const steps = [...bestQualities].map(([level, quality]) => ({ level, quality })).sort((a, b) => a.level - b.level);
    const current = steps.findLast(({ level }) => level <= CharData.lv) ?? steps[0];
    const next = steps.find(({ level, quality }) => level > CharData.lv && quality > current.quality);
    return next ? text(NEXT_QUALITY_TEXT, text(QUALITY_TEXTS[next.quality - 1]), next.level) : text(BEST_QUALITY_TEXT);
  }

  /** Shows a mission without heroes. A tap shows its details and an empty team. */
  private drawFree(index: number, item: UiButton<'Common/com_OwnTask.lis_item_item'>): void {
    const mission = this.freeMissions[index];
    const { row } = mission;
    // A reward is "type:id:count".
    const idOf = (reward: string) => Number(reward.split(':')[1]);
    const prestigeReward = splitList(row.rewards).find(
      (reward) => idOf(reward) === GameDataConfig.RESOURCE_ID_LEGION_PRESTIGE,
    );

    item.name = `mission_${mission.id}`;
    item.getChild('text_name').text = row.name;
    item.getChild('text_name').color = ComFunConfig.getColorOfQuality(row.quality);
    item.getChild('text_des1').text = text(HOURS_TEXT, Math.ceil(row.time / 3600));
    item.getChild('text_des2').text = text(Text.PRESTIGE_GAINED, costCount(prestigeReward));
    item.offAll(this);
    item.onClick(this, () => {
      this.chosen = mission;
      this.missionTeam.removeAll();
      this.updateTimes();
      this.missionTeam.show(mission);
    });
  }

  /** Shows a mission whose heroes are away. When they have returned, a tap claims the reward. */
  private drawUnderWay(index: number, item: UiButton<'Common/com_OwnTask.lis_own_item'>): void {
    const mission = this.underWay[index];
    const secondsLeft = mission.finishTime - CharData.time;
    item.name = `way_${mission.id}`;
    item.setPage('c_state', secondsLeft <= 0);
    ComSlot.setComSlot(item.getChild('n1'), `${ComSlot.HERO}:${mission.aryHeroID[0]}:1`, false).setOnClick(false);
    item.getChild('text_title2').text = mission.row.name;
    item.getChild('text_title2').color = ComFunConfig.getColorOfQuality(mission.row.quality);
    item.getChild('text_des1').text = text(Text.BACK_IN, ComFunConfig.frameTime(Math.max(0, secondsLeft)));
    item.offAll(this);
    item.onClick(this, () => {
      const hasReturned = mission.finishTime <= CharData.time;
      const withoutPayment = 0;
      if (hasReturned) LegionLogic.sendGetPersonReward(mission.id, withoutPayment, item);
      else this.openDetails(mission);
    });
  }

  /** Shows the details of a mission under way. When its reward has been claimed, the same window shows the next one. */
  private openDetails(mission: LegionMission_PersonItem): void {
    const missions = [...new Set([mission, ...this.underWay])];
    openPanel(P.LEGION_MISSION_SEE_PERSON, { param: missions.map(({ id }) => id).join(':') });
  }

  private get missions() {
    return LegionData.inst.m_pLegionMission_Person;
  }
}
