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
const UNFOLDED = 0;
const FOLDED = 1;

/**
 * Shows the next game feature that the player can unlock, or an unlocked one whose reward can be claimed. Folds while
 * the player moves the map.
 */
export class FunctionNotice extends Page<'MainInterface/MainInterface_Notice'> {
  m_needFunNotice: FunctionRow[] = [];
  m_curFunNotice: FunctionRow | null = null;
  private stayTime = 0;

  constructor() {
    super('MainInterface/MainInterface_Notice');
    this.view.onClick(this, () => openPanel(PanelManageIdx.COM_FUNOPEN_WINDOW, { aryFun: this.m_needFunNotice }));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.checkFuntion();
    this.fold(UNFOLDED);
    this.LvUPupdate();
    GameEventManager.on(E.WORLDMAP_MOVE, this, this.onMapMoves);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.on(E.PLAYER_LV_UPDATE, this, this.LvUPupdate);
    GameEventManager.on(E.COMMON_OBTAINITEM_ONHIDE, this, this.LvUPupdate);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerFunctionLvRewardReq, this, this.LvUPupdate);
    return true;
  }

  private checkFuntion(): void {
    this.m_needFunNotice = functionTargets();
  }

  LvUPupdate(): void {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.FUNCTION_NOTICE)) return;
    const claimable = this.m_needFunNotice.find(isRewardClaimable);
    const row = this.m_needFunNotice.find(isAnnouncedEarly) ?? claimable ?? null;
    this.m_curFunNotice = row;
    const { view } = this;
    view.getChild('ani_circle').visible = !!claimable;
    if (!row) {
      GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, ['gro_notice', false]);
      return;
    }
    this.fold(UNFOLDED);
    view.getChild('text_name').text = row.name;
    view.getChild('text_lv').text = isAnnouncedEarly(row)
      ? TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, row.lv)
      : TemplateReader.getLanguageById(Text.REWARD_READY);
    view.getChild('text_function').text = row.function;
    view.getChild('icon').url = ResConfig.getMainInterfaceRes(row.icon);
  }

  private fold(page: number): void {
    this.view.setPage('c_state', page);
  }

  private get isFolded(): boolean {
    return this.view.getController('c_state').selectedIndex === FOLDED;
  }

  private onMapMoves(): void {
    this.stayTime = 0;
    if (!this.isFolded) this.fold(FOLDED);
  }

  private updateTime(): void {
    const { SceneManage, PanelManage } = ManageBasis;
    const isMapResting =
      SceneManage.CurrSceneID === SceneType.WMAP &&
      this.m_curFunNotice &&
      this.isFolded &&
      !PanelManage.IsNoMainUIShow() &&
      !SysGameConfig.GUIDE_ONGOING;
    this.stayTime = isMapResting ? this.stayTime + 1 : 0;
    if (isMapResting && this.stayTime >= numberSetting(UNFOLD_SECONDS_SETTING)) this.fold(UNFOLDED);
  }
}
