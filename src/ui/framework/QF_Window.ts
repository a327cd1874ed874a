import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { stage } from '../../engine/Stage';
import { Tween } from '../../engine/Tween';
import { closesKeyboardOnly } from '../../engine/ui/endsWriting';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiText } from '../../engine/ui/UiText';
import { ComponentBasis } from './ComponentBasis';
import { QF_SoundManager } from './QF_SoundManager';
import type { AnyComponent, ComponentName } from '../../engine/ui/UiShapes';

/** A part that a window shows as its title: a text, or a picture. */
export interface PanelTitle {
  nLanguageID?: TextId;
  /** Title that replaces the text of `nLanguageID`. */
  strTitle?: string;
  strURL?: string;
}

interface WindowForm {
  autoCenter?: boolean;
  maskAlpha?: number;
  /** The content covers the whole stage. */
  mode?: 'full';
}

/** Sounds of windows and of full screens. */
export const OPEN_SOUND = 101;
export const CLOSE_SOUND = 104;
/** Value of `kind` with which `playHideAnim2` shows an animation. */
const SHRINK = 0;

/**
 * A pop-up in the middle of the screen. Behind it lies the mask: a dark layer that covers the whole screen. A tap on
 * the mask closes the window.
 */
export class QF_Window<out K extends ComponentName = AnyComponent> extends ComponentBasis<K> {
  static WINDOW_MASK_DEFAULT_alpha = 0.8;
  /** URLs of window frames. A window fades in if its frame is one of these. */
  static readonly PLAY_ANIM_COMURL = new Set(
    ['Common', 'NewLogin'].flatMap((name) => [
      `ui://${name}/com_window`,
      `ui://${name}/com_popup`,
      `ui://${name}/com_box`,
    ]),
  );
  /** URLs of the frames of windows that a tap on the mask does not close. */
  static readonly Mask_No_Click = new Set(['ui://Common/com_box', 'ui://Common/com_locked']);
  /** Unused masks. The next windows take them. */
  private static readonly AllHideMask: UiComponent[] = [];

  m_MaskCom: UiComponent | null = null;
  fullWidth = false;
  fullHeight = false;
  IsShowMask = true;
  /** Whether the window is being closed: a second request has no effect. */
  IsCloseIn = false;
  m_isAutoCentered = true;
  m_comWindow: UiComponent | null = null;
  m_strTitle: UiText | null = null;
  m_lodTitle: UiLoader | null = null;
  private maskAlpha = 0.8;
  private maskClick = true;
  /** Whether the content is as large as the stage and takes all taps, also those beside its frame. */
  private coversMask = false;

  /** `component`: address of the window's content in the UI packages, 'Package/Component'. */
  constructor(component?: K, form: WindowForm = {}) {
    super();
    if (form.mode === 'full') this.fullWidth = this.fullHeight = true;
    if (!component) this.IsShowMask = false;
    this.initWindowBasis(component, form);
  }

  /** Creates the window's content and the mask behind it. */
  initWindowBasis(
    component?: K,
    { autoCenter = true, maskAlpha = QF_Window.WINDOW_MASK_DEFAULT_alpha }: WindowForm = {},
  ): void {
    this.m_isAutoCentered = autoCenter;
    const content = component ? UiPackage.createComponent(component) : null;
    if (content) this.initContent(content, component!.replace('/', ':'));
    this.AddMask();
    this.setMaskAlpha(maskAlpha);
    this.resize();
  }

  /** Adds the content, and connects the children that many windows have: frame, close button and resource bars. */
  private initContent(content: UiComponent<K>, name: string): void {
    this.m_comBase = content;
    const pivot = this.isCentred ? 0.5 : 0;
    content.setPivot(pivot, pivot, true);
    content.name = name;
    this.addChild(content);
    this.m_comWindow = content.findChild('com_window') ?? content.findChild('com_dialog');
    this.m_strTitle = (this.m_comWindow?.findChild('title') ?? null) as UiText | null;
    this.m_lodTitle = (this.m_comWindow?.findChild('icon') ?? null) as UiLoader | null;
    (this.m_comWindow?.findChild('btn_close') as UiButton | null)?.onClick(this, this.closeInterfaceAndRestore);
    const resourceBars = content.findChild('com_res') as UiComponent | null;
    if (resourceBars?.children) this.addResCom(resourceBars);
    // A window without `com_res` can have its resource bars directly in the content.
    this.addResCom(content);
    this.coversMask = content.opaque && content.width >= stage.designWidth && content.height >= stage.designHeight;
  }

