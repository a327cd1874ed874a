import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { ComFunConfig } from '../core/ComFunConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData } from './LegionData';
import type { LegionJoinData } from './LegionJoinData';

/** `c_style` of a window that has opened by itself to suggest joining a legion. */
const SUGGESTION_STYLE = 1;
/** The hero who suggests it. */
const HERALD_HERO = 1023;

/** Window for players without a legion: the benefits of a legion, and buttons to join or found one. */
export class Legion extends QF_Window<'Legion/Legion'> {
  private isSuggestion = false;

  constructor() {
    super('Legion/Legion');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getLegionBg();
    view
      .getChild('btn_list')
      .onClick(this, () =>
        openPanel(PanelManageIdx.LEGION_LIST_WND, { autoJoinAni: this.isSuggestion }, thenGuideDone()),
      );
    view.getChild('btn_create').onClick(this, () => openPanel(PanelManageIdx.LEGION_CREATE_WND));
    const list = view.getChild('list_item');
    list.on('clickitem', this, (item: UiOf<'Legion/benefit'>) =>
      openPanel(PanelManageIdx.LEGION_JOIN_DETAIL, { tab: list.children.indexOf(item) }),
    );
  }

  /**
   * Shows the benefits of a legion. A player who already has one sees his legion's main window instead, unless this
   * window has opened only to suggest joining one.
   */
  override onDisplay(record: LegionJoinData | null = null): boolean {
    this.isSuggestion = record?.c_style === SUGGESTION_STYLE;
    if (LegionData.isHaveLegion()) {
      if (!this.isSuggestion) openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: record?.tab });
      return false;
    }
    super.onDisplay(record);
    this.showSuggestion();
    GameEventManager.on(GameEventType.LEGION_CREATE, this, openOwnLegion);
    // A legion may accept the player while this window is open.
    GameEventManager.on(GameEventType.LEGION_GET_INFO, this, openOwnLegion);
    return true;
  }

  /**
   * In a window that has opened by itself, shows a hero who suggests joining a legion, and highlights the button to the
   * list of legions.
   */
  private showSuggestion(): void {
    const { view, isSuggestion } = this;
    // A suggestion is closed only with its button, not with a tap beside the window.
    this.setMaskClick(!isSuggestion);
    view.setPage('c_style', isSuggestion);
    view.getChild('btn_list').setPage('c_ani', isSuggestion);
    if (!isSuggestion) return;
    ComFunConfig.createHeroSpineAni(view.getChild('lod_hero'), null, HERALD_HERO);
    // `isNeedPopJoinLegion` limits the number of suggestions.
    GameLocalStorage.setItem('JoinLegionPopNum', Number(GameLocalStorage.getItem('JoinLegionPopNum')) + 1);
  }
}

/** Opens the player's legion as soon as he has one, and closes the windows for joining and founding. */
export function openOwnLegion(): void {
  if (!LegionData.isHaveLegion()) return;
  const { PanelManage, PopPanelLogic } = ManageBasis;
  PanelManage.hidePanel(PanelManageIdx.LEGION_JOIN);
  // `LEGION_JOIN` can be a login popup. As another window opens now, the remaining login popups are cancelled.
  PopPanelLogic.closedWithAll([PanelManageIdx.LEGION_JOIN]);
  PanelManage.hidePanel(PanelManageIdx.LEGION_LIST_WND);
  PanelManage.hidePanel(PanelManageIdx.LEGION_CREATE_WND);
  openPanel(PanelManageIdx.LEGION_INFO_DLG);
}
