import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { Page } from '../ui/framework/Page';
import { Proto } from '../proto/Proto';
import { FunctionMissionData } from './FunctionMissionData';

const { API } = Proto;
const QUESTIONS_OF_FUNCTION = 1;

/** Portraits at the edge of the screen. Each one opens the missions that introduce a function. */
export class FunctionMissionSimple extends Page<'MainInterface/MainInterface_MissionSimple'> {
  private funIds: number[] = [];

  constructor() {
    super('MainInterface/MainInterface_MissionSimple');
    this.view.getChild('lst_mission').setRenderer(this, this.drawPortrait);
    this.view.getChild('lst_missionAni').setRenderer(this, this.drawRedPoint);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.view.setPage('c_scene', ManageBasis.SceneManage.CurrSceneID);
    GameEventManager.onMsg(API.ProtoMission_MissionGetFunctionMissionsReq, this, this.refresh);
    GameEventManager.onMsg(API.ProtoMission_MissionGetFunctionMissionRewardReq, this, this.refresh);
    this.refresh();
    return true;
  }

  /** Shows a portrait for each function with unclaimed missions. The red dots above them are a second list. */
  private refresh(): void {
    const { inst: missions } = FunctionMissionData;
    this.funIds = missions.aryFunId.filter((id) => missions.mapMission.has(id) && !missions.isAllFinish(id));
    for (const name of ['lst_mission', 'lst_missionAni'] as const) {
      const list = this.view.getChild(name);
      list.numItems = this.funIds.length;
      list.resizeToFit();
    }
  }

  private drawPortrait(index: number, item: UiOf<'MainInterface/MainInterface_MissionSimple.lst_mission_item'>): void {
    const funId = this.funIds[index];
    const missionSet = missionSetOf(funId);
    item.offAll(this);
    // On the field map a plate keeps the portrait apart from the buildings behind it.
    item.setPage('c_plate', ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP);
    item.getChild('lod_herohead').url = missionSet ? ResConfig.getFunctionMissionHead(missionSet.heroid) : '';
    item.getChild('title').text = missionSet?.title ?? '';
    if (missionSet) item.onClick(this, this.openMissions, [funId, missionSet.pl_id]);
  }

  private drawRedPoint(
    index: number,
    item: UiOf<'MainInterface/MainInterface_MissionSimple.lst_missionAni_item'>,
  ): void {
    item.getChild('ani_circle').visible = true;
    item.showRedPoint(FunctionMissionData.inst.isHaveRed(this.funIds[index]));
  }

  /** Opens the missions or, for some functions, a questionnaire. */
  private openMissions(funId: number, panel: number): void {
    if (panel === PanelManageIdx.FUNCTION_MISSION_DETAIL) openPanel(panel, { funId });
    else if (panel === PanelManageIdx.ACTIVITY_DIAOCHA) openPanel(panel, { type: QUESTIONS_OF_FUNCTION, tab: funId });
  }
}

/** The row with title and hero for the missions of a function; undefined if it has no missions. */
export function missionSetOf(funId: number) {
  const first = FunctionMissionData.inst.mapMission.get(funId)?.[0];
  const row = first && TemplateReader.getTemplateById(TemplateReader.FunctionMission, first.defId);
  return row && TemplateReader.getTemplateById(TemplateReader.FunctionMissionType, row.type);
}