  private get isCentred(): boolean {
    return this.m_isAutoCentered && !this.fullWidth && !this.fullHeight;
  }

  override closeInterface(): void {
    if (this.IsCloseIn) return;
    this.IsCloseIn = true;
    this.closeSuccess();
  }

  override closeSuccess(): void {
    super.closeSuccess();
    this.IsCloseIn = false;
  }

  /** Colours the frame by the quality of the item that the window shows. */
  setGrade(grade: number): void {
    const picture = this.m_comWindow?.findChild('lod_bg_b') as UiLoader | null;
    if (picture) picture.url = ResConfig.getWindowGrade(grade);
  }

  /** Fades the window in, if its frame is one that fades in. */
  playDisplayAnim(): void {
    if (!this.m_comBase || !QF_Window.PLAY_ANIM_COMURL.has(this.m_comWindow?.resourceURL ?? '')) return;
    this.m_comBase.alpha = 0.6;
    Tween.to(this.m_comBase, { alpha: 1 }, 120);
  }

  /** Shrinks the window into the button `target`, then closes it. Without a target, closes the window at once. */
  playHideAnim2(kind = SHRINK, target: UiObject | null = null): void {
    if (!this.isEventHide) {
      this.isEventHide = true;
      GameEventManager.event(GameEventType.PANEL_HIDE_READY, [this]);
    }
    if (!this.m_comBase || !target || kind !== SHRINK) {
      this.closeSuccess();
      return;
    }
    const { x, y } = centreOnStage(target);
    Tween.to(
      this.m_comBase,
      { x, y, scaleX: 0.1, scaleY: 0.1 },
      400,
      Ease.linear,
      Callback.of(this, this.closeSuccess),
    );
  }

  /** Fits the window and the mask to the stage. */
  resize(): void {
    if (this.m_comBase) this.fitContent(this.m_comBase);
    this.m_MaskCom?.setSize(stage.width, stage.height);
  }

  /** Scales the content in steps of 0.1, so that it fits into the stage, and moves a centred window to the middle. */
  private fitContent(content: UiComponent): void {
    const { width, height, designWidth, designHeight } = stage;
    const stageScale = roundedScale(Math.min(width / designWidth, height / designHeight));
    if (this.fullWidth) content.width = Math.floor(width / stageScale);
    if (this.fullHeight) content.height = Math.floor(height / stageScale);
    const { roomForAppButtons } = this;
    const scaleBelowButtons = roundedScale((height - roomForAppButtons) / designHeight);
    const scale = Math.min(stageScale, scaleBelowButtons);
    const top = roomForAppButtons * scale;
    if (this.isCentred) content.setXY(width / 2, (height + top) / 2);
    content.setScale(scale, scale);
  }

  /** When the game runs inside another app, the buttons of this app need room above a centred window. */
  private get roomForAppButtons(): number {
    return this.isCentred && this.smallGame ? SysGameConfig.QL_GAME_WIN_DIF : 0;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    stage.on('resize', this, this.resize);
    this.resize();
    this.playDisplayAnim();
    this.AddMask();
    this.updateMaskAccess();
    return true;
  }

  override undoDisplay(): void {
    super.undoDisplay();
    this.currRemoveMask();
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    QF_SoundManager.playOtherSound(OPEN_SOUND, this.panelID);
  }

  override onHide(): void {
    super.onHide();
    this.currRemoveMask();
    if (this.parent) QF_SoundManager.playOtherSound(CLOSE_SOUND, this.panelID);
  }

  override onDestroy(): void {
    this.currRemoveMask();
    super.onDestroy();
  }

