import { Callback } from '../../engine/Callback';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { QF_Window } from '../framework/QF_Window';
import type { ComAchieveParam } from './ComAchieveParam';

const isBusy = () =>
  ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE || ManageBasis.PanelManage.isShowingPrizes;

/** A short banner for something accomplished; it waits for the end of a battle and until what was won has been seen. */
export class ComAchieve extends QF_Window<'Common/com_achieve'> {
  constructor() {
    super('Common/com_achieve');
    this.view.getChild('lod_achieve').url = ResConfig.getImg('bg_achieve');
    this.view.getChild('lod_bg').url = ResConfig.getImg('bg_achieve1');
    this.view.touchable = false;
  }

  override onDisplay(record: ComAchieveParam | null = null): boolean {
    if (!record) return false;
    if (isBusy()) {
      this.m_PanelData = record;
      GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, this, this.showLater);
      GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.showLater);
      GameEventManager.on(GameEventType.SCENE_CHANGE_COMPLETE, this, this.giveUp);
      return false;
    }
    this.stopWaiting();
    super.onDisplay(record);
    this.currRemoveMask();
    this.view.setPage('c_state', record.tab);
    this.view.getChild('text_detail').text = record.strTitle;
    this.view.getTransition('show').play(Callback.of(this, this.closeInterface));
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.view.getTransition('show').stop();
    this.stopWaiting();
  }

  private showLater(): void {
    if (isBusy()) return;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_ACHIEVE, this.m_PanelData);
  }

  private giveUp(): void {
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) this.stopWaiting();
  }

  private stopWaiting(): void {
    GameEventManager.offAllCaller(this);
  }
}
