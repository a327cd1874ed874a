import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Proto } from '../proto/Proto';
import { type FunctionRow, functionTargets, isRewardClaimable, isAnnouncedEarly } from '../core/functionTargets';
import { Page } from '../ui/framework/Page';

const UNFOLD_SECONDS_SETTING = 105025;
/** Pages of the controller `c_state`. */
const UNFOLDED = 0;
const FOLDED = 1;

/**
 * Shows the next game feature that the player can unlock, or an unlocked one whose reward can be claimed. Folds while
 * the player moves the map.
 */
export class FunctionNotice extends Page<'MainInterface/MainInterface_Notice'> {
  m_needFunNotice: FunctionRow[] = [];
  m_curFunNotice: FunctionRow | null = null;
  /** Seconds for which the map has not moved. */
  private stayTime = 0;

  constructor() {
    super('MainInterface/MainInterface_Notice');
    this.view.onClick(this, () => openPanel(PanelManageIdx.COM_FUNOPEN_WINDOW, { aryFun: this.m_needFunNotice }));
  }

  /** Shows the notice: the next game feature that the player can unlock, or one whose reward he can claim. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.checkFuntion();
    this.unfold();
    this.LvUPupdate();
    // A new level or a claimed reward can change the shown game feature.
    GameEventManager.on(E.PLAYER_LV_UPDATE, this, this.LvUPupdate);
    GameEventManager.on(E.COMMON_OBTAINITEM_ONHIDE, this, this.LvUPupdate);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerFunctionLvRewardReq, this, this.LvUPupdate);
    // The notice gives way while the player moves the map.
    GameEventManager.on(E.WORLDMAP_MOVE, this, this.foldForMove);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.unfoldAfterMove);
    return true;
  }

  private checkFuntion(): void {
    this.m_needFunNotice = functionTargets();
  }

  /**
   * Shows the next game feature to unlock. If all are unlocked, shows one whose reward can be claimed. If there is none
   * either, hides the notice.
   */
  LvUPupdate(): void {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.FUNCTION_NOTICE)) return;
    const nextToUnlock = this.m_needFunNotice.find(isAnnouncedEarly);
    const claimable = this.m_needFunNotice.find(isRewardClaimable);
    const feature = nextToUnlock ?? claimable ?? null;
    this.m_curFunNotice = feature;
    const { view } = this;
    view.getChild('ani_circle').visible = !!claimable;
    if (!feature) {
      GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, ['gro_notice', false]);
      return;
    }
    this.unfold();
    view.getChild('text_name').text = feature.name;
    view.getChild('text_lv').text = nextToUnlock
      ? TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, feature.lv)
      : TemplateReader.getLanguageById(Text.REWARD_READY);
    view.getChild('text_function').text = feature.function;
    view.getChild('icon').url = ResConfig.getMainInterfaceRes(feature.icon);
  }

  private fold(): void {
    this.view.setPage('c_state', FOLDED);
  }

  private unfold(): void {
    this.view.setPage('c_state', UNFOLDED);
  }

  private get isFolded(): boolean {
    return this.view.getController('c_state').selectedIndex === FOLDED;
  }

  private foldForMove(): void {
    this.stayTime = 0;
    if (!this.isFolded) this.fold();
  }

  /** Called every second: unfolds the notice when the player has not moved the map for a while. */
  private unfoldAfterMove(): void {
    const { SceneManage, PanelManage } = ManageBasis;
    const isMapInView =
      SceneManage.CurrSceneID === SceneType.WMAP && !PanelManage.IsNoMainUIShow() && !SysGameConfig.GUIDE_ONGOING;
    const mayUnfold = isMapInView && this.m_curFunNotice && this.isFolded;
    this.stayTime = mayUnfold ? this.stayTime + 1 : 0;
    if (mayUnfold && this.stayTime >= numberSetting(UNFOLD_SECONDS_SETTING)) this.unfold();
  }
}
