import { FunctionManage } from '../core/FunctionManage';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { type FunctionMission, FunctionMissionData } from './FunctionMissionData';
import type { FunctionMissionDetailParam } from './FunctionMissionDetailParam';
import { FunctionMissionLogic } from './FunctionMissionLogic';
import { missionSetOf } from './FunctionMissionSimple';
import { CLAIMABLE, OPEN, TAKEN } from './TaskData';

const { API } = Proto;
/** Kind of a mission without a counter. Its goal is 1. */
const UNCOUNTED_KIND = 116;

/** Lists claimable missions first and claimed ones last. */
export function sortMission(missions: readonly FunctionMission[]): FunctionMission[] {
  return [CLAIMABLE, OPEN, TAKEN].flatMap((wanted) => missions.filter(({ state }) => state === wanted));
}

/** How often the player must do what the mission asks for. The column `param` contains "kind:city:goal". */
export function goalOf(param: unknown): number {
  const [kind, , goal] = String(param).split(':').map(Number);
  return kind === UNCOUNTED_KIND ? 1 : goal;
}

/** Window with the missions that introduce one function. */
export class FunctionMissionDetail extends QF_Window<'Common/Win_TroopsMission'> {
  private funId = 0;
  private missions: FunctionMission[] = [];

  constructor() {
    super('Common/Win_TroopsMission');
    this.view.getChild('lst_mission').setRenderer(this, this.onRenderMission);
  }

  /** Opens the window with the hero who introduces the function and its missions. */
  override onDisplay(record: FunctionMissionDetailParam): boolean {
    const missionSet = missionSetOf(record.funId);
    if (!missionSet) {
      // The server sends the missions when their function opens. Until then, a prompt says what the player needs for
      // this.
      FunctionManage.inst.IsOpenAndPrompt(record.funId);
      return false;
    }
    super.onDisplay(record);
    this.funId = record.funId;
    this.setTitle({ strTitle: missionSet.title });
    ComFunConfig.createHeroSpineAni(this.view.getChild('lod_hero'), null, missionSet.heroid);
    const [firstMission] = FunctionMissionData.inst.mapMission.get(this.funId)!;
    this.view.getChild('text_tips').text =
      TemplateReader.getTemplateById(TemplateReader.FunctionMission, firstMission.defId)?.text_tips ?? '';
    GameEventManager.onMsg(API.ProtoMission_MissionGetFunctionMissionsReq, this, this.update);
    GameEventManager.onMsg(API.ProtoMission_MissionGetFunctionMissionRewardReq, this, this.update);
    this.update();
    return true;
  }

  /** Redraws the missions after a change. Closes the window when the player has claimed all of them. */
  private update(): void {
    this.missions = sortMission(FunctionMissionData.inst.mapMission.get(this.funId) ?? []);
    if (FunctionMissionData.inst.isAllFinish(this.funId)) {
      this.closeInterfaceAndRestore();
      return;
    }
    const list = this.view.getChild('lst_mission');
    list.numItems = this.missions.length;
    list.scrollToView(0);
  }

  /** Draws a mission with its progress, its first reward, and a button that claims it or leads to it. */
  private onRenderMission(index: number, item: UiOf<'Common/Win_TroopsMission.lst_mission_item'>): void {
    const mission = this.missions[index];
    const row = TemplateReader.getTemplateById(TemplateReader.FunctionMission, mission.defId);
    item.visible = !!row;
    if (!row) return;
    item.getChild('text_process').text = ComFunConfig.frameColorCurrAndNeed(mission.num, goalOf(row.param));
    item.getChild('text_aimUnit').text = row.describe;
    ComSlot.setComSlot(item.getChild('com_slot_rewards'), row.rewards.split(',')[0]);
    item.setPage('c_state', mission.state);
    const button = item.getChild('btn_jump');
    const isClaimable = mission.state === CLAIMABLE;
    button.text = TemplateReader.getLanguageById(isClaimable ? Text.CLAIM : Text.GO);
    button.setPage('c_state', isClaimable);
    button.showRedPoint(isClaimable);
    button.offAll(this);
    button.onClick(this, this.onClickJump, [mission]);
  }

  /** Claims a completed mission, or opens the panel in which the player can do it. */
  private onClickJump({ defId, state }: FunctionMission): void {
    const row = TemplateReader.getTemplateById(TemplateReader.FunctionMission, defId)!;
    const hasPanel = row.pl_id !== '-1';
    if (state === CLAIMABLE) FunctionMissionLogic.sendGetRewards(defId);
    else if (state === OPEN && hasPanel) ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param, this);
  }
}