  // The mask: the dark layer behind the window

  get MaskAlpha(): number {
    return this.maskAlpha;
  }

  set MaskAlpha(alpha: number) {
    this.maskAlpha = alpha;
    if (this.m_MaskCom) this.m_MaskCom.alpha = alpha;
  }

  setMaskAlpha(alpha: number): void {
    this.MaskAlpha = alpha;
  }

  /** Whether a tap beside the window closes it. */
  get MaskClick(): boolean {
    return this.maskClick;
  }

  set MaskClick(enabled: boolean) {
    this.maskClick = enabled;
    this.m_MaskCom?.offAll(this);
    if (enabled && !QF_Window.Mask_No_Click.has(this.m_comWindow?.resourceURL ?? ''))
      this.m_MaskCom?.onClick(this, this.onMaskClick);
    this.updateMaskAccess();
  }

  /**
   * A content that is as large as the stage covers the mask, the dark layer behind the window. If a tap on the mask
   * closes the window, such taps must pass through the empty parts of the content.
   */
  private updateMaskAccess(): void {
    if (!this.coversMask) return;
    const reactsToTaps = (component: UiComponent) => !!component.node.input?.hasListener('click');
    const closesOnMask = !!this.m_MaskCom && reactsToTaps(this.m_MaskCom);
    this.m_comBase.opaque = !closesOnMask || reactsToTaps(this.m_comBase);
  }

  setMaskClick(enabled: boolean): void {
    this.MaskClick = enabled;
  }

  /**
   * Called for a tap on the mask, the dark layer behind the window. While the tutorial's dialog explains the window,
   * the tap only closes that dialog.
   */
  private onMaskClick(): void {
    const isSpokenOf = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.GUIDE_DIALOG_TALK);
    if (!closesKeyboardOnly() && !isSpokenOf) this.closeInterfaceAndRestore();
  }

  /** Shows the mask, the dark layer behind the window. */
  AddMask(): void {
    if (this.m_MaskCom || !this.IsShowMask) return;
    const mask = QF_Window.AllHideMask.pop() ?? UiPackage.createComponent('NewLogin/DialogMask');
    if (!mask) return;
    this.m_MaskCom = mask;
    mask.name = 'MaskCom';
    mask.setSize(stage.width, stage.height);
    mask.visible = true;
    this.addChildAt(mask, 0);
    this.setMaskAlpha(this.MaskAlpha);
    this.setMaskClick(this.MaskClick);
  }

  /** Removes the mask, the dark layer behind the window. Later displays of the window do not show it either. */
  removeMask(): void {
    this.currRemoveMask();
    this.IsShowMask = false;
  }

  /** Removes the mask, the dark layer behind the window, until the window is displayed again. */
  currRemoveMask(): void {
    const mask = this.m_MaskCom;
    if (!mask) return;
    this.m_MaskCom = null;
    mask.offAll();
    this.removeChild(mask);
    QF_Window.AllHideMask.push(mask);
  }

  setTitle(title: PanelTitle): void {
    showTitle(title, this.m_strTitle, this.m_lodTitle);
  }
}

/** The centre of an object on the stage. */
function centreOnStage(target: UiObject): { x: number; y: number } {
  // Local coordinates begin at the anchor of the object, which is its upper left corner or its pivot.
  const [anchorX, anchorY] = target.pivotAsAnchor ? [target.pivotX, target.pivotY] : [0, 0];
  return target.localToStage(target.width * (0.5 - anchorX), target.height * (0.5 - anchorY));
}

/** Rounds a scale down to tenths. The small addition is needed because 10 times 0.7 can be a little less than 7. */
function roundedScale(scale: number): number {
  return Math.max(Math.floor(scale * 10 + 1e-6) / 10, 0.1);
}

export function showTitle(title: PanelTitle, text: UiText | null, picture: UiLoader | null): void {
  if (text && title.nLanguageID) text.text = ComFunConfig.getLanguageById(title.nLanguageID);
  if (text && title.strTitle !== undefined) text.text = title.strTitle;
  if (picture && title.strURL) picture.url = title.strURL;
}
