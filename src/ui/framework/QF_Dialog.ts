import type { ComPublicData } from '../../core/ComPublicData';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiText } from '../../engine/ui/UiText';
import { ComponentBasis, type FrameHolder } from './ComponentBasis';
import { QF_SoundManager } from './QF_SoundManager';
import { type PanelTitle, showTitle, CLOSE_SOUND, OPEN_SOUND } from './QF_Window';
import type { AnyComponent, ComponentName } from '../../engine/ui/UiShapes';

const TITLE_BAR_HEIGHT = 64;
const SMALLEST_SCALE = 0.01;
const FRAME_BUTTONS = ['btn_close', 'btn_close_2', 'btn_help'];

/** Scale and place of a picture. */
type Fit = [scaleX: number, scaleY: number, x: number, y: number];

/** A screen that covers the whole stage. The panel manager hides what lies below it. */
export class QF_Dialog<out K extends ComponentName = AnyComponent> extends ComponentBasis<K> {
  override readonly isFullScreen: boolean = true;

  m_btnBack: UiButton | null = null;
  /** Whether the content may lie behind the notch of the device. */
  no_notch = false;
  /**
   * Whether the content fills the full height of a stage that is taller than the design. Otherwise bars stay free above
   * and below.
   */
  no_bars = false;
  /** Which side of the stage decides the scale of the content. 'auto': the side that leaves less space. */
  fit_mode: 'auto' | 'height' | 'width' = 'auto';
  /** Dark background behind the content. */
  m_comBg: UiComponent | null = null;
  /** Frame around the content, with the title and the close button. */
  m_bgdialog: UiComponent | null = null;
  m_strTitle: UiText | null = null;
  m_bg: UiLoader | null = null;
  m_lodTitle: UiLoader | null = null;
  btnClos: UiButton | null = null;
  m_btnHelp: UiButton | null = null;
  leftNotchOffset = 0;
  rightNotchOffset = 0;
  /** How far the buttons of the frame stand away from their usual places, in units of the content. */
  private readonly buttonOffset = { left: 0, right: 0 };
  private screenPicture: UiObject | null = null;
  /** Children of the content that lie in the title bar of the frame, with their distance from the top of the frame. */
  private readonly titleBarChildren = new Map<UiObject, number>();

  /** `component`: address of the screen's content in the UI packages, 'Package/Component'. */
  constructor(component?: K, { withBg = false } = {}) {
    super();
    this.opaque = true;
    if (withBg) {
      this.m_comBg = UiPackage.createComponent('Common/DialogMask');
      if (this.m_comBg) {
        this.m_comBg.alpha = 1;
        this.m_comBg.name = 'm_comBg';
        this.addChild(this.m_comBg);
      }
    }
    const content = component ? UiPackage.createComponent(component) : null;
    if (content) this.initContent(content, component!.replace('/', ':'));
    this.resize();
  }

  /** Adds the content, and connects the children that many screens have: buttons, title and resource bars. */
  private initContent(content: UiComponent<K>, name: string): void {
    this.m_comBase = content;
    content.setPivot(0, 0, true);
    content.name = name;
    this.addChild(content);
    const frame = (content.findChild('com_window') ?? content.findChild('com_dialog')) as UiComponent | null;
    this.m_bgdialog = frame;
    const hasTitleBar = frame?.name === 'com_dialog';
    if (hasTitleBar) this.noteTitleBarChildren(content);
    if (frame) this.initFrame(frame);
    const recommendedTeams: UiButton | null = content.findChild('btn_recommendHero');
    recommendedTeams?.onClick(this, this.onClickRecommend);
    // An app that shows the client as one of its small games needs another layout.
    this.useSmallGameLayout(content);
    this.addResCom(content);
  }

  /** Remembers the children that `fitContent` moves together with the title bar. */
  private noteTitleBarChildren(content: UiComponent): void {
    for (const child of content.children)
      if (child.y + child.height < TITLE_BAR_HEIGHT) this.titleBarChildren.set(child, child.y);
  }

  /**
   * In small games, uses the layout that has a close button of its own. Such a layout can exist in the content and in
   * its frame.
   */
  private useSmallGameLayout(component: UiComponent): void {
    component.setPage('c_zw', this.smallGame);
    const close: UiButton | null = this.smallGame ? component.findChild('btn_close_2') : null;
    if (!close) return;
    this.btnClos = close;
    close.onClick(this, this.closeInterfaceAndRestore);
  }

