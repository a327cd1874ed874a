import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { isKing } from '../kingsLegion';
import { OpenOnReply } from './OpenOnReply';
import type { PalaceVisitData } from './records';
import { type Mission, drawMission, rewardFactorOf } from './missionRow';

const { API } = Proto;
const DOUBLE_TEXT = 110009;
const USED_UP_TEXT = 110012;
const NEXT_TEXT = 110013;
const TIMER_MS = 600;
/** Seconds between two requests for new missions, while the old ones have ended and the new ones have not arrived. */
const SECONDS_BETWEEN_REQUESTS = 10;

/**
 * The daily missions of all legions: a legion must take some cities before the missions end. The king can double the
 * rewards of some missions. The window requests the missions first (`onDisplay`), and opens when they arrive. `UpData`
 * lists them, and `TaskClick` updates the king's button for the selected one. Between the end of the missions and the
 * next ones there is a pause (`showTime`).
 */
export class PalacePrivilege extends QF_Dialog<'Palace/Privilege'> {
  private readonly panelOpener = new OpenOnReply(P.PALACE_PRIVILEGE);
  /** Time at which the window last requested the next missions. */
  private requestedAt = 0;
  /** Id of the selected mission. */
  private chosenId = 0;

  constructor() {
    super('Palace/Privilege');
    const { view } = this;
    const list = view.getChild('list_task');
    list.setRenderer(this, (index: number, item: UiOf<'Palace/Privilege.list_task_item'>) => {
      drawMission(this.missions[index], item);
    });
    list.on('clickitem', this, () => {
      this.chosenId = this.missions[list.selectedIndex]?.id ?? 0;
      this.TaskClick();
    });
    view.getChild('btn_double').onClick(this, () => {
      const mission = this.chosen;
      if (mission) LegionLogic.sendDoubleReward(mission.id);
    });
  }

  private get missions(): Mission[] {
    return LegionData.inst.publicMissions;
  }

  private get chosen(): Mission | undefined {
    return this.missions.find(({ id }) => id === this.chosenId);
  }

  /** Requests the missions first. The reply opens the window again, with `isResp`. */
  override onDisplay(record: PalaceVisitData): boolean {
    // A player who comes back from another window (`isBack`) sees the missions as he left them.
    if (!record.isResp && !record.isBack()) {
      this.panelOpener.request(API.ProtoFaction_FactionGetPublicMissionReq, () => LegionLogic.sendGetPublicMission());
      return false;
    }
    super.onDisplay(record);
    this.chosenId = 0;
    this.UpData();
    this.showTime();
    timer.loop(TIMER_MS, this, this.showTime);
    for (const code of [
      API.ProtoFaction_FactionGetPublicMissionReq,
      API.ProtoFaction_FactionDoubleRewardReq,
      API.ProtoFaction_FactionGetFactionSimpleInfoReq,
    ])
      GameEventManager.onMsg(code, this, () => this.UpData());
    // A reward was doubled or a city has a new owner: reload the missions.
    GameEventManager.on(E.LEGION_MISSION_DAILY_UPDATE, this, () => LegionLogic.sendGetPublicMission());
    return true;
  }

  /** Lists the missions. Unless the player has selected one, the first mission without doubled rewards is selected. */
  private UpData(): void {
    const { view } = this;
    const canOnlyWatch = !isKing();
    view.setPage('c_type', canOnlyWatch);
    const list = view.getChild('list_task');
    const { missions } = this;
    list.numItems = missions.length;
    const missionToSelect = this.chosen ?? missions.find((mission) => rewardFactorOf(mission) === 1) ?? missions[0];
    list.selectedIndex = missions.indexOf(missionToSelect);
    this.chosenId = missionToSelect?.id ?? 0;
    // Updates the button that doubles the rewards of the selected mission.
    this.TaskClick();
  }

  /** Updates the button with which the king doubles the rewards of the selected mission. */
  private TaskClick(): void {
    const { view, chosen } = this;
    const doublingsLeft = numberSetting(Setting.DOUBLED_MISSIONS) - LegionData.inst.m_nDoubleRewardTimes;
    const button = view.getChild('btn_double');
    button.enabled = !!chosen && rewardFactorOf(chosen) === 1 && doublingsLeft > 0;
    button.title = TemplateReader.getLanguageById(doublingsLeft > 0 ? DOUBLE_TEXT : USED_UP_TEXT);
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.USES_LEFT, Math.max(0, doublingsLeft));
  }

  /** Shows how long the missions last, or when the next ones come, and requests the next ones at that time. */
  private showTime(): void {
    // All missions have the same times.
    const [anyMission] = this.missions;
    if (!anyMission) return;
    const { settlementTime: missionsEnd, refreshTime: nextMissionsCome } = anyMission;
    const now = CharData.time;
    const haveEnded = missionsEnd < now;
    this.view.setPage('c_state', haveEnded);
    const timeUntil = (end: number) => ComFunConfig.frameTime(Math.max(0, end - now));
    if (!haveEnded) {
      this.view.getChild('text_time').text = TemplateReader.getLanguageById2(
        Text.MISSIONS_END_IN,
        timeUntil(missionsEnd),
      );
      return;
    }
    this.view.getChild('text_nexttime').text = TemplateReader.getLanguageById2(NEXT_TEXT, timeUntil(nextMissionsCome));

    const hasJustRequested = now - this.requestedAt < SECONDS_BETWEEN_REQUESTS;
    if (nextMissionsCome >= now || hasJustRequested) return;
    this.requestedAt = now;
    LegionLogic.sendGetPublicMission();
  }
}
