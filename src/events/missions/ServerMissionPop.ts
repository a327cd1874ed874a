import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { Transition } from '../../engine/ui/Transition';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { seenChapter, ServerMissionLogic } from '../ServerMissionLogic';

/** Announces a new chapter with a picture that fills the screen. */
export class ServerMissionPop extends QF_Dialog<'Rise/Rise_Layer'> {
  private animation: Transition | null = null;

  constructor() {
    super('Rise/Rise_Layer');
    this.no_bars = true;
    this.onClick(this, this.onTap);
  }

  /** Shows the picture of the chapter that has just begun. Then this chapter is not announced again. */
  override onDisplay(): boolean {
    super.onDisplay();
    const chapter = ServerMissionLogic.inst.getChapterID();
    const { view } = this;
    view.setPage('c_state', chapter - 1);
    view.getChild('lod').url = ResConfig.getActivityOpenBg2(`rise_${chapter}.jpg`);
    this.animation = view.findTransition(`ani_rise_${chapter}`);
    this.animation?.play();
    if (seenChapter() < chapter) GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_SERVER_MISSION, chapter);
    // The window of the missions, if it is open behind this one, changes to the new chapter.
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SERVER_MISSION))
      GameEventManager.event(GameEventType.SERVER_MISSION_UPDATE_CHAPTER, chapter);
    return true;
  }

  /** The first tap ends the animation, the next one closes the window. */
  private onTap(): void {
    if (this.animation?.playing) this.animation.stop(true);
    else this.closeInterfaceAndRestore();
  }

  /** The result of a season waits until the new chapter has been announced. */
  override onHide(): void {
    super.onHide();
    if (ManageBasis.classes.CrossSettlementLogic.inst.isShowSettlement())
      openPanel(PanelManageIdx.COMMON_CROSS_SETTLEMENT);
  }
}