  /** Connects the title, the background and the buttons of the frame. */
  private initFrame(frame: UiComponent): void {
    this.m_strTitle = frame.findChild('title') as UiText | null;
    this.m_bg = frame.findChild('lod_bg') as UiLoader | null;
    if (this.m_bg) this.m_bg.url = ResConfig.getDialogBg(frame.data ?? undefined);
    this.m_lodTitle = frame.findChild('icon') as UiLoader | null;
    this.useSmallGameLayout(frame);
    // All other layouts have the usual close button.
    if (!this.btnClos) {
      this.btnClos = frame.findChild('btn_close');
      this.btnClos?.onClick(this, this.closeInterfaceAndRestore);
    }
    this.m_btnHelp = frame.findChild('btn_help');
    if (this.m_btnHelp) this.initHelpButton(this.m_btnHelp);
  }

  /** Shows the help button if the screen has a help text. Platforms that hide all payments hide the help, too. */
  private initHelpButton(button: UiButton): void {
    // Screens with a help text override `onClickHelp`.
    const hasHelp = this.onClickHelp !== QF_Dialog.prototype.onClickHelp;
    button.visible = hasHelp && !SysGameConfig.NOSHOWPAYFLAG;
    button.onClick(this, () => this.onClickHelp());
  }

  setTitle(title: PanelTitle): void {
    showTitle(title, this.m_strTitle, this.m_lodTitle);
  }

  set bgVisible(value: boolean) {
    if (this.m_bg) this.m_bg.visible = value;
  }

  /** Fits the screen to the stage. */
  resize(): void {
    const width = stage.width || 1;
    const height = stage.height || 1;
    this.setSize(width, height);
    this.leftNotchOffset = this.no_notch ? 0 : SysGameConfig.NotchLeft;
    this.rightNotchOffset = this.no_notch ? 0 : SysGameConfig.NotchRight;
    if (this.m_comBase) this.fitContent(width, height);
    this.centreTutorialFrame();
    this.m_comBg?.setSize(width, height);
    if (this.screenPicture) this.otherBgFix('exactfit', this.screenPicture);
  }

  /** Moves the tutorial's frame back to the middle of the control that it highlights. */
  private centreTutorialFrame(): void {
    const frame = (this.m_comBase as FrameHolder | undefined)?.ObjtargetCom;
    const control = frame?.parent;
    if (frame?.TweenCompleted && control) frame.setXY(control.width / 2, control.height / 2);
  }

  private contentScale(heightScale: number, widthScale: number): number {
    const scales = { auto: Math.min(heightScale, widthScale), height: heightScale, width: widthScale };
    return scales[this.fit_mode] || SMALLEST_SCALE;
  }

  /**
   * Scales the content to the stage and keeps it clear of the notch of the device. If the stage is taller than the
   * design, the content lies in the middle.
   */
  private fitContent(width: number, height: number): void {
    const { m_comBase: content, leftNotchOffset: notchLeft, rightNotchOffset: notchRight } = this;
    const heightScale = height / stage.designHeight;
    const widthScale = width / stage.designWidth;
    const scale = this.contentScale(heightScale, widthScale);
    content.setScale(scale, scale);
    // Sizes inside the content are stage sizes divided by its scale.
    content.width = (width - notchLeft - notchRight) / scale;
    const { no_bars: fillsHeight } = this;
    if (fillsHeight) content.height = height / scale;
    const isStageTaller = heightScale > widthScale;
    const top = isStageTaller ? (height - content.height * scale) / 2 : 0;
    content.setXY(notchLeft, top);
    if (this.m_bgdialog) this.coverStage(this.m_bgdialog, width, height);
  }

  /** Lets the frame cover the whole stage, also the notch and the bars above and below the content. */
  private coverStage(frame: UiComponent, stageWidth: number, stageHeight: number): void {
    const { x, y, scaleX: scale } = this.m_comBase;
    // The frame is a child of the content, so its place and size are in units of the content.
    frame.setSize(stageWidth / scale, stageHeight / scale);
    frame.setXY(-x / scale, -y / scale);
    for (const [child, distance] of this.titleBarChildren) child.y = frame.y + distance;
    this.clearNotch(frame, scale);
  }

