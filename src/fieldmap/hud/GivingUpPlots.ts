import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';

/** Pages of the controller `c_scene`: what the left part of the interface shows. */
export enum LeftPage {
  TREASURE_MAP,
  KING_WAR,
  GIVING_UP_PLOTS,
}

/** Groups of the main interface that are hidden while the player gives up plots. */
const HIDDEN_GROUPS = [
  'gro_chat',
  'com_player_head',
  'gro_mission',
  'gro_rmap_up',
  'lst_mission',
  'lst_Condition',
  'gro_menu_down',
];

/**
 * Mode of the treasure map in which the player chooses plots that his server gives up. `open` starts it. Only the plots and
 * the buttons of this mode are visible then. The player taps the plots on the map (`RMap_OccupiedAreaLayer`).
 */
export class GivingUpPlots {
  constructor(private readonly view: UiOf<'MainInterface/MainInterface_RMapLeft'>) {
    view.getChild('btn_close').onClick(this, this.CloseOccupied);
    view.getChild('btn_save').onClick(this, this.save);
    view.getChild('btn_tip').onClick(this, () => openPanel(P.RMAP_PLAY_TIPS2));
  }

  /** Called when the interface of the treasure map opens. */
  listen(): void {
    GameEventManager.on(E.RMAP_OCCUPIED_ADANDON_UPDATA, this, this.ShowOccupiedDesc);
  }

  /** Called when the interface closes. */
  stopListening(): void {
    GameEventManager.offAllCaller(this);
  }

  open(): void {
    this.view.setPage('c_scene', LeftPage.GIVING_UP_PLOTS);
    this.setMode(true);
    this.ShowOccupiedDesc();
  }

  CloseOccupied(): void {
    this.view.setPage('c_scene', LeftPage.TREASURE_MAP);
    this.setMode(false);
  }

  private setMode(isOn: boolean): void {
    for (const group of HIDDEN_GROUPS) GameEventManager.event(E.MAIN_INTERFACE_GROUP_VISIBLE, [group, !isOn]);
    ResouMapData.TiledResInt?.setAbandonOccupied(isOn);
    for (const panel of [P.MAIN_RESSHOW, P.RMAP_MARCHING_PANEL] as const) {
      if (isOn) ManageBasis.PanelManage.hidePanel(panel);
      else openPanel(panel);
    }
    GameEventManager.event(E.RMAP_CHANGE_UI);
  }

  /** Shows how many plots the player's server will keep, of how many it has. Without `kept`, it keeps all. */
  private ShowOccupiedDesc(kept = -1): void {
    const ownPlots = ResouMapData.getServiceOccupiedNum(CrossServerLogic.inst.getOwnServiceID());
    this.view.getChild('text_desc').text = `${kept < 0 ? ownPlots : kept}/${ownPlots}`;
  }

  /** Gives up the chosen plots. The player must confirm this, which ends the mode. */
  private save(): void {
    ResouMapData.TiledResInt?.OccupiedAreaLayer?.SaveOccupied(() => this.CloseOccupied());
  }
}
