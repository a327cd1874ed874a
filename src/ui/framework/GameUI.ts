/*
 * Builds the stack of layer components that panels are placed in, and shows a loading sign in
 * front of them. The constructor fills the static layer fields, and `layerOf` reads those fields
 * to turn a layer id into its component, so an instance must exist before `layerOf` returns
 * anything useful. `inst` creates one on first use. The loading sign is a child of the root itself
 * and not of a layer.
 */
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { stage } from '../../engine/Stage';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { layer } from './layer';

const LOADING_SIGN_RADIUS = 85;

/** Root of everything above the scenes: the layers for the panels, from back to front. */
export class GameUI extends UiComponent {
  static mainUI: UiComponent;
  static panelLayer: UiComponent;
  static dialogLayer: UiComponent;
  static popupLayer: UiComponent;
  static noticeLayer: UiComponent;
  static msagBoxLayer: UiComponent;
  static guideLayer: UiComponent;
  static topLayer: UiComponent;
  static debugLayer: UiComponent;
  private static _inst: GameUI | null = null;

  private mc_loading: UiComponent<'Common/Com_LoadingCircle'> | null = null;

  constructor() {
    super();
    this.name = 'GameUI';
    GameUI._inst ??= this;
    const names = [
      'mainUI',
      'panelLayer',
      'dialogLayer',
      'popupLayer',
      'noticeLayer',
      'msagBoxLayer',
      'guideLayer',
      'topLayer',
      'debugLayer',
    ] as const;
    // The order of `names` is the drawing order: a child added later lies in front, so `mainUI` is
    // at the back and `debugLayer` in front.
    for (const name of names) GameUI[name] = this.addChild(layer(name));
  }

  static get inst(): GameUI {
    return GameUI._inst ?? new GameUI();
  }

  /** The component that holds the panels of a layer. */
  static layerOf(id: PanelManageLayer): UiComponent | null {
    switch (id) {
      case PanelManageLayer.MAINUI:
        return GameUI.mainUI;
      case PanelManageLayer.PANELLAYER:
        return GameUI.panelLayer;
      case PanelManageLayer.POPUPLAYER:
        return GameUI.popupLayer;
      case PanelManageLayer.NOTICELAYER:
        return GameUI.noticeLayer;
      case PanelManageLayer.MSAGBOXLAYER:
        return GameUI.msagBoxLayer;
      case PanelManageLayer.GUIDELAYER:
        return GameUI.guideLayer;
      case PanelManageLayer.TOPLAYER:
        return GameUI.topLayer;
      case PanelManageLayer.DEBUGLAYER:
        return GameUI.debugLayer;
      default:
        return null;
    }
  }

  /**
   * Shows the loading sign while a reply of the server is late. The window that restores a lost connection has its own
   * loading sign.
   */
  showLoadingCircle(): void {
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_SOCKET_RECONNECT)) return;
    // Created on the first call and then reused. If creation yields nothing, the field stays empty
    // and the next call tries again.
    this.mc_loading ??= UiPackage.createComponent('Common/Com_LoadingCircle');
    if (!this.mc_loading) return;
    this.addChild(this.mc_loading);
    // Centres the sign by its top left corner: on a stage of 1334 × 750 it goes to (582, 290).
    this.mc_loading.setXY(stage.width / 2 - LOADING_SIGN_RADIUS, stage.height / 2 - LOADING_SIGN_RADIUS);
    this.mc_loading.getTransition('ani').repeat();
  }

  remvoveLoadingCircle(): void {
    // Does nothing if the sign was never created or is already removed, so callers may call this
    // twice.
    if (!this.mc_loading?.parent) return;
    this.mc_loading.getTransition('ani').stop();
    this.removeChild(this.mc_loading);
  }
}