  /**
   * Moves the buttons of the frame out of the notch, which the frame covers. Without a notch, they keep their places.
   */
  private clearNotch(frame: UiComponent, scale: number): void {
    const left = SysGameConfig.NotchLeft / scale;
    const right = SysGameConfig.NotchRight / scale;
    const { buttonOffset } = this;
    for (const name of FRAME_BUTTONS) {
      const button = frame.findChild(name);
      if (!button) continue;
      const isOnLeft = button.x < frame.width / 2;
      button.x += isOnLeft ? left - buttonOffset.left : buttonOffset.right - right;
    }
    Object.assign(buttonOffset, { left, right });
  }

  onClickUp(info: PointerInfo): void {
    info.stop();
  }

  onClickDown(info: PointerInfo): void {
    info.stop();
  }

  /** Opens the help text. The help button is visible only in subclasses that override this method. */
  onClickHelp(): void {}

  /** Shows the teams of heroes that are recommended for this screen. */
  onClickRecommend(): void {
    const teams = TemplateReader.getTemplateByTextField(TemplateReader.LINEUPRECOMMEND, 'panelid', this.panelID);
    if (teams.length) openPanel(PanelManageIdx.RECOMMEND_WND, { type: this.panelID, aryHero: teams });
  }

  hideBg(): void {
    if (this.m_comBg) this.m_comBg.visible = false;
  }

  /**
   * Returns [scaleX, scaleY, x, y] for a picture that must fill the stage, although its parent (the content) is scaled
   * and moved itself. 'exactfit' stretches the picture. 'fixedauto' keeps its proportions and cuts off what is too wide
   * or too high. Other modes change nothing.
   */
  static getBgFixParams(
    mode: string,
    contentScale: number,
    pictureWidth: number,
    pictureHeight: number,
    stageWidth: number,
    stageHeight: number,
    contentX: number,
    contentY: number,
  ): Fit {
    /** Converts a scale and a place on the stage into units of the content. */
    const insideContent = (scaleX: number, scaleY: number, x: number, y: number): Fit => [
      scaleX / contentScale,
      scaleY / contentScale,
      (x - contentX) / contentScale,
      (y - contentY) / contentScale,
    ];

    const widthScale = stageWidth / pictureWidth;
    const heightScale = stageHeight / pictureHeight;
    if (mode === 'exactfit') return insideContent(widthScale, heightScale, 0, 0);
    if (mode !== 'fixedauto') return [1, 1, 0, 0];

    const fillingScale = Math.max(widthScale, heightScale);
    const centredX = (stageWidth - pictureWidth * fillingScale) / 2;
    const centredY = (stageHeight - pictureHeight * fillingScale) / 2;
    return insideContent(fillingScale, fillingScale, centredX, centredY);
  }

  /** Stretches the picture over the whole screen, now and after each resize. */
  protected coverScreen(picture: UiObject): void {
    this.screenPicture = picture;
    this.otherBgFix('exactfit', picture);
  }

  /** Stretches the picture over the whole screen and extends the content to the full height. */
  protected fillScreen(picture: UiObject): void {
    this.no_bars = true;
    this.coverScreen(picture);
  }

  /** Lets a picture inside the content fill the stage: 'exactfit' stretches it, 'fixedauto' keeps its proportions. */
  otherBgFix(mode: string, picture: UiObject): void {
    const content = this.m_comBase;
    const [scaleX, scaleY, x, y] = QF_Dialog.getBgFixParams(
      mode,
      content.scaleX,
      picture.width,
      picture.height,
      stage.width,
      stage.height,
      content.x,
      content.y,
    );
    picture.setScale(scaleX, scaleY);
    picture.setXY(x, y);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    stage.on('resize', this, this.resize);
    this.resize();
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    QF_SoundManager.playOtherSound(OPEN_SOUND, this.panelID);
  }

  override onHide(): void {
    super.onHide();
    this.removeRes();
    if (this.parent) QF_SoundManager.playOtherSound(CLOSE_SOUND, this.panelID);
  }

  override onDestroy(): void {
    super.onDestroy();
    this.removeRes();
  }

  /** Overridden by panels with their own resource bar. */
  addRes(_resource: unknown): void {}

  removeRes(): void {}
}
